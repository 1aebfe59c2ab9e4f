import { SCORE_CARD, takesHighestSource } from '../../../shared/dayFigure.ts';
import type { DayKey } from '../../../shared/days.ts';
import { declareKey } from '../../store/declarations.ts';
import { changeValues, createId, longList, readSlot } from '../../store/json.ts';
import { ownRows } from '../../store/owners.ts';
import { endpoint } from '../../sync/remote.ts';
import type { NewOperation } from '../../sync/syncQueue.ts';
import type { CalorieBank } from '../nutrition/calorieBankRules.ts';
import type { DashboardCache } from './dashboardCache.ts';

/** What is kept of a user's day once it is over. */
export interface DailyArchive {
  id: string;
  /** "global" for what belongs to the phone, not to a user. */
  userId: string;
  dayKey: DayKey;
  archivedAt: string;
  /** The day's value of each metric. */
  metrics: Record<string, number>;
  /** The calorie bank as it stood when its day was closed. */
  calorieBank?: Partial<CalorieBank>;
  dashboardCache?: DashboardCache;
}

type Entry = Pick<DailyArchive, 'userId' | 'dayKey'> & Partial<DailyArchive>;

/** Of each user, or a year's totals would shrink. */
const MOST_DAYS = 400;
/** The phone's own rows only tell how the calorie bank stood. */
const MOST_GLOBAL_DAYS = 7;

const UNITS = {
  steps: 'step',
  water: 'glass',
  calories: 'kcal',
  sleep: 'hours',
  heart_rate: 'bpm',
  score: 'puan',
  score_card: 'point',
  distance_km: 'km',
};

/** The figures that only come from what a person logs. The phone measures or computes the others, perhaps by itself. */
export const TYPED_IN = ['water', 'calories'];

/** The writes that send an archived day. The archive has no times, so its readings are those of noon. */
function readingsOf({ id, userId, dayKey, metrics = {} }: DailyArchive): NewOperation[] {
  const recordedAt = new Date(`${dayKey}T12:00`).toJSON();
  return Object.entries(UNITS)
    .filter(([figure]) => metrics[figure])
    .map(([figure, unit]) => ({
      entity: 'health_metric',
      operation: 'create',
      endpoint: endpoint('health_metric', 'upsert'),
      payload: {
        id: `${id}-${figure}`,
        userId,
        ...(figure === 'score_card' ? { metric: 'score', source: SCORE_CARD } : { metric: figure, source: 'archive' }),
        value: metrics[figure],
        unit,
        recordedAt,
        dayKey,
      },
    }));
}

/** One row for each user and day, the one changed last first. */
export const DAILY_ARCHIVES = longList<DailyArchive>(
  declareKey({
    key: 'VE_DAILY_ARCHIVES',
    atAccountChange: ownRows,
    isEntered: ({ metrics }: DailyArchive) => TYPED_IN.some((figure) => metrics?.[figure]),
    sendAdopted: readingsOf,
  }),
);

/**
 * The list with these figures laid over what it has of that day, for a roll-over that empties its own record and fills
 * the archive in one write (`changeValues`).
 */
export function withArchive(archives: DailyArchive[], entry: Entry): DailyArchive[] {
  const isThatDay = (row: DailyArchive) => row.userId === entry.userId && row.dayKey === entry.dayKey;
  const known = archives.find(isThatDay);
  const metrics = { ...known?.metrics };
  for (const [metric, value] of Object.entries(entry.metrics ?? {})) {
    metrics[metric] = takesHighestSource(metric) ? Math.max(metrics[metric] ?? 0, value) : value;
  }
  const archive: DailyArchive = {
    id: known?.id ?? createId('daily-archive'),
    userId: entry.userId,
    dayKey: entry.dayKey,
    archivedAt: new Date().toISOString(),
    metrics,
    calorieBank: entry.calorieBank ?? known?.calorieBank,
    dashboardCache: entry.dashboardCache ?? known?.dashboardCache,
  };
  const rows = [archive, ...archives.filter((row) => !isThatDay(row))];
  const most = entry.userId === 'global' ? MOST_GLOBAL_DAYS : MOST_DAYS;
  const surplus = new Set(rows.filter((row) => row.userId === entry.userId).slice(most));
  return surplus.size > 0 ? rows.filter((row) => !surplus.has(row)) : rows;
}

export const getDailyArchives = () => readSlot(DAILY_ARCHIVES);

/** @public */
export async function upsertDailyArchive(entry: Entry): Promise<DailyArchive> {
  const [archives] = await changeValues<[DailyArchive[]]>([DAILY_ARCHIVES], (stored) => [withArchive(stored, entry)]);
  return archives[0] as DailyArchive;
}
