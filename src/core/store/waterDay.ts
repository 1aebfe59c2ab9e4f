import { phone } from '../../phone/index.ts';
import { getBusinessDayKey, isSameBusinessDay } from '../day/businessDay.ts';
import { type DailyWellnessSummary, summarySlot, withPatch } from './dailySummary.ts';
import {
  fetchHealthMetricSnapshots,
  getLatestHealthMetricSnapshot,
  HEALTH_METRICS,
  type HealthMetricSnapshot,
  type NewReading,
  saveHealthMetricSnapshot,
  toSnapshot,
  withSnapshot,
} from './healthMetrics.ts';
import { changeValues, type Slot } from './json.ts';
import { inTime } from './remote.ts';
import { isOwn, newestFirst } from './rowList.ts';
import { requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from './syncQueue.ts';
import { timeAfter } from './userRecord.ts';

// A glass is counted here at once. It reaches the user's other phones as a reading of the whole day, and such a reading
// takes the place of the one before it: so each is built on the newest that the backend knows.

const plainText = (key: string): Slot<string> => ({
  key,
  initial: '',
  format: { parse: (text) => text, stringify: (text) => text },
});

/** Today's glasses; how many of them the day's last reading tells; and of which day and whose both are. */
const WATER_DAY: [Slot<string>, Slot<string>, Slot<string>, Slot<string>] = [
  plainText('waterStatusShared'),
  plainText('waterLastLoggedValue'),
  plainText('waterStatusShared:day'),
  plainText('waterStatusShared:owner'),
];
type WaterDay = [glasses: string, logged: string, dayKey: string, owner: string];

const toCount = (stored: unknown) => Math.max(0, Number(stored) || 0);

const aReading = (userId: string, value: number, recordedAt: string): NewReading => ({
  userId,
  metric: 'water',
  value,
  unit: 'glass',
  source: 'water_tracking_animated',
  recordedAt,
});

/** Today's glasses as this phone knows them. */
export async function getLocalWaterGlasses(userId: string): Promise<number> {
  const [glasses, , dayKey, owner] = await phone.store.getMany(WATER_DAY.map(({ key }) => key));
  if (dayKey === getBusinessDayKey() && owner === userId) return toCount(glasses);
  return toCount((await getLatestHealthMetricSnapshot(userId, 'water'))?.value);
}

/** Today's glasses, also those counted on the user's other phones. */
export async function getWaterGlasses(userId: string): Promise<number> {
  await inTime(shareWaterGlasses(userId));
  return getLocalWaterGlasses(userId);
}

/**
 * Adds glasses, or takes some away, and answers the count before and after. When another day or another user has begun,
 * their count begins first. The other phones hear of it from `shareWaterGlasses`.
 */
export async function changeWaterGlasses(userId: string, by: number): Promise<[before: number, after: number]> {
  const reading = await getLatestHealthMetricSnapshot(userId, 'water');
  const counts: [number, number] = [0, 0];
  const unshared: NewReading[] = [];
  await changeValues<WaterDay>(WATER_DAY, (glasses, logged, dayKey, owner) => {
    const today = getBusinessDayKey();
    const isToday = dayKey === today && owner === userId;
    if (!isToday && owner === userId && glasses !== logged) {
      unshared.push(aReading(userId, toCount(glasses), `${dayKey}T23:59:59.999`)); // the last ones before midnight
    }
    const known = reading && isSameBusinessDay(reading.recordedAt) ? reading.value : 0;
    counts[0] = toCount(isToday ? glasses : known);
    counts[1] = Math.max(0, counts[0] + by);
    return [String(counts[1]), isToday ? logged : String(known), today, userId];
  });
  for (const last of unshared) await saveHealthMetricSnapshot(last);
  return counts;
}

const waiting = new Map<string, Promise<void>>();

/**
 * Brings this phone and the backend to one count, however long the backend takes; without a network the phone's count
 * stands. One exchange at a time: whoever asks while one waits for its turn shares it.
 */
export async function shareWaterGlasses(userId: string): Promise<void> {
  await changeWaterGlasses(userId, 0);
  const exchange =
    waiting.get(userId) ??
    phone.store.inTurn('water-exchange', async () => {
      waiting.delete(userId);
      await settle(userId, (await fetchHealthMetricSnapshots(userId, 'water', 24)) ?? []);
    });
  waiting.set(userId, exchange);
  return exchange;
}

/** Adds what was counted here since the last reading to the newest one of the day, whoever made that. */
async function settle(userId: string, remote: HealthMetricSnapshot[]): Promise<void> {
  const isOfToday = (row: HealthMetricSnapshot) =>
    isOwn(userId)(row) && row.metric === 'water' && isSameBusinessDay(row.recordedAt);
  await changeValues<[HealthMetricSnapshot[], DailyWellnessSummary, SyncOperation[], ...WaterDay]>(
    [HEALTH_METRICS, summarySlot(userId), SYNC_QUEUE, ...WATER_DAY],
    (readings, summary, queue, ...day) => {
      const [glasses, logged, dayKey, owner] = day;
      const [newest] = newestFirst([...readings, ...remote].filter(isOfToday), (row) => row.recordedAt);
      const total = Math.max(0, (newest?.value ?? toCount(logged)) + toCount(glasses) - toCount(logged));
      const isTold = total === (newest?.value ?? 0);
      const isCurrent = dayKey === getBusinessDayKey() && owner === userId;
      if (!isCurrent || (isTold && (!newest || readings.includes(newest)))) return [readings, summary, queue, ...day];

      // Later than the newest one, also on a phone whose clock is slow: the latest reading is the one that stands.
      const reading = isTold && newest ? newest : toSnapshot(aReading(userId, total, timeAfter(newest?.recordedAt)));
      return [
        withSnapshot(readings, reading),
        withPatch(summary, userId, { water: total }),
        isTold ? queue : withOperations(queue, [HEALTH_METRICS.sending(reading)]),
        String(total),
        String(total),
        dayKey,
        owner,
      ];
    },
  );
  requestFlush();
}
