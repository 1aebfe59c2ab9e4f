/*
 * Fills the phone's sleep records from the backend and the health store, and reads them back.
 * fetchUykuVerisi runs both sources side by side and stores the health store's nights as day
 * records. It also returns the health data itself, which the analysis takes beside the records.
 * readSleepRecords only reads local data, so it has to run after a fetch to see what that fetch
 * stored.
 */
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { getLocalSleepDayHistory, getLocalSleepSessions, refreshSleep } from '../../core/records/sleep/sleep.ts';
import { upsertSleepDayHistory } from '../../core/records/sleep/sleepDays.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { inTime } from '../../core/sync/remote.ts';
import { getSleepData } from '../../device/health/dailySteps.ts';
import {
  hasHealthConnect,
  hasHealthConnectSleepAccess,
  readHealthConnectDiagnosticSummary,
  readHealthConnectRecentSleepSessions,
  resolveHealthConnectLatestSleepSummary,
} from '../../device/health/healthConnect.ts';
import { logErrors } from '../../shared/async.ts';
import {
  buildSleepHistoryFromHealthConnectSessions,
  buildSleepHistoryFromLatestSummary,
  type HealthSleep,
  NO_HEALTH_SLEEP,
} from './healthNights.ts';

const HEALTH_STORE_DAYS = 365;

export async function readSleepRecords(userId: string) {
  const [sleepSessions, dayHistory] = await Promise.all([
    getLocalSleepSessions(userId),
    getLocalSleepDayHistory(userId),
  ]);
  return { sleepSessions, dayHistory };
}

async function readHealthSleep(): Promise<HealthSleep> {
  if (!(await hasHealthConnect())) return { ...NO_HEALTH_SLEEP, deviceHours: await getSleepData() };
  const [overview, sessions] = await Promise.all([
    readHealthConnectDiagnosticSummary(),
    (await hasHealthConnectSleepAccess()) ? readHealthConnectRecentSleepSessions(HEALTH_STORE_DAYS) : [],
  ]);
  // The overview and the sessions fill each other's gaps only when they describe the same night.
  const overviewDay = getBusinessDayKey(overview.latestSleepEndTime || overview.latestSleepStartTime || 0);
  // The 0 keeps Math.max finite when there are no sessions. The later day wins: with sessions up
  // to the 8th and an overview of the 10th, only the overview is passed on. On equal days both
  // are, and can complete each other.
  const sessionsDay = getBusinessDayKey(Math.max(0, ...sessions.map(({ endTime }) => endTime)));
  const summary = resolveHealthConnectLatestSleepSummary(
    sessionsDay >= overviewDay ? sessions : [],
    overviewDay >= sessionsDay ? overview : null,
  );
  // The device is asked for its hours only if the summary has none, so the two never count the
  // same sleep twice.
  return { sessions, summary, deviceHours: summary.sleepHours > 0 ? 0 : await getSleepData() };
}

async function importHealthSleep(userId: string): Promise<HealthSleep> {
  // This has to be taken before the first await. Reading the health store takes time, and if the
  // user changes meanwhile, the check below keeps these nights from being stored.
  const isSameUser = sameUserSince();
  const health = await readHealthSleep();
  const days = [
    ...buildSleepHistoryFromHealthConnectSessions(health.sessions, userId),
    ...buildSleepHistoryFromLatestSummary(health.summary, userId),
  ];
  if (days.length > 0 && isSameUser()) {
    await logErrors('[Velmora][SleepScreen] days not stored:', upsertSleepDayHistory(userId, days));
  }
  return health;
}

/** Brings the health store's and the backend's nights into the phone's records. */
export async function fetchUykuVerisi(userId: string): Promise<HealthSleep> {
  // The refresh is started here but awaited only after the import, so neither source waits for the
  // other to begin.
  const fromServer = inTime(refreshSleep(userId));
  const health = await importHealthSleep(userId);
  await fromServer;
  return health;
}
