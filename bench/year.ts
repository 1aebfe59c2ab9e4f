import type { SyncOperation } from '../src/core/sync/syncQueue.ts';

// What a year of daily use leaves on a phone: each list as full as it gets.

const DAY_MS = 24 * 60 * 60 * 1000;
const ago = (days: number, ms = 0) => new Date(Date.now() - days * DAY_MS - ms).toISOString();
const rows = <Row>(count: number, row: (i: number) => Row): Row[] => Array.from({ length: count }, (_, i) => row(i));

const aWalk = (userId: string, i: number) => ({
  id: `walk-${i}`,
  userId,
  tarih: ago(i * 0.9, 1000),
  adim: 4200 + i,
  mesafe: 3.1,
  sure: 42,
  walkMode: 'general',
  gida: '',
  heartTrackingEnabled: true,
  heartSource: 'health_connect_sample',
  heartSampleCount: 42,
  heartMinBpm: 71,
  heartMaxBpm: 131,
  heartAvgBpm: 104,
  createdAt: ago(i * 0.9, 1000),
});

const aMeal = (userId: string, i: number) => ({
  id: `meal-${i}`,
  userId,
  kind: 'food',
  title: `Zeytinyağlı fasulye ${i}`,
  amountLabel: '220 kcal',
  calories: 220,
  waterGlasses: 0,
  createdAt: ago(i * 0.3, 1000),
});

const aHeartRate = (userId: string, i: number) => ({
  id: `metric-heart_rate-${i}`,
  userId,
  metric: 'heart_rate',
  value: 60 + (i % 40),
  unit: 'bpm',
  source: 'health_connect_sample',
  recordedAt: ago(0, i * 1000),
});

const anArchive = (userId: string, i: number) => ({
  id: `daily-archive-${i}`,
  userId,
  dayKey: ago(i + 1).slice(0, 10),
  archivedAt: ago(i),
  metrics: { steps: 8000 + i, water: 9, calories: 1900, sleep: 7.2, heart_rate: 72, score: 140, distance_km: 5.2 },
});

const synced = <Row extends object>(row: Row) => ({ ...row, syncStatus: 'synced' });

/** The stored values by their keys, as the backend has them all. */
export const aYearOf = (userId: string): Record<string, unknown> => ({
  VE_WALK_HISTORY: rows(400, (i) => synced(aWalk(userId, i))),
  VE_CONSUMPTION_LOG: rows(250, (i) => synced(aMeal(userId, i))),
  VE_DAILY_TASK_COMPLETIONS: rows(1000, (i) => ({ taskId: `task-${i % 3}`, userId, completedAt: ago(i / 3, 1000) })),
  VE_HEALTH_METRICS: rows(250, (i) => synced(aHeartRate(userId, i))),
  VE_DAILY_ARCHIVES: rows(400, (i) => anArchive(userId, i)),
  [`VE_BODY_METRICS:${userId}`]: {
    heightCm: '172',
    currentWeight: '78',
    targetWeight: '70',
    startWeight: '84',
    history: rows(200, (i) => ({ recordedAt: ago(400 - 2 * i), weight: 84 - i / 40 })),
  },
});

/** Writes of a long time without a network, the newest first. */
export const waitingWrites = (userId: string, count: number): SyncOperation[] =>
  rows(count, (i) => {
    const meal = { ...aMeal(userId, i), id: `waiting-${Date.now()}-${i}`, syncStatus: 'pending' };
    return {
      id: `sync-${i}`,
      createdAt: meal.createdAt,
      retryCount: 0,
      entity: 'consumption',
      operation: 'create',
      dedupeKey: `consumption:${meal.id}`,
      endpoint: '/endpoints/consumption.php?action=save',
      method: 'POST',
      payload: meal,
    };
  });
