import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone, type SleepSession, type VelmoraHealthConnect } from '../../phone/index.ts';
import {
  clearHealthConnectCache,
  ensureHealthConnectHeartRateAccess,
  hasHealthConnect,
  hasHealthConnectHeartRateAccess,
  openHealthConnectSettings,
  readHealthConnectBundle,
  readHealthConnectDiagnosticSummary,
  readHealthConnectHeartRateSeries,
  readHealthConnectLatestHeartRate,
  readHealthConnectRecentSleepSessions,
  readHealthConnectTodaySteps,
  resolveHealthConnectLatestSleepSummary,
  summarizeHealthConnectSleepSessions,
} from './healthConnect.ts';

let day = 1;
beforeEach(() => {
  day += 2;
  vi.useFakeTimers({ now: new Date(2026, 5, day, 10) });
  clearHealthConnectCache();
});
afterEach(() => {
  vi.useRealTimers();
  phone.VelmoraHealthConnect = undefined;
});

const aStore = (methods: VelmoraHealthConnect = {}) => {
  const store: VelmoraHealthConnect = { getSdkStatus: async () => 3, ...methods };
  phone.VelmoraHealthConnect = store;
  return store;
};

const hour = (hours: number) => new Date(2026, 5, day).getTime() + hours * 3_600_000;
const aNight = (from: number, to: number, parts: Partial<SleepSession> = {}): SleepSession => ({
  startTime: hour(from),
  endTime: hour(to),
  durationMinutes: (to - from) * 60,
  stageCount: 0,
  cycleCount: 0,
  awakeMinutes: 0,
  lightMinutes: 0,
  deepMinutes: 0,
  remMinutes: 0,
  stages: [],
  ...parts,
});

describe('reads', () => {
  const readAll = () =>
    Promise.all([
      hasHealthConnect(),
      hasHealthConnectHeartRateAccess(),
      readHealthConnectTodaySteps(),
      readHealthConnectRecentSleepSessions(7),
      readHealthConnectDiagnosticSummary(),
      openHealthConnectSettings(),
      ensureHealthConnectHeartRateAccess(),
      readHealthConnectBundle().then(({ summary }) => summary.available),
    ]);
  const nothing = [false, false, 0, [], { status: 0, available: false }, false, false, false];

  test('answer nothing without a health store, without its methods and when it fails', async () => {
    expect(await readAll()).toEqual(nothing);
    phone.VelmoraHealthConnect = {};
    expect(await readAll()).toEqual(nothing);
    const fail = () => Promise.reject(new Error('closed'));
    phone.VelmoraHealthConnect = {
      getSdkStatus: fail,
      hasHeartRatePermission: fail,
      readTodaySteps: fail,
      readRecentSleepSessions: fail,
      readDiagnosticSummary: fail,
      openSettings: fail,
    };
    expect(await readAll()).toEqual(nothing);
  });

  test('are kept for a minute, also a 0, but neither a failure nor the figure of another day', async () => {
    const readTodaySteps = vi.fn(async () => 0).mockRejectedValueOnce(new Error('busy'));
    aStore({ readTodaySteps });
    for (let i = 0; i < 3; i += 1) expect(await readHealthConnectTodaySteps()).toBe(0);
    expect(readTodaySteps).toHaveBeenCalledTimes(2);
    readTodaySteps.mockResolvedValue(9000);
    vi.setSystemTime(hour(24) - 1000);
    expect(await readHealthConnectTodaySteps()).toBe(9000);
    readTodaySteps.mockResolvedValue(12);
    vi.setSystemTime(hour(24));
    expect(await readHealthConnectTodaySteps()).toBe(12);
  });

  test('that are never answered end after a moment; a late answer serves the next one', async () => {
    let answer = (_: number) => {};
    aStore({ readTodaySteps: () => new Promise((resolve) => (answer = resolve)) });
    const steps = readHealthConnectTodaySteps();
    await vi.advanceTimersByTimeAsync(3000);
    expect(await steps).toBe(0);
    answer(4200);
    await vi.advanceTimersByTimeAsync(0);
    expect(await readHealthConnectTodaySteps()).toBe(4200);
  });

  test('that began before the cache was cleared do not fill it again', async () => {
    let answer = (_granted: boolean) => {};
    const early = new Promise<boolean>((resolve) => {
      answer = resolve;
    });
    const store = aStore({ hasHeartRatePermission: () => early });
    const refused = hasHealthConnectHeartRateAccess();
    clearHealthConnectCache();
    answer(false);
    expect(await refused).toBe(false);
    store.hasHeartRatePermission = async () => true;
    expect(await hasHealthConnectHeartRateAccess()).toBe(true);
  });

  test.each([
    [24.4, 0],
    [24.5, 25],
    [240.4, 240],
    [241, 0],
    ['-', 0],
  ])('take a heart rate of %s as %d', async (bpm, expected) => {
    aStore({
      readLatestHeartRate: async () => bpm as number,
      readRecentHeartRateSamples: async () => [
        { time: 2, bpm: 70 },
        { time: 1, bpm: bpm as number },
        { time: 0, bpm: 70 },
      ],
    });
    expect(await readHealthConnectLatestHeartRate()).toBe(expected);
    const series = await readHealthConnectHeartRateSeries(7);
    expect(series.map((sample) => sample.bpm)).toEqual(expected ? [expected, 70] : [70]);
  });
});

test.each([
  { status: 1, has: false, granted: false, opened: 0, asked: 0 },
  { status: 2, has: false, granted: false, opened: 1, asked: 0 },
  { status: 3, has: false, granted: true, opened: 0, asked: 1 },
  { status: 3, has: true, granted: true, opened: 0, asked: 0 },
] as const)('asking for access with status $status, held: $has', async ({ status, has, granted, opened, asked }) => {
  const openSetup = vi.fn(async () => {});
  const requestHeartRateAccess = vi.fn(async () => true);
  aStore({
    getSdkStatus: async () => status,
    hasHeartRatePermission: async () => has,
    requestHeartRateAccess,
    openSetup,
  });
  expect(await ensureHealthConnectHeartRateAccess()).toBe(granted);
  expect([openSetup.mock.calls.length, requestHeartRateAccess.mock.calls.length]).toEqual([opened, asked]);
});

describe('the latest night', () => {
  test.each([
    { why: 'its length alone', night: aNight(-1, 7), score: 78 },
    {
      why: 'all that good sleep has',
      night: aNight(-1, 7, { deepMinutes: 96, remMinutes: 106, cycleCount: 5 }),
      score: 95,
    },
    {
      why: 'some of everything',
      night: aNight(0, 7, { awakeMinutes: 30, deepMinutes: 60, remMinutes: 80, cycleCount: 4 }),
      score: 86,
    },
    { why: 'lying awake', night: aNight(1, 5, { awakeMinutes: 240 }), score: 29 },
  ])('scores $score for $why, from its session or from the overview', ({ night, score }) => {
    expect(summarizeHealthConnectSleepSessions([night]).sleepScore).toBe(score);
    const overview = {
      latestSleepDurationMinutes: night.durationMinutes,
      latestSleepAwakeMinutes: night.awakeMinutes,
      latestSleepDeepMinutes: night.deepMinutes,
      latestSleepRemMinutes: night.remMinutes,
      latestSleepCycleCount: night.cycleCount,
    };
    expect(resolveHealthConnectLatestSleepSummary([], overview)).toMatchObject({
      sleepScore: score,
      sleepHours: night.durationMinutes / 60,
    });
  });

  test('sums what ended on its day, and leaves out what cannot be true', () => {
    const sessions = [
      aNight(14, 15),
      aNight(0.75, 7, { deepMinutes: 60 }),
      aNight(-3, -1),
      aNight(8, 8),
      aNight(8, 9, { durationMinutes: 0 }),
    ];
    expect(summarizeHealthConnectSleepSessions(sessions)).toMatchObject({
      sleepHours: 7.3, // 435 minutes
      sleepSessionCount: 3,
      latestSleepStartTime: hour(14),
      latestSleepDeepMinutes: 60,
    });
    expect(resolveHealthConnectLatestSleepSummary([], null).sleepScore).toBeNull();
  });

  test.each([
    {
      why: 'a watch and a phone',
      sessions: [aNight(-1, 7, { stageCount: 9, deepMinutes: 96 }), aNight(-1, 7)],
      hours: 8,
    },
    { why: 'a phone that was put down earlier', sessions: [aNight(-2, 7), aNight(-1, 7, { stageCount: 9 })], hours: 9 },
    { why: 'a night in two pieces', sessions: [aNight(-1, 3), aNight(4, 7)], hours: 7 },
    { why: 'the whole night over its pieces', sessions: [aNight(-1, 3), aNight(4, 7), aNight(-1, 7)], hours: 8 },
  ])('of $why lasts $hours hours: time that both cover counts once', ({ sessions, hours }) => {
    const night = summarizeHealthConnectSleepSessions(sessions);
    expect(night.latestSleepDurationMinutes).toBeCloseTo(hours * 60);
    expect(night.latestSleepDeepMinutes).toBe(sessions[0]?.deepMinutes);
  });

  test('comes with the stages that can be true', async () => {
    const stage = { startTime: hour(0), endTime: hour(1), durationMinutes: 60 };
    const stages = [{ ...stage, stageType: 'n3' }, { ...stage, stageType: 'rem' }, { ...stage, endTime: 1 }, null];
    aStore({ readRecentSleepSessions: async () => [aNight(0, 7, { stages } as never), null as never] });
    const [night, ...more] = await readHealthConnectRecentSleepSessions(7);
    expect(night?.stages.map(({ stageType }) => stageType)).toEqual(['other', 'rem']);
    expect(more).toEqual([]);
  });
});

describe('the bundle', () => {
  const withSteps = (steps: number) =>
    aStore({ hasStepPermission: async () => true, readTodaySteps: async () => steps });
  const steps = async (force = true) => (await readHealthConnectBundle(force)).summary.todaySteps;

  test('takes the best heart rate known, and reads nothing that is not granted', async () => {
    const readTodaySteps = vi.fn(async () => 500);
    aStore({
      hasHeartRatePermission: async () => true,
      readLatestHeartRate: async () => 60,
      readRecentHeartRateSamples: async () => [{ time: 5, bpm: 72 }],
      readDiagnosticSummary: async () =>
        ({ latestHeartRate: 66, latestSleepDurationMinutes: 480, latestSleepAwakeMinutes: 60 }) as never,
      readTodaySteps,
    });
    const { summary, latestHeartRate } = await readHealthConnectBundle(true);
    expect(latestHeartRate).toBe(72);
    expect(summary).toMatchObject({ stepAccess: false, heartAccess: true, sleepHours: 8, sleepScore: 78 });
    expect(readTodaySteps).not.toHaveBeenCalled();
  });

  test('stays when the health store answers nothing for a moment, but not into the next day', async () => {
    withSteps(9000);
    expect(await steps()).toBe(9000);
    withSteps(0);
    clearHealthConnectCache();
    expect(await steps()).toBe(9000);
    vi.setSystemTime(hour(24));
    expect(await steps(false)).toBe(0);
  });

  test('is empty once the health store is gone', async () => {
    withSteps(9000);
    await steps();
    phone.VelmoraHealthConnect = undefined;
    clearHealthConnectCache();
    expect(await steps(false)).toBe(9000); // for a minute
    expect(await steps()).toBe(0);
  });
});
