import { type Dated, getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { resolveLocalStorageUserId } from '../../session/session.ts';
import { endpoint, inTime } from '../../sync/remote.ts';
import { newestFirst, sendingAs } from '../../sync/rowList.ts';
import type { NewOperation } from '../../sync/syncQueue.ts';
import { declareUserRecord, readUserRecord, refreshUserRecord, saveUserRecord } from '../../sync/userRecord.ts';

export interface Weighing extends Dated {
  recordedAt: string;
  /** kg */
  weight: number;
}

/** The user's height and weights, as the texts that are edited; empty when unset. */
export interface BodyMetricsState {
  heightCm: string;
  currentWeight: string;
  targetWeight: string;
  /** The weight when the current goal was set. */
  startWeight: string;
  /** Oldest first. */
  history: Weighing[];
}

const text = (value: unknown) => String(value ?? '');

const oldestFirst = (history: Weighing[]) => newestFirst(history, (point) => point.recordedAt).reverse();

const isWeighing = (point: Partial<Weighing> | null): point is Weighing =>
  typeof point?.recordedAt === 'string' && typeof point.weight === 'number';

/** What the app concludes from: the last weighing of each day. An earlier one may have been a typing error. */
export const lastOfEachDay = (history: Weighing[]): Required<Weighing>[] => [
  ...new Map(
    history.map((point) => {
      const dayKey = getRecordDay(point, point.recordedAt);
      return [dayKey, { ...point, dayKey }];
    }),
  ).values(),
];

type StateLike = { [Field in keyof BodyMetricsState]?: unknown };

export function normalizeBodyMetricsState(state: StateLike | null): BodyMetricsState {
  const history = Array.isArray(state?.history) ? state.history : [];
  return {
    heightCm: text(state?.heightCm),
    currentWeight: text(state?.currentWeight),
    targetWeight: text(state?.targetWeight),
    startWeight: text(state?.startWeight ?? state?.currentWeight),
    history: oldestFirst(
      history
        .filter(isWeighing)
        .map(({ recordedAt, weight, dayKey }) => ({ recordedAt, weight, ...(dayKey && { dayKey }) })),
    ),
  };
}

/** One weighing for each time; of two the heavier one. */
export function mergeBodyMetricsHistory(a: Weighing[], b: Weighing[]): Weighing[] {
  const byTime = new Map<string, Weighing>();
  for (const point of [...b, ...a]) {
    const known = byTime.get(point.recordedAt);
    if (point.recordedAt && !(known && known.weight > point.weight)) byTime.set(point.recordedAt, point);
  }
  return oldestFirst([...byTime.values()]);
}

const getLatestBodyMetricsRecordedAt = (state: BodyMetricsState) => state.history.at(-1)?.recordedAt ?? '';

const isBlank = (state: BodyMetricsState) =>
  !(state.heightCm || state.currentWeight || state.targetWeight || state.startWeight || state.history.length);

const figure = (stored: string) => Number(stored) || null;

const firstWeight = (history: Weighing[]) => lastOfEachDay(history)[0]?.weight;
/** Until the user sets another one, the first weight is the start weight. */
const startsAtFirst = ({ startWeight, history }: BodyMetricsState) => Number(startWeight) === firstWeight(history);

/**
 * The figures of that time, with what was weighed then. Null tells the backend that the user has emptied a figure; one
 * that the phone never knew is left out, for another phone may know it.
 */
function snapshotOf(state: BodyMetricsState, userId: string, recordedAt: string, before?: BodyMetricsState | null) {
  const weighing = state.history.find((point) => point.recordedAt === recordedAt);
  // The first weight on a new phone is seldom the account's first.
  const isStartSet = !startsAtFirst(state) || Boolean(before?.startWeight && !startsAtFirst(before));
  return {
    entity: 'body_metrics',
    operation: 'create' as const,
    dedupeKey: `body_metrics:${userId}:${recordedAt}`,
    endpoint: endpoint('body_metrics', 'save'),
    payload: {
      userId,
      user_id: userId,
      recordedAt,
      dayKey: weighing?.dayKey,
      heightCm: figure(state.heightCm) ?? (before?.heightCm ? null : undefined),
      currentWeight: weighing?.weight ?? null,
      targetWeight: figure(state.targetWeight) ?? (before?.targetWeight ? null : undefined),
      startWeight: isStartSet ? (figure(state.startWeight) ?? (before?.startWeight ? null : undefined)) : undefined,
    },
  };
}

export const BODY_METRICS = declareUserRecord<BodyMetricsState>({
  prefix: 'VE_BODY_METRICS',
  toRecord(stored) {
    const state = normalizeBodyMetricsState(stored as StateLike | null);
    return isBlank(state) ? null : state;
  },
  // Figures without a weighing have no time of their own: any others are newer.
  sending: sendingAs('body_metrics', (state, userId) =>
    snapshotOf(state, userId, getLatestBodyMetricsRecordedAt(state) || new Date(0).toISOString()),
  ),
  sendAdopted: (state, userId): NewOperation[] => [
    ...state.history.slice(0, -1).map(({ recordedAt }) => snapshotOf(state, userId, recordedAt)),
    BODY_METRICS.sending(state, userId),
  ],
});

/** The figures as the phone has them, without asking the backend. */
export async function getCachedBodyMetrics(userId: string): Promise<BodyMetricsState> {
  const id = await resolveLocalStorageUserId(null, userId);
  return (await readUserRecord(BODY_METRICS, id)) ?? normalizeBodyMetricsState(null);
}

type RemoteState = StateLike & { history?: (Partial<Weighing> & { date?: string })[] };

/**
 * The backend's figures, where it has them, over the phone's; but not over a change that it does not know yet, unless the
 * user has weighed in elsewhere after it. Null is a figure that the user has emptied, on another phone perhaps.
 */
function withRemote(stored: BodyMetricsState, data: RemoteState, isNewer: boolean): BodyMetricsState {
  const points = data.history?.map((point) => ({ ...point, recordedAt: point.recordedAt ?? point.date }));
  const remote = normalizeBodyMetricsState({ ...data, history: points });
  const history = mergeBodyMetricsHistory(stored.history, remote.history);
  const known = getLatestBodyMetricsRecordedAt(stored);
  // Kept beside a later weighing, the phone's figures would pass for as new as that one when they are sent again.
  const isOvertaken = known !== '' && known < getLatestBodyMetricsRecordedAt(remote);
  if (isNewer && !isOvertaken) return { ...stored, history };
  const startSetHere = startsAtFirst(stored) ? '' : stored.startWeight;
  return {
    heightCm: data.heightCm === null ? '' : remote.heightCm || stored.heightCm,
    currentWeight: remote.currentWeight || stored.currentWeight,
    targetWeight: data.targetWeight === null ? '' : remote.targetWeight || stored.targetWeight,
    startWeight: text(data.startWeight) || startSetHere || text(firstWeight(history)),
    history,
  };
}

/** The figures with the backend's laid over them. Returns `current` when the backend cannot be asked. */
export async function refreshBodyMetricsFromRemote(
  userId: string,
  current: BodyMetricsState | null = null,
): Promise<BodyMetricsState | null> {
  const id = await resolveLocalStorageUserId(null, userId);
  const source = {
    path: `/endpoints/body_metrics.php?${new URLSearchParams({ user_id: id })}`,
    warning: 'Remote vucut olculeri hizli yenilenemedi:',
  };
  const refreshed = await refreshUserRecord<BodyMetricsState, { success?: boolean; data?: RemoteState }>(
    BODY_METRICS,
    id,
    source,
    (stored, { success, data }, isNewer) =>
      success && data ? withRemote(stored ?? normalizeBodyMetricsState(null), data, isNewer) : stored,
  );
  return refreshed ?? current;
}

/** The figures, the backend's taken into account when it answers soon. */
export const getBodyMetrics = async (userId: string): Promise<BodyMetricsState> =>
  (await inTime(refreshBodyMetricsFromRemote(userId))) ?? getCachedBodyMetrics(userId);

/** Keeps the whole state as it is given, with its current weight as a weighing of that time if there was one. */
export async function saveBodyMetricsSnapshot(
  userId: string,
  state: Partial<BodyMetricsState>,
  recordedAt = new Date().toISOString(),
  isWeighing = true,
): Promise<BodyMetricsState> {
  const id = await resolveLocalStorageUserId(null, userId);
  const given = normalizeBodyMetricsState(state);
  const weight = Number(given.currentWeight);
  const added = isWeighing && weight > 0 ? [{ recordedAt, weight, dayKey: getBusinessDayKey(recordedAt) }] : [];
  let before: BodyMetricsState | null = null;
  return saveUserRecord(
    BODY_METRICS,
    id,
    (stored) => {
      before = stored;
      return { ...given, history: mergeBodyMetricsHistory(stored?.history ?? [], added) };
    },
    (saved) => snapshotOf(saved, id, recordedAt, before),
  );
}
