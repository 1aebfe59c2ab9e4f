import type { DayKey } from '../../../shared/days.ts';
import { toAmount } from '../../../shared/numbers.ts';
import { request } from '../../clients/request.ts';
import { hasConfiguredApiUrl } from '../../config/config.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { declareUserKey } from '../../store/declarations.ts';
import { changeValues, readOptionalJSON, type Slot, updateJSON } from '../../store/json.ts';
import {
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from '../../sync/syncQueue.ts';
import { HEALTH_METRICS, type HealthMetricSnapshot, toSnapshot, withSnapshot } from './healthMetrics.ts';
import { type DailyMetricPoint, fetchRemoteDailyMetricTrend, getLocalDailyMetricTrend } from './metricTrend.ts';

const CATEGORIES = ['steps', 'water', 'nutrition', 'heart', 'safety', 'social', 'challenge', 'tasks', 'quiz'] as const;

/** A user's points. */
export interface ScoreState {
  /** The day of `today`. */
  dayKey: DayKey;
  updatedAt: string;
  today: number;
  /** The last 7 days, today included. */
  weekly: number;
  /** The last 30 days, today included. */
  monthly: number;
  /** All points ever awarded on this phone. */
  lifetime: number;
  /** What the day before `dayKey` had, in case that flying west brings it back. */
  lastDay?: { dayKey: string; today: number };
  /** Those of them that the backend is to count. The rest stays on the phone, out of every ranking. */
  shared: number;
  /** Lifetime points by category. */
  breakdown: Record<(typeof CATEGORIES)[number], number>;
}

export interface ScoreAward {
  totalDelta: number;
  /** How the points count for the categories; need not add up to `totalDelta`. */
  breakdown: Record<string, number>;
  /** Who awards them. */
  source: string;
  /** Tells the backend at once. Without it the points stay on the phone. */
  syncToServer?: boolean;
}

// Kept, because the backend does not give the points of all time back.
export const getScoreStorageKey = declareUserKey('score_', {
  // The backend counts what `lifetime` has more than its own total, so a repeat adds nothing.
  sendAdopted: ({ lifetime: all, shared: lifetime = all }: Partial<ScoreState>, userId) =>
    lifetime
      ? [{ entity: 'score', operation: 'update', endpoint: '/saveScore.php', payload: { userId, points: 0, lifetime } }]
      : [],
});

const scoreSlot = (userId: string): Slot<ScoreState> => ({
  key: getScoreStorageKey(userId),
  initial: {} as ScoreState, // normalised on read
});

/** A new day begins at zero, and one that comes back goes on from its points. */
const pointsOfDay = ({ dayKey: stored, today, lastDay }: Partial<ScoreState>, dayKey: DayKey) => ({
  today: lastDay?.dayKey === dayKey ? lastDay.today : 0,
  lastDay: { dayKey: stored ?? '', today: toAmount(today) },
});

/** The state as it stands on the given day. The week and the month of a new one are recomputed. */
export function normalizeScoreState(raw: Partial<ScoreState>, dayKey = getBusinessDayKey()): ScoreState {
  const isCurrent = (raw.dayKey || dayKey) === dayKey;
  const ofToday = (value: unknown) => (isCurrent ? toAmount(value) : 0);
  return {
    dayKey,
    updatedAt: raw.updatedAt || new Date().toISOString(),
    ...(isCurrent ? { today: toAmount(raw.today), lastDay: raw.lastDay } : pointsOfDay(raw, dayKey)),
    weekly: ofToday(raw.weekly),
    monthly: ofToday(raw.monthly),
    lifetime: toAmount(raw.lifetime),
    // Earlier versions told the backend of all points, and its own total has them.
    shared: toAmount(raw.shared ?? raw.lifetime),
    breakdown: Object.fromEntries(
      CATEGORIES.map((category) => [category, toAmount(raw.breakdown?.[category])]),
    ) as ScoreState['breakdown'],
  };
}

/** The points of these days that lie in the last so many, today's being at least those of the ledger. */
function sumTrendValues(trend: DailyMetricPoint[], days: number, { dayKey, today }: ScoreState): number {
  const before = new Date();
  before.setDate(before.getDate() - days);
  const recent = trend.filter((day) => day.dayKey > getBusinessDayKey(before));
  const sum = recent.reduce((total, day) => total + Math.max(0, day.value, day.dayKey === dayKey ? today : 0), 0);
  return Math.max(today, sum);
}

/** The state of today with its week and month counted from the days scored, of which a trend may not know all. */
function withTotals(stored: Partial<ScoreState>, lastMonth: DailyMetricPoint[]): ScoreState {
  const state = normalizeScoreState(stored);
  return {
    ...state,
    weekly: Math.max(state.weekly, sumTrendValues(lastMonth, 7, state)),
    monthly: Math.max(state.monthly, sumTrendValues(lastMonth, 30, state)),
  };
}

const countTotals = (userId: string, lastMonth: DailyMetricPoint[]): Promise<ScoreState> => {
  const { key, initial } = scoreSlot(userId);
  return updateJSON(key, initial, (stored) => withTotals(stored, lastMonth));
};

/** The user's points as the phone has them. Asks no backend and leaves the ledger as it is. */
export async function getLocalVelmoraScore(userId: string): Promise<ScoreState> {
  const lastMonth = await getLocalDailyMetricTrend(userId, 'score', 30);
  return withTotals((await readOptionalJSON<ScoreState>(getScoreStorageKey(userId))) ?? {}, lastMonth);
}

/**
 * The user's points as the phone knows them. What the backend knows of the last days, from another phone perhaps, is
 * asked for behind it and counts from the next reading on.
 */
export async function getVelmoraScore(userId: string): Promise<ScoreState> {
  const state = await countTotals(userId, await getLocalDailyMetricTrend(userId, 'score', 30));
  fetchRemoteDailyMetricTrend(userId, 'score', 30)
    .then((lastMonth) => lastMonth && countTotals(userId, lastMonth))
    .catch(() => {});
  return state;
}

/** What a change of records earns. */
interface Earning<V extends unknown[]> {
  records: V;
  award: ScoreAward;
  /** What of the records is to be sent. */
  sending?: NewOperation[];
}

/**
 * Changes records and adds the points that this earns, all in one write: neither is ever kept without the other.
 * Today's total becomes a reading of the metric "score".
 */
export async function earnVelmoraScore<V extends unknown[]>(
  userId: string,
  slots: { [I in keyof V]: Slot<V[I]> },
  earn: (...stored: V) => Earning<V>,
): Promise<ScoreState> {
  // The first award of a day recomputes the week and the month; the later ones only add to them.
  const known = await readOptionalJSON<ScoreState>(getScoreStorageKey(userId));
  const lastMonth = known?.dayKey === getBusinessDayKey() ? [] : await getLocalDailyMetricTrend(userId, 'score', 30);
  let award = {} as ScoreAward;
  const [state] = await changeValues<[ScoreState, HealthMetricSnapshot[], SyncOperation[], ...V]>(
    [scoreSlot(userId), HEALTH_METRICS, SYNC_QUEUE, ...slots],
    (score, readings, queue, ...stored) => {
      const earning = earn(...stored);
      award = earning.award;
      const waiting = withOperations(queue, earning.sending ?? []);
      const before = withTotals(score, lastMonth);
      if (toAmount(award.totalDelta) === 0) return [before, readings, waiting, ...earning.records];
      const after = withAward(before, award);
      const source = award.source || 'score_update';
      const reading = toSnapshot({ userId, metric: 'score', value: after.today, unit: 'puan', source });
      return [
        after,
        withSnapshot(readings, reading),
        withOperations(waiting, [HEALTH_METRICS.sending(reading)]),
        ...earning.records,
      ];
    },
  );
  requestFlush();
  if (award.syncToServer && toAmount(award.totalDelta) > 0) report(userId, award, state);
  return state;
}

function withAward(before: ScoreState, award: ScoreAward): ScoreState {
  const added = toAmount(award.totalDelta);
  const breakdown = { ...before.breakdown };
  for (const category of CATEGORIES) {
    breakdown[category] = toAmount(breakdown[category] + (Number(award.breakdown[category]) || 0));
  }
  return {
    ...before,
    updatedAt: new Date().toISOString(),
    today: before.today + added,
    weekly: before.weekly + added,
    monthly: before.monthly + added,
    lifetime: before.lifetime + added,
    shared: before.shared + (award.syncToServer ? added : 0),
    breakdown,
  };
}

export const applyVelmoraScore = (userId: string, award: ScoreAward): Promise<ScoreState> =>
  earnVelmoraScore<[]>(userId, [], () => ({ records: [], award }));

/** Tells the backend of an award. Nobody waits for it, and a lost call is made good by the total of the next. */
function report(userId: string, award: ScoreAward, state: ScoreState): void {
  if (!hasConfiguredApiUrl()) return;
  const category = Object.keys(award.breakdown).find((name) => toAmount(award.breakdown[name]) > 0) ?? 'challenge';
  const { dayKey, weekly, monthly, shared: lifetime, breakdown } = state;
  const body = {
    userId,
    dayKey,
    category,
    points: toAmount(award.totalDelta),
    weekly,
    monthly,
    lifetime,
    source: award.source,
    breakdown,
  };
  request('/saveScore.php', { method: 'POST', body }).catch(() => {});
}
