/*
 * These tests drive the day's figures from end to end: records are saved through the real modules,
 * the backend is replaced by canned replies, and the results are read through the service
 * functions or the stored summary. The first ones cover which source wins and what is returned
 * without a user. The later ones cover the refresh, which runs after the answer has been given, so
 * they await `refreshDailyStats` or poll until its merge shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { DEMO_EMAIL, getUserInfo, writeSessionKeys } from '../../session/session.ts';
import { writeJSON } from '../../store/json.ts';
import { flushPendingSyncOperations } from '../../sync/syncQueue.ts';
import { buildCalorieBank, saveCalorieBank } from '../nutrition/calorieBank.ts';
import { aReading, startBackend, startOffline } from '../testing.ts';
import {
  getDailyStats,
  getDisplayedTodayCalories,
  getGunlukVeriler,
  getUserData,
  refreshDailyStats,
} from './dailyStats.ts';
import { getDailyWellnessSummaryCache, mergeDailyWellnessSummaryCache } from './dailySummary.ts';
import { saveHealthMetricSnapshot } from './healthMetrics.ts';

// Hoisted code runs before the imports, so `location` already exists while the imported modules
// are evaluated.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const signIn = () =>
  writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', '7'],
    ['userEmail', 'ayse@mail.org'],
    ['userName', 'Ayşe'],
  ]);

beforeEach(() => {
  // Only `Date` is faked. Real timers keep running, which `vi.waitFor` needs for its polling. The
  // month counts from 0, so this is noon on 28 March.
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12), toFake: ['Date'] });
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
});

test('each figure comes from the source that is furthest on', async () => {
  await signIn();
  await saveHealthMetricSnapshot(aReading({ value: 5200 }));
  // The merge replaces the summary's steps with 4000, yet the saved reading of 5200 still wins
  // below. For calories the bank's 1500 beats the summary's 900.
  await mergeDailyWellnessSummaryCache('7', { steps: 4000, water: 3, sleep: 7.5, calories: 900, stepTarget: 6000 });
  await saveCalorieBank(buildCalorieBank(1800, 1500));
  expect(await getDailyStats()).toEqual({ adim: 5200, su: 3, kalori: 1500, uyku: 7.5 });
  // The text "undefined" counts as a missing id, so the signed-in user's figure is returned.
  expect(await getDisplayedTodayCalories('undefined')).toBe(1500);
  // No calorie or water target was merged: 1800 comes from the saved bank, 15 is the summary's
  // default.
  expect(await getGunlukVeriler('7')).toEqual({
    adim: 5200,
    hedefAdim: 6000,
    su: 3,
    hedefSu: 15,
    kalori: 1500,
    hedefKalori: 1800,
  });
});

test('without a user the answer is a reason, unless there is something to show; the demo user always gets figures', async () => {
  // With an empty id the user resolves to "0", which is no account, but this is not demo mode
  // either. That leaves the one path on which all-zero figures turn into an error.
  await writeJSON('user-info', { id: '', name: '', email: 'x@mail.org' });
  const reason = { durum: false, mesaj: 'Günlük istatistik için geçerli kullanıcı bulunamadı.' };
  expect(await getDailyStats('null')).toEqual(reason);
  expect(await getUserData()).toMatchObject({ durum: false });
  // A single figure above zero is enough for the figures to be returned instead of the reason.
  await mergeDailyWellnessSummaryCache('0', { water: 3 });
  expect(await getDailyStats()).toEqual({ adim: 0, su: 3, kalori: 0, uyku: 0 });

  phone.store = memoryStore();
  await getUserInfo();
  expect(await getDailyStats('undefined')).toEqual({ adim: 0, su: 0, kalori: 0, uyku: 0 });
  // Demo mode is checked before the id, so even a given "7" yields the demo user.
  expect(await getUserData('7')).toMatchObject({ id: '0', email: DEMO_EMAIL, kilo: 78, boy: 176 });
});

test('the signed-in user is told with the body figures that are known', async () => {
  await signIn();
  expect(await getUserData()).toEqual({ id: '7', name: 'Ayşe', email: 'ayse@mail.org', kilo: 0, boy: 0 });
  // Weight and height are stored as text here and must come back as numbers; without a record both
  // are 0, as above.
  await writeJSON(keyInTest('VE_BODY_METRICS:7'), { currentWeight: '64.5', heightCm: '170', history: [] });
  expect(await getUserData('7')).toMatchObject({ kilo: 64.5, boy: 170 });
});

test.each([
  { reply: { adim: 0, su: 2, kalori: 0, uyku: 0 }, steps: 0, water: 2, target: 1700, why: 'lower figures count too' },
  { reply: { su: 2, hedef_kalori: 1900 }, steps: 4000, water: 2, target: 1900, why: 'what it lacks stays' },
  { reply: {}, steps: 4000, water: 5, target: 1700, why: 'nothing is no news' },
  { reply: null, steps: 4000, water: 5, target: 1700, why: 'nothing is no news' },
])('the backend’s figures follow for the next answer: $why', async ({ reply, steps, water, target }) => {
  await signIn();
  await mergeDailyWellnessSummaryCache('7', { steps: 4000, water: 5, calorieTarget: 1700 });
  startBackend({ '/get_daily_stats.php?user_id=7': reply });
  // The answer is built from the phone's figures before the request starts, so it shows 4000 and 5
  // whatever the reply holds.
  expect(await getDailyStats()).toMatchObject({ adim: 4000, su: 5 });
  // `getDailyStats` does not wait for its own refresh. Awaiting this one makes sure that a reply
  // has been merged before the summary is checked.
  await refreshDailyStats('7');
  expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps, water, calorieTarget: target });
});

test('just after midnight the backend, whose clock is behind, does not bring back yesterday’s figures', async () => {
  await signIn();
  vi.setSystemTime(new Date(2026, 2, 29, 0, 0, 1));
  // The reply for the new day is empty, while the other one holds yesterday's 9000 steps. The
  // figures stay at zero only because the request names the summary's day.
  startBackend({ 'day_key=2026-03-29': {}, get_daily_stats: { adim: 9000, su: 8, kalori: 1900, uyku: 7 } });
  await refreshDailyStats('7');
  expect(await getDailyStats('7')).toEqual({ adim: 0, su: 0, kalori: 0, uyku: 0 });
});

test('a reply changes neither a figure that waits to be sent nor one saved since', async () => {
  await signIn();
  await saveHealthMetricSnapshot(aReading({ value: 5200 }));
  let answer = (_: Response) => {};
  vi.stubGlobal('fetch', async (address: string) => {
    // The failing upload keeps the reading in the sync queue, which marks `steps` as unsent.
    if (address.includes('upsert')) return new Response('', { status: 500 });
    // The reply is held back until the test calls `answer`, so that a save can fall between
    // request and merge.
    return new Promise<Response>((resolve) => {
      answer = resolve;
    });
  });
  phone.network = { ...phone.network, isConnected: async () => true };
  const asked = vi.spyOn(globalThis, 'fetch');
  await getDailyStats();
  // The request must be out before the water changes: the refresh reads its "before" summary
  // first, and a change made earlier would not count as one made since.
  await vi.waitFor(() => expect(asked.mock.calls.some(([path]) => String(path).includes('get_daily'))).toBe(true));
  await mergeDailyWellnessSummaryCache('7', { water: 6 });
  answer(Response.json({ adim: 100, su: 5, kalori: 300, uyku: 0 }));
  // All fields of a reply are merged in one write, so once the 300 kcal show, the steps and water
  // have been decided too: 100 steps lost to the unsent 5200, 5 glasses to the newer 6.
  await vi.waitFor(async () => expect((await getDailyWellnessSummaryCache('7')).calories).toBe(300));
  expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps: 5200, water: 6 });
  await flushPendingSyncOperations('https://velmora.test');
});
