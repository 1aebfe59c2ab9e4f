/*
 * Fixes the clock, gives points to user 7 and compares the returned or reread ledger with totals
 * worked out by hand. The tests move the date and the time zone to see how days enter and leave
 * `today`, the week and the month. Others swap the backend or the network check to see what is
 * sent and what stays on the phone. The ledger is stored between calls, so the awards within a
 * test build on each other and their order matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import { readRows } from '../../sync/rowList.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import { HEALTH_METRICS } from './healthMetrics.ts';
import { applyVelmoraScore, getScoreStorageKey, getVelmoraScore, type ScoreAward } from './scoreLedger.ts';

// Hoisted above the imports, so the modules they load already find `location` while they are
// evaluated.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * Without `syncToServer` the points stay out of `shared` and no report is made. A `breakdown` in
 * `more` replaces the default one whole, it is not merged with it.
 */
const award = (points: number, more: Partial<ScoreAward> = {}) =>
  applyVelmoraScore('7', { totalDelta: points, breakdown: { tasks: points }, source: 'daily_task', ...more });

beforeEach(() => {
  // Noon on 28 March, as months count from 0. Only `Date` is faked, so code that waits on real
  // timers still goes on.
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12), toFake: ['Date'] });
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
});

test('awards made at once all count, and the day’s total becomes the score reading', async () => {
  // Each award must see the total the one before it stored: 30 + 20 + 5 = 55. "mood" is no
  // category of the ledger and is dropped, and the empty source becomes "score_update". Readings
  // are kept per source, so the 50 has taken the place of the 30.
  await Promise.all([award(30), award(20), award(5, { source: '', breakdown: { quiz: 5, mood: 9 } })]);
  const state = await getVelmoraScore('7');
  expect(state).toMatchObject({ dayKey: '2026-03-28', today: 55, weekly: 55, monthly: 55, lifetime: 55 });
  expect(state.breakdown).toMatchObject({ steps: 0, tasks: 50, quiz: 5 });
  expect(state.breakdown).not.toHaveProperty('mood');
  expect((await readRows(HEALTH_METRICS)).map(({ value, unit, source }) => [value, unit, source])).toEqual([
    [55, 'puan', 'score_update'],
    [50, 'puan', 'daily_task'],
  ]);
});

test('days leave the week and the month by themselves; what was ever earned stays', async () => {
  await award(50);
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(await getVelmoraScore('7')).toMatchObject({ today: 0, weekly: 50, lifetime: 50 });
  expect(await award(30)).toMatchObject({ today: 30, weekly: 80, monthly: 80 });
  // Seven days back from 4 April is 28 March, which no longer counts: the week has 30 + 1 = 31,
  // the month still all 81.
  vi.setSystemTime(new Date(2026, 3, 4, 9));
  expect(await award(1)).toMatchObject({ today: 1, weekly: 31, monthly: 81 });
  // Thirty days back is 29 March, so its 30 points are out as well and only the 1 of 4 April is
  // left in the month.
  vi.setSystemTime(new Date(2026, 3, 28, 9));
  expect(await getVelmoraScore('7')).toMatchObject({ today: 0, weekly: 0, monthly: 1, lifetime: 81 });
});

test('a day that comes back, by a flight or a corrected clock, goes on from its points, and so does the other', async () => {
  vi.stubEnv('TZ', 'Europe/Istanbul');
  // 21:00 on the 25th in Istanbul. The 50 points move to `lastDay` once the 26th begins.
  vi.setSystemTime('2026-03-25T18:00Z');
  await award(50);
  vi.setSystemTime('2026-03-25T21:30Z'); // half past midnight
  expect(await award(10)).toMatchObject({ today: 10 });
  vi.stubEnv('TZ', 'America/New_York');
  // 21:00 on the 25th again, now in New York. The 50 come back from `lastDay`, 5 are added, and
  // the 10 of the 26th wait there in turn.
  vi.setSystemTime('2026-03-26T01:00Z');
  expect(await award(5)).toMatchObject({ dayKey: '2026-03-25', today: 55 });
  vi.setSystemTime('2026-03-26T12:00Z');
  // Reading is enough to swap the two days, since `getVelmoraScore` stores the state it has
  // normalised.
  expect(await getVelmoraScore('7')).toMatchObject({ today: 10, lifetime: 65 });
  vi.setSystemTime('2026-03-27T14:00Z'); // a day ahead
  await award(7);
  vi.setSystemTime('2026-03-26T16:00Z');
  expect(await getVelmoraScore('7')).toMatchObject({ today: 10 });
  vi.setSystemTime('2026-03-27T14:00Z');
  expect(await getVelmoraScore('7')).toMatchObject({ today: 7, lifetime: 72 });
  // `afterEach` restores only the timers, so the time zone is given back here.
  vi.unstubAllEnvs();
});

test('an award of nothing changes nothing, and a category can lose points but not more than it has', async () => {
  await award(10);
  const before = await readOptionalJSON(getScoreStorageKey('7'));
  // A total of 0 or less returns early, before the breakdown is touched and before a reading is
  // queued. The one operation in the queue is the reading of the first award.
  expect(await award(0, { syncToServer: true })).toEqual(before);
  expect(await award(-5)).toEqual(before);
  expect(await getSyncQueue()).toHaveLength(1);
  // The total has to be positive for the categories to change at all. Tasks would go to 10 - 40 =
  // -30 and stop at 0.
  expect((await award(1, { breakdown: { tasks: -40, quiz: 2 } })).breakdown).toMatchObject({ tasks: 0, quiz: 2 });
});

test('a damaged or old record reads as zeros of today', async () => {
  await phone.store.set(getScoreStorageKey('7'), '{"today":');
  expect(await getVelmoraScore('7')).toMatchObject({ today: 0, lifetime: 0, breakdown: { quiz: 0 } });
  // A record without a `dayKey` is taken to be of today, so its 4 points stay, while the negative
  // lifetime becomes 0.
  await writeJSON(getScoreStorageKey('7'), { today: 4, lifetime: -3 });
  expect(await getVelmoraScore('7')).toMatchObject({ dayKey: '2026-03-28', today: 4, lifetime: 0 });
});

test('the backend hears of an award without being waited for, and its own trend counts from the next reading on', async () => {
  const entries = [
    { dayKey: '2026-03-26', value: 200 },
    { dayKey: '2026-03-28', value: 0 },
  ];
  const sent = startBackend({ 'action=trend': { entries } });
  // The connection check never answers; neither the award nor the next reading may hang on it.
  phone.network = { ...phone.network, isConnected: () => new Promise(() => {}) };
  // The report names the first category with points, so quiz with 0 is passed over. "mood" is sent
  // though the ledger itself does not keep it.
  await award(30, { breakdown: { quiz: 0, mood: 30 }, syncToServer: true });
  await vi.waitFor(() => expect(sent.some(({ path }) => path === '/saveScore.php')).toBe(true));
  expect(sent.find(({ path }) => path === '/saveScore.php')?.body).toMatchObject({
    userId: '7',
    category: 'mood',
    points: 30,
    lifetime: 30,
    source: 'daily_task',
  });
  expect(await getVelmoraScore('7')).toMatchObject({ weekly: 30 });

  phone.network = { ...phone.network, isConnected: async () => true };
  // This call starts the fetch and returns without its result. Once that is stored, the week is
  // 200 + 30: the backend's 0 for today gives way to the 30 of the ledger.
  await getVelmoraScore('7');
  await vi.waitFor(async () => expect(await getVelmoraScore('7')).toMatchObject({ weekly: 230, today: 30 }));
});

test('the backend counts what was earned offline, but never points that stay on the phone', async () => {
  // With no `shared` in the record, its lifetime of 100 counts as shared.
  await writeJSON(getScoreStorageKey('7'), { dayKey: '2026-03-27', lifetime: 100 }); // of an earlier version
  await award(30, { syncToServer: true }); // offline
  await award(640, { source: 'velmora_friend' });
  const sent = startBackend();
  await award(5, { syncToServer: true });
  const reportSent = () => sent.find(({ path }) => path === '/saveScore.php');
  // The `lifetime` sent is `shared`: 100 + 30 + 5 = 135. It makes up for the 30 earned offline and
  // leaves out the 640, which only the phone's own lifetime of 775 contains.
  await vi.waitFor(() => expect(reportSent()?.body).toMatchObject({ points: 5, lifetime: 135 }));
  expect(await getVelmoraScore('7')).toMatchObject({ today: 675, lifetime: 775 });
});
