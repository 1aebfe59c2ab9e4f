/*
 * Checks the way of a night from the phone into the sleep screens, mostly from end to end. A faked
 * phone offers health store sessions, saveSleepSession adds recordings, and load runs the same
 * fetch, read and analysis steps as the screen. The clock stands on 10 March 2026, so the seven
 * days of the trend run from the 4th at index 0 to the 10th at index 6. Scores, bands and the
 * weekly comment are also tested directly, without the phone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { saveSleepSession } from '../../core/records/sleep/sleep.ts';
import { normalizeRecord } from '../../core/records/sleep/sleepDayRules.ts';
import { aNight } from '../../core/records/sleep/testing.ts';
import { clearHealthConnectCache } from '../../device/health/healthConnect.ts';
import { type DiagnosticSummary, phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/testing.ts';
import { buildSleepHistoryFromHealthConnectSessions } from './healthNights.ts';
import { fetchUykuVerisi, readSleepRecords } from './sleepAnalysisService.ts';
import { buildSleepScoreFactors, getSleepScoreDescriptor, yorumOlustur } from './sleepQuality.ts';
import { buildRangeStats } from './sleepStats.ts';
import { buildSleepAnalysis } from './sleepTrend.ts';
import { aHealthNight } from './testing.ts';

// Translation is replaced by the last part of the key followed by the score, if one is passed. An
// expected comment such as "intro71.4 duration good noSnore" therefore shows which sentences were
// chosen, whatever their wording.
vi.mock('../../core/i18n/i18n.ts', () => ({
  i18n: { language: 'en', t: (key: string, { score = '' } = {}) => `${key.split('.').at(-1)}${score}` },
}));

/**
 * An empty list also withdraws the sleep permission, so the overview is then the only thing left
 * to read.
 */
function handInHealthStore(sessions: ReturnType<typeof aHealthNight>[], overview: Partial<DiagnosticSummary> = {}) {
  phone.VelmoraHealthConnect = {
    getSdkStatus: async () => 3,
    hasSleepPermission: async () => sessions.length > 0,
    readRecentSleepSessions: async () => sessions,
    readDiagnosticSummary: async () => overview as DiagnosticSummary,
  };
}

async function load() {
  // The fetch must finish before the read, because it stores the health store's days that the read
  // then returns.
  const health = await fetchUykuVerisi('7');
  const records = await readSleepRecords('7');
  return { ...records, ...buildSleepAnalysis(records, health, Date.now()) };
}

beforeEach(() => {
  // The date has no time zone and so means local time, like the nights in the tests; the days come
  // out alike wherever the tests run.
  vi.useFakeTimers({ now: new Date('2026-03-10T15:00') });
  phone.store = memoryStore();
  phone.VelmoraHealthConnect = undefined;
  // The store and the phone are new for each test, and the cache has to go with them, or an answer
  // from the previous fake could be used again.
  clearHealthConnectCache();
});
afterEach(() => void vi.useRealTimers());

test('late in the evening, the week still has all its nights', async () => {
  vi.setSystemTime(new Date('2026-03-10T23:30'));
  // Nights of 400 minutes from 23:00 end at 05:40 and belong to the 3rd, 4th and 10th. The week
  // reaches back to the 4th, which leaves two of the three.
  for (const day of ['02', '03', '09']) await saveSleepSession(aNight(`2026-03-${day}T23:00`, 400));
  const { trend, snoreNights } = await load();
  expect([trend.filter((night) => night.durationMinutes > 0).length, snoreNights.length]).toEqual([2, 2]);
});

test('a night in two pieces and a recording of it are one night, on the morning’s day', async () => {
  handInHealthStore([
    aHealthNight('2026-03-07T23:00', 360),
    aHealthNight('2026-03-09T23:00', 180),
    aHealthNight('2026-03-10T02:30', 270),
  ]);
  // The recording runs from 23:10 to 05:50, inside the span of the two pieces. Its 400 minutes
  // must not be added to their 180 + 270 = 450, but its score and its snoring must reach the
  // shared record.
  await saveSleepSession(aNight('2026-03-09T23:10', 400, { sleepScore: 96, totalSnoreMinutes: 12.5 }));
  const { trend, dayHistory, latest, stageTimeline } = await load();
  expect(trend.map((night) => night.durationMinutes)).toEqual([0, 0, 0, 0, 360, 0, 450]);
  expect(latest).toMatchObject({
    dayKey: '2026-03-10',
    startTime: new Date('2026-03-09T23:00').getTime(),
    durationMinutes: 450,
    sleepScore: 96,
    sleepSessionCount: 2,
    deepMinutes: 90,
    totalSnoreMinutes: 12.5,
  });
  // The trend, the stored history and the latest night have to agree on the whole record, not just
  // on its length.
  expect([trend[6], dayHistory[1]]).toEqual([latest, latest]);
  expect(stageTimeline).toHaveLength(8);
});

test('a night from before midnight and one from after it stand on days of their own; a nap does not stretch the night', async () => {
  // The first two nights both start on the 9th but end on the 9th and the 10th, and the end
  // decides the day. The nap also ends on the 10th, yet the night keeps its 480 minutes and its
  // end at 07:00.
  for (const [start, minutes] of [
    ['2026-03-09T00:30', 420],
    ['2026-03-09T23:00', 480],
    ['2026-03-10T13:00', 20],
  ] as const)
    await saveSleepSession(aNight(start, minutes));
  const { trend, latest } = await load();
  expect(trend.map((night) => night.durationMinutes)).toEqual([0, 0, 0, 0, 0, 420, 480]);
  expect(latest?.endTime).toBe(new Date('2026-03-10T07:00').getTime());
});

test('equal nights of the health store score the same, whether they are the latest or not', async () => {
  // The older night can only be scored from its session, while the latest one also passes through
  // the summary, so equal scores show that both ways use the same formula.
  handInHealthStore([aHealthNight('2026-03-08T23:00', 480), aHealthNight('2026-03-09T23:00', 480)]);
  expect((await load()).trend.map((night) => night.sleepScore)).toEqual([0, 0, 0, 0, 0, 94, 94]);
});

test('the latest night borrows nothing from an older one, and one without a score stays without', async () => {
  handInHealthStore([aHealthNight('2026-03-07T23:00', 480)]);
  await saveSleepSession(aNight('2026-03-08T23:00', 470, { sleepScore: 99 }));
  // The short night replaces 480 minutes with 30 and has a score of 0. Neither the 99 of the night
  // before nor the stages of the health store's older night may fill these gaps.
  await saveSleepSession(aNight('2026-03-09T23:00', 480, { totalDurationMinutes: 30, sleepScore: 0 }));
  const { latest, dayHistory, trend, stageTimeline } = await load();
  for (const night of [latest, dayHistory.at(-1), trend[6]])
    expect(night).toMatchObject({ durationMinutes: 30, sleepScore: 0 });
  expect(stageTimeline).toEqual([]);
  // Two days cover the 9th and the 10th. The score of 0 is left out of the average, which stays at
  // 99 and does not drop to 49.5, and without any stages the deep average is null.
  expect(buildRangeStats(dayHistory, 2, Date.now())).toMatchObject({ averageScore: 99, averageDeepMinutes: null });
  // Seven days take in the health store's night as well: (480 + 470 + 30) / 3 rounds to 327. Deep
  // sleep is averaged over the one night that has stages, so it stays at 96.
  expect(buildRangeStats(dayHistory, 7, Date.now())).toMatchObject({
    averageDeepMinutes: 96,
    averageDurationMinutes: 327,
  });
});

test.each([
  { sessions: [], why: 'without access to the sessions' },
  { sessions: [aHealthNight('2026-03-07T23:00', 480)], why: 'when it is newer than they are' },
])('the health store’s overview gives the latest night $why', async ({ sessions }) => {
  const { startTime, endTime } = aHealthNight('2026-03-09T23:00', 240);
  handInHealthStore(sessions, {
    latestSleepStartTime: startTime,
    latestSleepEndTime: endTime,
    latestSleepDurationMinutes: 240,
  });
  const { latest, trend } = await load();
  // No deep minutes are expected even where an older session has some, since the overview
  // describes another night.
  expect(latest).toMatchObject({ dayKey: '2026-03-10', durationMinutes: 240, deepMinutes: 0 });
  expect(trend[6]?.durationMinutes).toBe(240);
});

test('the device’s hours alone stand on today', async () => {
  handInHealthStore([aHealthNight('2026-03-09T23:00', 450)]);
  // Without this function readHealthSleep takes the branch that returns neither sessions nor a
  // summary, so the 450 minutes have to come from the device's 7.5 hours.
  delete phone.VelmoraHealthConnect?.getSdkStatus;
  expect((await load()).trend[6]).toMatchObject({ durationMinutes: 450, sleepScore: 97 });
});

test.each([
  [480, 0, 78],
  [240, 24, 60],
  [600, 60, 75],
  [60, 30, 35],
])(
  'a health store day without stages of %i minutes, %i of them awake, scores %i',
  (minutes, awakeMinutes, sleepScore) => {
    // These zeros are spread last and replace the stage figures of the sample night, so the score
    // rests on the length and the time awake alone.
    const stages = { awakeMinutes, deepMinutes: 0, remMinutes: 0, cycleCount: 0 };
    const session = { ...aHealthNight('2026-03-09T23:00', minutes), ...stages };
    expect(buildSleepHistoryFromHealthConnectSessions([session], '7')).toMatchObject([{ sleepScore }]);
  },
);

test('bands follow the rounded score, and factors fill at their targets', () => {
  // The middle values lie on either side of a rounding step: 87.6 becomes 88 and 87.4 becomes 87,
  // 59.5 becomes 60 and 59.4 becomes 59. A score of 0 has no band at all.
  const names = [87.6, 87.4, 59.5, 59.4, 0].map((score) => getSleepScoreDescriptor(score)?.name);
  expect(names).toEqual(['excellent', 'good', 'fair', 'low', undefined]);
  const night = normalizeRecord({ durationMinutes: 480, deepMinutes: 106, remMinutes: 60, cycleCount: 4 });
  expect(buildSleepScoreFactors(night).map(({ percent }) => percent)).toEqual([100, 100, 50, 80]);
});

// The number after intro is the mean of the scores above 0: 500 / 7 gives 71.4, and 90 beside
// three zeros stays 90.0. With no score above 0 the intro is missing.
test.each([
  { scores: [], loud: 0, comment: 'noRecords' },
  { scores: [80, 80, 80, 80, 80, 50, 50], loud: 0, comment: 'intro71.4 duration good noSnore' },
  { scores: [80, 80, 80, 80, 50, 50, 50], loud: 3, comment: 'intro67.1 duration decline snoreHigh' },
  { scores: [80, 80, 80, 80, 70, 50, 50], loud: 2, comment: 'intro70.0 duration wave snoreManageable' },
  { scores: [90, 0, 0, 0], loud: 0, comment: 'intro90.0 duration good noSnore' },
  { scores: [0], loud: 0, comment: 'duration noSnore' },
])('scores $scores with $loud loud nights: $comment', ({ scores, loud, comment }) => {
  // The first nights, as many as loud says, have snoring; the others have a sound level but no
  // snoring. They count as listened to, which is why noSnore can be expected.
  const week = scores.map((sleepScore, i) =>
    normalizeRecord({
      sleepScore,
      durationMinutes: 400,
      ...(i < loud ? { totalSnoreMinutes: 5, peakDb: 55 } : { peakDb: 40 }),
    }),
  );
  expect(yorumOlustur(week)).toBe(comment);
});

test('a watch has not listened, so nothing is said about snoring', () => {
  phone.VelmoraHealthConnect = {};
  // With no sound level in the record the comment ends in outro, where a quiet recording would
  // have given noSnore.
  expect(yorumOlustur([normalizeRecord({ sleepScore: 90, durationMinutes: 400 })])).toBe(
    'intro90.0 duration good outro',
  );
});
