/*
 * Exercises the saving, fetching and daily counting of the jump and food-basket rounds under a
 * faked clock. Each test starts offline, plays rounds through the save functions and then compares
 * the returned answers with what the lists, the score ledger and the sync queue hold. Tests about
 * other phones first play locally, then start a backend with canned replies, so that local and
 * fetched rounds have to be merged.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { readRows } from '../../sync/rowList.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { getVelmoraScore } from '../daily/scoreLedger.ts';
import { startBackend, startOffline } from '../testing.ts';
import {
  FOOD_BASKET_SESSIONS,
  getFoodBasketDailySummaries,
  getFoodBasketSessions,
  getJumpSessions,
  refreshGameRounds,
  saveFoodBasketSession,
  saveJumpSession,
} from './gameSessions.ts';

// Hoisted above the imports, so that the modules find a location already while they load.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * Months count from 0, so this is 28 March. Local noon leaves room for the minutes that are added
 * without reaching another day.
 */
const noon = new Date(2026, 2, 28, 12).getTime();
/**
 * Moves the clock on a minute first: a recount takes rounds with the same createdAt for one.
 */
const play = (score: number, userId = '7') => {
  vi.setSystemTime(Date.now() + 60_000);
  return saveFoodBasketSession(userId, { score, correctCount: 4, wrongCount: 1 });
};
/**
 * Has no day of its own, so its day must come from the time of play.
 */
const aRound = (score: number, time = new Date(noon)) => ({
  id: `theirs-${score}`,
  userId: '7',
  score,
  correctCount: 4,
  wrongCount: 1,
  createdAt: time.toISOString(),
});

// Only Date is faked; real timers go on running for code that waits on them.
beforeEach(() => {
  vi.useFakeTimers({ now: noon, toFake: ['Date'] });
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
});

// 12.4 is rounded to 12. The total of 51 is 30 + 21, without the other user's round.
test('jumps are points, also the demo user’s, whose rounds are not sent', async () => {
  await saveJumpSession('0', 12.4);
  await saveJumpSession('7', 30);
  expect(await saveJumpSession('7', 21)).toEqual({ score: 21, totalJumps: 51 });
  expect(await getJumpSessions()).toHaveLength(3);
  expect((await getVelmoraScore('0')).lifetime).toBe(12);
  const sent = (await getSyncQueue()).filter(({ entity }) => entity === 'jump_session');
  expect(sent.map(({ payload }) => payload.jumps)).toEqual([21, 30]);
});

// In the first row the totals run 40, 30, 55 and the highest so far 40, 40, 55. The points are the
// rises of the latter: 40, 0, 15.
test.each([
  { scores: [40, -10, 25], totals: [40, 30, 55], points: [40, 0, 15], best: 40, why: 'lost points earn none again' },
  { scores: [-5, 8], totals: [-5, 3], points: [0, 3], best: 8, why: 'a day can begin below zero' },
  { scores: [-5], totals: [-5], points: [0], best: 0, why: 'the best round is never below zero' },
])('the points of a food-basket day: $why', async ({ scores, totals, points, best }) => {
  // Another user's round on the same day, which must not enter the totals below.
  await play(99, '8');
  const answers = [];
  // One after the other, since a round's points depend on the summary that the one before it
  // stored.
  for (const score of scores) answers.push(await play(score));
  expect(answers.map(({ dayTotalScore }) => dayTotalScore)).toEqual(totals);
  expect(answers.map(({ velmoraDelta }) => velmoraDelta)).toEqual(points);
  const days = await getFoodBasketDailySummaries('7');
  expect(days).toMatchObject([{ dayKey: '2026-03-28', bestScore: best, sessionCount: scores.length }]);
});

test('a round whose points could not be stored leaves nothing behind', async () => {
  await play(40);
  // Session, summary and points go out in one write, so its failure must lose all of them
  // together.
  const write = vi.spyOn(phone.store, 'setMany').mockRejectedValue(new Error('full'));
  await expect(play(20)).rejects.toThrow('full');
  write.mockRestore();
  expect(await getFoodBasketSessions()).toHaveLength(1);
  // 40 + 20 makes 60. Had the failed round left a trace, the total would be 80.
  expect(await play(20)).toMatchObject({ totalScore: 60, dayTotalScore: 60, velmoraDelta: 20 });
  expect((await getVelmoraScore('7')).lifetime).toBe(60);
});

test('rounds of another phone count for the day, and earn nothing a second time', async () => {
  await play(10);
  const yesterday = new Date(2026, 2, 27, 20);
  // Creating fails, so the local round of 10 is missing from the backend's list and must be
  // counted beside it.
  startBackend({ 'action=list': { sessions: [aRound(40), aRound(5, yesterday)] }, 'action=create': 500 });
  expect(await getFoodBasketDailySummaries('7')).toMatchObject([
    { dayKey: '2026-03-27', totalScore: 5 },
    { dayKey: '2026-03-28', totalScore: 50, sessionCount: 2 },
  ]);
  // The recount raised the points already applied from 10 to 50 without an award, so a total of 57
  // earns only 7.
  expect(await play(7)).toMatchObject({ dayTotalScore: 57, velmoraDelta: 7 });
  expect(await readRows(FOOD_BASKET_SESSIONS)).toHaveLength(4);
});

test('a round of another phone is added once, and one that still waits here stays', async () => {
  await saveJumpSession('7', 30);
  const theirs = { id: 'theirs', userId: '7', jumps: 12, score: 12, createdAt: new Date(noon - 60_000).toISOString() };
  startBackend({ 'jump_session.php?action=list': { entries: [theirs] }, 'action=create': 500 });
  // The second pass brings the same id again and must not add a row.
  for (let again = 0; again < 2; again += 1) await refreshGameRounds('7');
  const jumps = (await getJumpSessions()).map((round) => [round.jumps, round.syncStatus]);
  expect(jumps).toEqual([
    [30, 'pending'],
    [12, 'synced'],
  ]);
});
