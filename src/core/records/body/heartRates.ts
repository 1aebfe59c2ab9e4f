import { isSameBusinessDay } from '../../day/businessDay.ts';
import { declareKey } from '../../store/declarations.ts';
import { changeValues, longList, readSlot } from '../../store/json.ts';
import { isOwn, ownRows } from '../../store/owners.ts';
import { requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from '../../sync/syncQueue.ts';
import {
  fetchHealthMetricSnapshots,
  HEALTH_METRICS,
  type HealthMetricSnapshot,
  toSnapshot,
  withSnapshot,
} from '../daily/healthMetrics.ts';

export interface HeartRateReading {
  /** Epoch ms. */
  time: number;
  bpm: number;
  /** "phone_camera", "health_connect", "health_connect_sample" or "device". */
  source: string;
}

type Row = HeartRateReading & { userId: string };

const WEEK_HOURS = 7 * 24;
const SAME_READING_WITHIN_MS = 5 * 60_000;
const CLOCK_TOLERANCE_MS = 5 * 60_000;
const CAP = 2000;

/** The single readings of the last 7 days, oldest first. `HEALTH_METRICS` sends them, but keeps only today's. */
export const HEART_RATES = longList<Row>(
  declareKey({
    key: 'VE_HEART_RATES',
    atAccountChange: ownRows,
    isEntered: ({ source }: Row) => source === 'phone_camera',
    // Today's are sent from `HEALTH_METRICS`.
    sendAdopted: (row: Row) => (isSameBusinessDay(row.time) ? [] : [HEALTH_METRICS.sending(snapshotOf(row))]),
  }),
);

const snapshotOf = ({ userId, time, bpm, source }: Row) =>
  toSnapshot({
    userId,
    metric: 'heart_rate',
    value: bpm,
    unit: 'bpm',
    source,
    recordedAt: new Date(time).toISOString(),
  });

export const isValidHeartBpm = (bpm: number) => bpm >= 25 && bpm <= 240;

/** An archived day's figure is no single reading: its time is made up. */
const toRows = (snapshots: readonly HealthMetricSnapshot[]): Row[] =>
  snapshots
    .filter(({ metric, source }) => metric === 'heart_rate' && source !== 'archive')
    .map(({ userId, value, source = '', recordedAt }) => ({
      userId,
      time: Date.parse(recordedAt),
      bpm: value,
      source,
    }));

/** Each reading once, without those that are too old. */
function lastWeekOf(rows: Row[]): Row[] {
  const since = Date.now() - WEEK_HOURS * 3_600_000;
  const recent = rows.filter(({ time, bpm }) => time >= since && isValidHeartBpm(bpm));
  const unique = new Map(recent.map((row) => [`${row.userId} ${row.source} ${row.time}`, row]));
  return [...unique.values()].sort((a, b) => a.time - b.time).slice(-CAP);
}

/** The user's readings of the last 7 days as the phone knows them, oldest first. */
export async function getLocalHeartRates(userId: string): Promise<HeartRateReading[]> {
  const [week, today] = await Promise.all([readSlot(HEART_RATES), readSlot(HEALTH_METRICS)]);
  const latest = Date.now() + CLOCK_TOLERANCE_MS;
  return lastWeekOf([...week, ...toRows(today)].filter((row) => isOwn(userId)(row) && row.time <= latest));
}

const isRepeatOf = (a: Row) => (b: Row) =>
  a.bpm === b.bpm &&
  a.source === b.source &&
  a.userId === b.userId &&
  Math.abs(a.time - b.time) < SAME_READING_WITHIN_MS;

/** Stores and queues readings in one write. One that repeats a stored reading within five minutes is left out. */
export async function saveHeartRates(userId: string, readings: HeartRateReading[]): Promise<void> {
  const given = lastWeekOf(readings.map(({ time, bpm, source }) => ({ userId, time, bpm: Math.round(bpm), source })));
  await changeValues<[Row[], HealthMetricSnapshot[], SyncOperation[]]>(
    [HEART_RATES, HEALTH_METRICS, SYNC_QUEUE],
    (week, metrics, queue) => {
      const known = [...week, ...toRows(metrics)];
      const added: HealthMetricSnapshot[] = [];
      for (const row of given) {
        if (known.some(isRepeatOf(row))) continue;
        known.push(row);
        added.push(snapshotOf(row));
      }
      if (added.length === 0) return [week, metrics, queue];
      const operations = added.map((snapshot) => HEALTH_METRICS.sending(snapshot));
      return [lastWeekOf(known), added.reduce(withSnapshot, metrics), withOperations(queue, operations)];
    },
  );
  requestFlush();
}

/** Adds the readings of the user's other phones. */
export async function refreshHeartRates(userId: string): Promise<void> {
  const remote = await fetchHealthMetricSnapshots(userId, 'heart_rate', WEEK_HOURS);
  if (remote?.length) await changeValues<[Row[]]>([HEART_RATES], (week) => [lastWeekOf([...week, ...toRows(remote)])]);
}
