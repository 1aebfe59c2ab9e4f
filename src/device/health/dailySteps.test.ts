/*
 * Checks how step counts and sleep travel from a counter or the health store to the phone's store,
 * the health readings and the figures read back. Each test gets an empty memory store, user 7
 * signed in and a fake clock at ten in the morning of a day of its own. Delayed writes happen only
 * when a test moves that clock, so most checks on stored values first let some seconds pass.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  getDaySteps,
  getLatestHealthMetricValue,
  getLatestHealthMetricValueBySource,
  saveHealthMetricSnapshot,
} from '../../core/records/daily/healthMetrics.ts';
import { getLocalDailyMetricTrend } from '../../core/records/daily/metricTrend.ts';
import { aReading } from '../../core/records/testing.ts';
import { noteSignOut } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { faultyStore, memoryStore, phoneIsFull } from '../../phone/testing.ts';
import { getDailySteps, getSleepData, getUnifiedDailySteps, saveDailySteps } from './dailySteps.ts';
import { clearHealthConnectCache } from './healthConnect.ts';

/**
 * Local time in June 2026, as months count from 0. A day above 30 rolls over into July, so the day
 * number can keep growing from test to test.
 */
const at = (day: number, hour: number, minute = 0, second = 0) => new Date(2026, 5, day, hour, minute, second);
const signIn = (id: string) => phone.store.set('userId', id);
const stored = async () => Number(await phone.store.get('VE_TODAY_STEPS'));
const recorded = (userId = '7') => getLatestHealthMetricValueBySource(userId, 'steps', 'device_steps');
const leave: ((state: string) => void)[] = [];

let today = 1;
beforeEach(async () => {
  // A step of two leaves the day before unused as well, also after a test that itself moves on by
  // one day at midnight.
  today += 2; // no test finds the counts of another one
  vi.useFakeTimers({ now: at(today, 10) });
  phone.store = memoryStore();
  // The listeners pile up in the list, as remove does nothing and the list is not emptied. A
  // subscription made during an earlier test can therefore still be reached.
  phone.appState = { current: () => 'active', onChange: (listener) => ({ remove() {}, at: leave.push(listener) }) };
  phone.VelmoraHealthConnect = undefined;
  clearHealthConnectCache();
  await signIn('7');
});
afterEach(async () => {
  // Has to come before the real timers return, since a fake timer that is still pending then would
  // not fire any more.
  await vi.advanceTimersByTimeAsync(30_000); // what still waits belongs to this test
  vi.useRealTimers();
});

/** A step counter that saves at every step, two a second, and waits for nothing. */
async function walk(from: number, steps: number) {
  for (let total = from + 1; total <= from + steps; total += 1) {
    void saveDailySteps(total);
    await vi.advanceTimersByTimeAsync(500);
  }
}

// Half a step rounds up, and a negative or unreadable count becomes 0. Saving returns the count
// that was kept, not the one it was given.
test.each([
  [12.5, 13],
  [-4, 0],
  [Number.NaN, 0],
])('%d steps are kept as %d', async (count, kept) => {
  expect(await saveDailySteps(count)).toBe(kept);
  expect(await getDailySteps()).toBe(kept);
});

describe('a counter that saves at every step', () => {
  test('costs few writes, and a page that ends without a word loses a second or two', async () => {
    const write = vi.spyOn(phone.store, 'setMany');
    await walk(0, 600);
    // At two steps a second the walk lasts 300 seconds, and three missing steps are a second and a
    // half of it. This is read before anything else asks for the count.
    expect(600 - (await stored())).toBeLessThanOrEqual(3);
    const readings = write.mock.calls.filter((call) => call[0].some(([key]) => key === 'VE_HEALTH_METRICS'));
    expect(readings.length).toBeLessThan(25); // each one is sent
    // Leaves about one plain write a second, for two steps each, while the readings above come at
    // most once in some twelve seconds on average.
    expect(write.mock.calls.length - readings.length).toBeLessThan(305);
    // Exact, although the stored number may lag: the steps not yet written count too.
    expect(await getDailySteps()).toBe(600);
  });

  test('loses nothing when the app goes out of sight', async () => {
    await walk(0, 7);
    for (const tell of leave) tell('background');
    // Lets pending promises finish without moving the clock, so the writes must come from going
    // out of sight and not from the end of a pause.
    await vi.advanceTimersByTimeAsync(0);
    expect([await stored(), await recorded()]).toEqual([7, 7]);
  });

  test('leaves yesterday its steps when it starts anew at midnight', async () => {
    vi.setSystemTime(at(today, 23, 59, 50));
    // Twenty steps take ten seconds, so this walk ends at midnight exactly, and the next one
    // starts from 1 on the new day.
    await walk(9000, 20);
    today += 1;
    await walk(0, 20);
    expect(await getDailySteps()).toBe(20);
    await vi.advanceTimersByTimeAsync(20_000);
    const [yesterday, now] = await getLocalDailyMetricTrend('7', 'steps', 2);
    expect(now?.value).toBe(20);
    // A missing value for yesterday counts as 0 and fails here; 9018 is the least that passes.
    expect(9020 - (yesterday?.value ?? 0)).toBeLessThanOrEqual(2);
  });
});

test.each(['device_steps', 'walk_tracking'])('a health store that lags behind %s lowers nothing', async (source) => {
  await saveHealthMetricSnapshot(aReading({ value: 5000, source }));
  phone.VelmoraHealthConnect = { readTodaySteps: async () => 4800 };
  await getDailySteps();
  // Gives a delayed write of the lower 4800 time to happen before the check.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await getDaySteps('7')).toBe(5000);
});

describe('steps of somebody else', () => {
  test('are not those of whoever signs in next, nor is the last step before a sign-out', async () => {
    await saveDailySteps(5000);
    // Not awaited, so the sign-out overtakes this step. It is given up: user 7 later finds 5000,
    // not 5001.
    void saveDailySteps(5001);
    noteSignOut();
    await phone.store.remove('userId');
    await vi.advanceTimersByTimeAsync(2000);
    expect(await getUnifiedDailySteps()).toBe(0);
    await signIn('8');
    expect(await getUnifiedDailySteps()).toBe(0);
    await signIn('7');
    expect(await getUnifiedDailySteps()).toBe(5000); // from the user's own readings
  });

  // Steps counted while nobody is signed in go to the user who signs in next, unlike those that
  // already had an owner.
  test('but who tried the app first keeps the steps', async () => {
    await phone.store.remove('userId');
    await saveDailySteps(800);
    await signIn('7');
    expect(await getDailySteps()).toBe(800);
  });
});

describe('the health store', () => {
  test('counts for more than the app’s own count, but only when it has steps', async () => {
    const readTodaySteps = vi.fn(async () => 0);
    phone.VelmoraHealthConnect = { readTodaySteps };
    await saveDailySteps(3400);
    expect(await getDailySteps()).toBe(3400);
    readTodaySteps.mockResolvedValue(3000);
    clearHealthConnectCache();
    // The store's 3000 wins though it is lower than 3400, and it stays the day's count once the
    // health store is gone.
    expect(await getDailySteps()).toBe(3000);
    phone.VelmoraHealthConnect = undefined;
    clearHealthConnectCache();
    expect(await getDailySteps()).toBe(3000);
  });

  test('is asked anew when the day has changed', async () => {
    const readTodaySteps = vi.fn(async () => 9000);
    phone.VelmoraHealthConnect = { readTodaySteps };
    // Only ten seconds lie between the two reads and no cache is cleared, so the new date alone
    // must cause the second question.
    vi.setSystemTime(at(today, 23, 59, 50));
    expect(await getDailySteps()).toBe(9000);
    readTodaySteps.mockResolvedValue(0);
    vi.setSystemTime(at(++today, 0));
    expect(await getDailySteps()).toBe(0);
  });
});

test('a walk that counted more than the phone is found behind a newer reading', async () => {
  await saveHealthMetricSnapshot(aReading({ value: 2500, source: 'walk_tracking' }));
  await saveDailySteps(1200);
  expect(await getLatestHealthMetricValue('7', 'steps')).toBe(1200);
  // The latest reading is the phone's 1200, but the unified count takes the larger one of the day.
  expect(await getUnifiedDailySteps('7')).toBe(2500);
});

test('a full phone says so, and still knows what it stored before', async () => {
  let fault: Error | undefined;
  // The fault is looked up at each operation, so the first save succeeds and writes fail from the
  // moment it is set.
  phone.store = faultyStore((operation) => (operation === 'write' ? fault : undefined));
  await saveDailySteps(4000);
  fault = phoneIsFull();
  await vi.advanceTimersByTimeAsync(2000);
  await expect(saveDailySteps(4001)).rejects.toThrow('full');
  void saveDailySteps(4002);
  // Neither 4001 nor 4002 reached the store, so the count falls back to the last one that did.
  expect(await getDailySteps()).toBe(4000);
});

// The stored 4000 belongs to a day in February, so today starts at 0 and the old count moves to
// the archive. As that holds cut-off JSON, a new archive is begun and the broken text is kept
// under another key.
test('an archive that cannot be read is set aside, and the count goes on', async () => {
  await phone.store.setMany([
    ['VE_TODAY_STEPS', '4000'],
    ['VE_TODAY_STEPS_DATE', '2026-02-01'],
    ['VE_TODAY_STEPS_ARCHIVE', '{"2026-'],
  ]);
  expect(await getDailySteps()).toBe(0);
  expect(await phone.store.get('VE_TODAY_STEPS_ARCHIVE')).toBe('{"2026-02-01":4000}');
  expect(await phone.store.get('damaged:VE_TODAY_STEPS_ARCHIVE')).toBe('{"2026-');
});

describe('last night’s sleep', () => {
  const aNight = (end: Date, hours: number) => ({
    startTime: end.getTime() - hours * 3_600_000,
    endTime: end.getTime(),
    durationMinutes: hours * 60,
    stageCount: 0,
    cycleCount: 0,
    awakeMinutes: 0,
    lightMinutes: 0,
    deepMinutes: 0,
    remMinutes: 0,
    stages: [],
  });
  const sleeps = (...nights: [end: Date, hours: number][]) => {
    const readRecentSleepSessions = async () => nights.map((night) => aNight(...night));
    phone.VelmoraHealthConnect = { hasSleepPermission: async () => true, readRecentSleepSessions };
  };
  const kept = () => getLatestHealthMetricValue('7', 'sleep');

  test('is the sum of what ended today, and replaces a shorter one only', async () => {
    // The nights that end at 3 and at 7 add up to 4 + 3 = 7 hours; the hour that ended at 22
    // yesterday is left out.
    sleeps([at(today, 3), 4], [at(today, 7), 3], [at(today - 1, 22), 1]);
    expect(await getSleepData()).toBe(7);
    sleeps([at(today, 7), 6.4]);
    expect(await getSleepData()).toBe(6.4);
    // The shorter 6.4 is returned as the current answer, but the recorded reading stays at 7.
    expect(await kept()).toBe(7);
  });

  test('is not yesterday’s, recorded as today’s', async () => {
    sleeps([at(today - 1, 7), 8]);
    // With nothing that ended today, yesterday's night is still shown, but no reading is stored
    // for it.
    expect(await getSleepData()).toBe(8);
    expect(await kept()).toBeNull();
  });

  test('is unknown without the permission', async () => {
    sleeps([at(today, 7), 8]);
    // Comes after the nights are set up, because that grants the permission.
    if (phone.VelmoraHealthConnect) phone.VelmoraHealthConnect.hasSleepPermission = async () => false;
    expect(await getSleepData()).toBe(0);
  });
});
