/*
 * Runs saving, refreshing, merging and reading of sleep against an in-memory store, with the clock
 * fixed at 9:00 on 10 March 2026 and the phone offline. What would be sent is read from the sync
 * queue, so several tests empty the queue first to see only what a later step adds. Nights are
 * filed under the day on which they end: one from 23:00 on 9 March belongs to 10 March.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/testing.ts';
import { writeJSON } from '../../store/json.ts';
import { getSyncQueue, SYNC_QUEUE } from '../../sync/syncQueue.ts';
import { getLocalDayTrend } from '../daily/dayTrends.ts';
import { saveHealthMetricSnapshot } from '../daily/healthMetrics.ts';
import { aReading, startBackend } from '../testing.ts';
import {
  getLastNightSleep,
  getLocalSleepDayHistory,
  getLocalSleepSessions,
  getLocalSleepTrend,
  getStoredSleepSessions,
  refreshSleep,
  saveSleepSession,
} from './sleep.ts';
import { buildSleepHistoryFromLocalSessions, mergeRecords, normalizeRecord } from './sleepDayRules.ts';
import { SLEEP_DAYS, upsertSleepDayHistory } from './sleepDays.ts';
import { SLEEP_SESSIONS } from './sleepSessions.ts';
import { aNight } from './testing.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * Sorted, so that the expectations do not depend on the order of queueing.
 */
const queued = async () => (await getSyncQueue()).map(({ dedupeKey }) => dedupeKey).sort();

beforeEach(() => {
  // The text has no zone and is read as local time, so today is 10 March wherever the tests run.
  vi.useFakeTimers({ now: new Date('2026-03-10T09:00') });
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => false };
});
afterEach(() => void vi.useRealTimers());

test('two nights offline both wait with their days; the demo user’s night is neither queued nor shown', async () => {
  const nights = [aNight('2026-03-08T23:00'), aNight('2026-03-09T23:00')];
  for (const night of [...nights, aNight('2026-03-07T23:00', 480, { userId: '0' })]) await saveSleepSession(night);
  await refreshSleep('7');
  // Two nights give two days but one reading: `keepAsReading` skips the night that ended on 9
  // March, since only sleep that ended today becomes a reading.
  expect(await queued()).toEqual([
    'health_metric:7:sleep:sleep_recording:2026-03-10',
    'sleep_day_history:7:2026-03-09',
    'sleep_day_history:7:2026-03-10',
    ...nights.map(({ id }) => `sleep_session:${id}`),
  ]);
  expect(await getLocalSleepDayHistory('7')).toHaveLength(2);
});

test('a day keeps its larger figures, and is sent again only when one of them changed', async () => {
  const upsert = (minutes: number, snoreCount: number) =>
    upsertSleepDayHistory(
      '7',
      buildSleepHistoryFromLocalSessions([aNight('2026-03-10T01:00', minutes, { snoreCount })]),
    );
  await upsert(420, 1);
  await phone.store.remove(SYNC_QUEUE.key);
  // A day built a minute later gets a newer `sourceUpdatedAt`, which `recordsEqual` leaves out, so
  // it must not be queued again.
  vi.advanceTimersByTime(60_000);
  await upsert(420, 1);
  await upsert(300, 0);
  expect(await queued()).toEqual([]);
  // Only the snore count exceeds what is held. The queued record is the merged one, so it still
  // has 420 minutes and 7 hours, not 300 minutes.
  await upsert(300, 4);
  expect(await getSyncQueue()).toMatchObject([{ payload: { durationMinutes: 420, sleepHours: 7, snoreCount: 4 } }]);
});

test('after a flight the nights stay on their days, also those that the health store tells again', async () => {
  // Each night ends at 06:00 UTC. In Istanbul that is 09:00 on 8, 9 and 10 March; in Honolulu it
  // is 20:00 on the day before, which without `onFirstDays` would file the same nights a day
  // earlier.
  const nights = ['2026-03-07T22:30Z', '2026-03-08T22:30Z', '2026-03-09T22:30Z'].map((start) => aNight(start, 450));
  const readAgain = () => buildSleepHistoryFromLocalSessions(nights); // of the present zone
  vi.stubEnv('TZ', 'Europe/Istanbul');
  await upsertSleepDayHistory('7', readAgain());
  for (const zone of ['America/New_York', 'Pacific/Honolulu', 'Europe/Istanbul', 'Pacific/Kiritimati']) {
    vi.stubEnv('TZ', zone);
    await upsertSleepDayHistory('7', readAgain());
  }
  // The nights were never saved as sessions, so these days come from the day store alone.
  const days = (await getLocalSleepDayHistory('7')).map(({ dayKey, durationMinutes }) => [dayKey, durationMinutes]);
  expect(days).toEqual(['2026-03-08', '2026-03-09', '2026-03-10'].map((day) => [day, 450]));
  vi.unstubAllEnvs();
});

test('the backend’s nights and days are merged in, and a day that it lacks is sent again', async () => {
  await upsertSleepDayHistory('7', [normalizeRecord({ userId: '7', dayKey: '2026-03-01', durationMinutes: 400 })]);
  await phone.store.remove(SYNC_QUEUE.key);
  const night = aNight('2026-03-09T23:00');
  const [day] = buildSleepHistoryFromLocalSessions([night]);
  // The backend's day has a `Date` as its end and 90 deep minutes that the night lacks. The row
  // with an empty `dayKey` fails the date pattern in `mergeRecords` and is dropped.
  startBackend({
    sleep_session: { entries: [SLEEP_SESSIONS.sending(night).payload, aNight('2026-03-05T23:00')] },
    sleep_day_history: { entries: [{ ...day, endTime: new Date(night.endedAt), deepMinutes: 90 }, { dayKey: '' }] },
  });
  // The second night has epoch numbers in place of date texts.
  expect(await getStoredSleepSessions('7')).toEqual([{ ...night, syncStatus: 'synced' }]);
  expect(await getLocalSleepDayHistory('7')).toMatchObject([{ dayKey: '2026-03-01' }, { deepMinutes: 90 }]);
  // 10 March is not queued: the backend's copy already holds everything that the rebuilt day would
  // add.
  expect(await queued()).toEqual(['sleep_day_history:7:2026-03-01']);
});

test('last night is the longest sleep that ended today; the trend reaches back 7 or 30 days', async () => {
  for (const start of ['2026-02-01T23:00', '2026-03-02T23:00', '2026-03-08T23:00'])
    await saveSleepSession(aNight(start));
  // The latest of the three nights ended on 9 March, so there is none for today yet.
  expect(await getLastNightSleep('7')).toBeNull();
  await saveSleepSession(aNight('2026-03-09T23:00', 400, { sleepScore: 0 }));
  await saveSleepSession(aNight('2026-03-10T08:00', 20, { sleepScore: 0 }));
  // The reading kept from this night is 6.7 hours as well. In a tie the day's exact 400 minutes
  // win over 6.7 × 60 = 402, and a score of 0 comes back as null.
  expect(await getLastNightSleep('7')).toEqual({ minutes: 400, hours: 6.7, score: null });
  await saveHealthMetricSnapshot(aReading({ metric: 'sleep', value: 7.5, unit: 'hours', source: 'health_connect' }));
  // 7.5 hours exceed the recorded 6.7, so the minutes are now computed from the reading: 7.5 × 60
  // = 450.
  expect(await getLastNightSleep('7')).toMatchObject({ minutes: 450, hours: 7.5 });
  // The week reaches back to 3 March at 9:00, which leaves out the night of 2 March. The nap of 20
  // minutes is no whole night.
  expect((await getLocalSleepTrend('haftalik', '7')).map((item) => item.duration_minutes)).toEqual([480, 400]);
  // Every period but "haftalik" covers 30 days, so the night of 1 February is missing here too.
  expect(await getLocalSleepTrend('yillik', '7')).toHaveLength(3);
});

test('a recording under 30 minutes stays in the list and counts as no night, also where it once did', async () => {
  await saveSleepSession(aNight('2026-03-09T23:00', 480));
  const tryOuts = [
    aNight('2026-03-08T15:00', 1, { sleepScore: 50 }),
    aNight('2026-03-07T15:00', 29, { sleepScore: 53 }),
  ];
  for (const night of tryOuts) await saveSleepSession(night);
  const storedOnce = { userId: '7', dayKey: '2026-03-06', durationMinutes: 12, sleepHours: 0.2, sleepScore: 51 };
  // Written straight into the store, past `upsertSleepDayHistory`, because a day of 12 minutes has
  // to be dropped when it is read.
  await writeJSON(SLEEP_DAYS.key, [normalizeRecord(storedOnce), ...(await getLocalSleepDayHistory('7'))]);
  const reading = { metric: 'sleep', value: 0.2, unit: 'hours', recordedAt: '2026-03-08T15:01:00.000Z' };
  await saveHealthMetricSnapshot(aReading(reading));

  // The two short recordings were saved with scores of 50 and 53 but are listed with 0, which
  // means no score.
  expect((await getLocalSleepSessions('7')).map(({ sleepScore }) => sleepScore)).toEqual([0, 0, 90]);
  expect((await getLocalSleepDayHistory('7')).map(({ dayKey }) => dayKey)).toEqual(['2026-03-10']);
  const week = await getLocalDayTrend('7', 'sleep', 7);
  // The seven values run from 4 to 10 March. Neither the stored 12 minutes of 6 March nor the 0.2
  // hours read on 8 March count; only the 480 minutes give 8 hours.
  expect(week.map(({ value }) => value)).toEqual([0, 0, 0, 0, 0, 0, 8]);
});

test.each([
  { versions: [480, 960], minutes: 480, why: 'more than the span was counted twice' },
  { versions: [300, 420], minutes: 420, why: 'the larger figure of the merge stays' },
])('a day of $versions minutes within 8 hours has $minutes: $why', ({ versions, minutes }) => {
  // The span is 480 minutes. The merge first takes the larger figure, 960 or 420, and the cut to
  // the span follows: 960 becomes 480, while 420 fits and stays.
  const [startTime, endTime] = ['2026-03-09T23:00', '2026-03-10T07:00'];
  const day = { userId: '7', dayKey: '2026-03-10', startTime, endTime };
  const merged = mergeRecords(
    versions.map((durationMinutes) =>
      normalizeRecord({ ...day, durationMinutes, lightMinutes: durationMinutes, sleepHours: durationMinutes / 60 }),
    ),
  );
  expect(merged).toMatchObject([{ durationMinutes: minutes, lightMinutes: minutes, sleepHours: minutes / 60 }]);
});
