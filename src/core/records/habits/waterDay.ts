import { type GlassCounts, mergeGlasses, totalGlasses, withGlasses } from '../../../shared/glassCounts.ts';
import { getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { changeValues, createId, type Slot } from '../../store/json.ts';
import { inTime, sharedByUser } from '../../sync/remote.ts';
import { isOwn, newestFirst } from '../../sync/rowList.ts';
import { requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from '../../sync/syncQueue.ts';
import { timeAfter } from '../../sync/userRecord.ts';
import { type DailyWellnessSummary, summarySlot, withPatch } from '../daily/dailySummary.ts';
import {
  fetchHealthMetricSnapshots,
  getLatestHealthMetricValue,
  HEALTH_METRICS,
  type HealthMetricSnapshot,
  toSnapshot,
  withSnapshot,
} from '../daily/healthMetrics.ts';

// The day's glasses are one reading, which tells how many each of the user's phones has counted. So phones that count at
// the same time, or without a network, never undo each other's glasses.

/** By which this phone's glasses are told from those of the user's other phones. */
const PHONE_ID: Slot<string> = { key: 'waterStatusShared:phone', initial: '' };

/** The day's reading of the user, the one saved last. */
const readingOfToday = (readings: HealthMetricSnapshot[], userId: string) =>
  readings.find(
    (row) => isOwn(userId)(row) && row.metric === 'water' && getRecordDay(row, row.recordedAt) === getBusinessDayKey(),
  );

/** A reading that names no phone was not counted glass by glass. */
const countsOf = (reading?: HealthMetricSnapshot): GlassCounts =>
  reading ? (reading.glasses ?? { before: [reading.value, 0] }) : {};

/** Today's glasses as this phone knows them. */
export const getLocalWaterGlasses = async (userId: string): Promise<number> =>
  (await getLatestHealthMetricValue(userId, 'water')) ?? 0;

/** Today's glasses, also those counted on the user's other phones. */
export async function getWaterGlasses(userId: string): Promise<number> {
  await inTime(shareWaterGlasses(userId));
  return getLocalWaterGlasses(userId);
}

/** Adds glasses, or takes some away, and returns the count before and after. */
export async function changeWaterGlasses(userId: string, by: number): Promise<[before: number, after: number]> {
  const totals: [number, number] = [0, 0];
  await changeValues<[HealthMetricSnapshot[], DailyWellnessSummary, SyncOperation[], string]>(
    [HEALTH_METRICS, summarySlot(userId), SYNC_QUEUE, PHONE_ID],
    (readings, summary, queue, storedId) => {
      const phoneId = storedId || createId('phone');
      const known = readingOfToday(readings, userId);
      const glasses = withGlasses(countsOf(known), phoneId, by);
      totals[0] = totalGlasses(countsOf(known));
      totals[1] = totalGlasses(glasses);
      if (totals[0] === totals[1]) return [readings, summary, queue, storedId];
      const reading = toSnapshot({
        userId,
        metric: 'water',
        value: totals[1],
        unit: 'glass',
        source: 'water_tracking_animated',
        recordedAt: timeAfter(known?.recordedAt),
        glasses,
      });
      return [
        withSnapshot(readings, reading),
        withPatch(summary, userId, { water: reading.value }),
        withOperations(queue, [HEALTH_METRICS.sending(reading)]),
        phoneId,
      ];
    },
  );
  requestFlush();
  return totals;
}

/** Merges what the user's other phones have counted, however long the backend takes. */
export const shareWaterGlasses = sharedByUser(async (userId) => {
  const remote = (await fetchHealthMetricSnapshots(userId, 'water', 26)) ?? []; // a day can have 25 hours
  const theirs = readingOfToday(
    newestFirst(remote, (row) => row.recordedAt),
    userId,
  );
  if (!theirs) return;
  await changeValues<[HealthMetricSnapshot[], DailyWellnessSummary]>(
    [HEALTH_METRICS, summarySlot(userId)],
    (readings, summary) => {
      const ours = readingOfToday(readings, userId);
      const glasses = mergeGlasses(countsOf(ours), countsOf(theirs));
      if (ours && JSON.stringify(glasses) === JSON.stringify(countsOf(ours))) return [readings, summary];
      const value = totalGlasses(glasses);
      // Under the id of ours, by which a save of it that still waits finds it again.
      const both = { ...theirs, ...ours, glasses, value };
      return [withSnapshot(readings, both), withPatch(summary, userId, { water: value })];
    },
  );
});
