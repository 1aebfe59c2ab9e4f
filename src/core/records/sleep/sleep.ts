import { logErrors } from '../../../shared/async.ts';
import { toSleepHours } from '../../../shared/sleepNight.ts';
import { getBusinessDayKey, isSameBusinessDay } from '../../day/businessDay.ts';
import { inTime, sharedByUser } from '../../sync/remote.ts';
import { saveRow } from '../../sync/rowList.ts';
import { getLatestHealthMetricValue, HEALTH_METRICS, saveHealthMetricSnapshot } from '../daily/healthMetrics.ts';
import {
  buildSleepHistoryFromLocalSessions,
  hoursOfDay,
  isWholeNight,
  mergeRecords,
  type SleepDayRecord,
} from './sleepDayRules.ts';
import { getStoredSleepDays, refreshSleepDays, SLEEP_DAYS, upsertSleepDayHistory } from './sleepDays.ts';
import { getLocalSleepSessions, refreshSleepSessions, SLEEP_SESSIONS, type SleepSession } from './sleepSessions.ts';

// What other features ask about sleep. With `useScreenData`: `getLastNightSleep` and the `getLocal...` functions in
// `read`, `refreshSleep` in `refresh`, `SLEEP_RECORDS` in `watch`.

export { getLocalSleepSessions, type SleepDayRecord, type SleepSession };

export const SLEEP_RECORDS = [SLEEP_SESSIONS, SLEEP_DAYS, HEALTH_METRICS];

export type SleepPeriod = 'haftalik' | 'aylik' | 'yillik';

export interface SleepTrendItem {
  /** ISO time. */
  start_time: string;
  /** 0 means no score: show "-" and never average it. */
  sleep_score: number;
  duration_minutes: number;
}

export interface LastNightSleep {
  minutes: number;
  /** With one decimal. */
  hours: number;
  score: number | null;
}

/** The server's rankings and the daily trends know sleep only as the day's "sleep" reading. */
async function keepAsReading({ userId, endedAt, totalDurationMinutes }: SleepSession): Promise<void> {
  const value = toSleepHours(totalDurationMinutes);
  if (
    !isWholeNight({ totalDurationMinutes }) ||
    !isSameBusinessDay(endedAt) ||
    value <= ((await getLatestHealthMetricValue(userId, 'sleep')) ?? 0)
  )
    return;
  await saveHealthMetricSnapshot({ userId, metric: 'sleep', value, unit: 'hours', source: 'sleep_recording' });
}

/** Stores a night and queues it, in place of an earlier copy. Rejects when the phone could not store it. */
export async function saveSleepSession(session: SleepSession): Promise<void> {
  await saveRow(SLEEP_SESSIONS, session);
  // A failure loses nothing: days are rebuilt from the nights at every read and refresh.
  await logErrors(
    '[Sleep] day not stored:',
    upsertSleepDayHistory(session.userId, buildSleepHistoryFromLocalSessions([session])),
  );
  await logErrors('[Sleep] reading not stored:', keepAsReading(session));
}

/** Fetches the backend's nights and days into the phone's store. Never rejects. */
export const refreshSleep = sharedByUser(async (userId) => {
  const refresh = async () => {
    await Promise.all([refreshSleepSessions(userId), refreshSleepDays(userId)]);
    await upsertSleepDayHistory(userId, buildSleepHistoryFromLocalSessions(await getLocalSleepSessions(userId)));
  };
  await logErrors('[Sleep] refresh failed:', refresh());
});

/** The user's days on this phone, oldest first. */
export async function getLocalSleepDayHistory(userId: string): Promise<SleepDayRecord[]> {
  const [days, nights] = await Promise.all([getStoredSleepDays(userId), getLocalSleepSessions(userId)]);
  return mergeRecords(days, buildSleepHistoryFromLocalSessions(nights)).reverse();
}

/** The sleep that ended today, recorded or from the health store, whichever is longer. Asks the phone alone. */
export async function getLastNightSleep(userId: string): Promise<LastNightSleep | null> {
  const [days, reading] = await Promise.all([
    getLocalSleepDayHistory(userId),
    getLatestHealthMetricValue(userId, 'sleep'),
  ]);
  const today = days.find(({ dayKey }) => dayKey === getBusinessDayKey());
  const hours = hoursOfDay(today, reading ?? 0);
  // They are rounded to a tenth, so the day's exact minutes win a tie.
  const minutes = hours > (today?.sleepHours ?? 0) ? Math.round(hours * 60) : today?.durationMinutes;
  return minutes ? { minutes, hours: toSleepHours(minutes), score: today?.sleepScore || null } : null;
}

/** The recorded nights that began in the last 7 days ("haftalik") or else 30, oldest first. Asks the phone alone. */
export async function getLocalSleepTrend(period: SleepPeriod, userId: string): Promise<SleepTrendItem[]> {
  const since = Date.now() - (period === 'haftalik' ? 7 : 30) * 86_400_000;
  return (await getLocalSleepSessions(userId))
    .filter((night) => night.startedAt >= since && isWholeNight(night))
    .map((night) => ({
      start_time: new Date(night.startedAt).toISOString(),
      sleep_score: night.sleepScore,
      duration_minutes: night.totalDurationMinutes,
    }));
}

/** `getLocalSleepTrend` after a short wait for the backend. @public */
export async function getSleepTrend(period: SleepPeriod, userId: string): Promise<SleepTrendItem[]> {
  await inTime(refreshSleep(userId));
  return getLocalSleepTrend(period, userId);
}

/** `getLocalSleepSessions` after a short wait for the backend. @public */
export async function getStoredSleepSessions(userId: string): Promise<SleepSession[]> {
  await inTime(refreshSleep(userId));
  return getLocalSleepSessions(userId);
}
