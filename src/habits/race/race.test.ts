import { beforeEach, expect, test, vi } from 'vitest';
import { getScoreStorageKey, type ScoreState } from '../../core/records/daily/scoreLedger.ts';
import {
  getLocalRaceDay,
  refreshLeaderboard,
  saveRaceGlass,
  saveRaceRound,
} from '../../core/records/habits/waterRace.ts';
import { startBackend } from '../../core/records/testing.ts';
import { readOptionalJSON } from '../../core/store/json.ts';
import { syncPendingIfConfigured } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/testing.ts';
import { rewardTopFive } from './raceService.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const DAY = '2026-05-04';
const pointsOf = async (userId: string) =>
  (await readOptionalJSON<ScoreState>(getScoreStorageKey(userId)))?.lifetime ?? 0;
const aPlayer = (userId: string, bestMinuteGlasses: number, totalGlasses = bestMinuteGlasses, updatedAt = '') => ({
  userId,
  bestMinuteGlasses,
  totalGlasses,
  updatedAt,
});

async function play(userId: string, glasses: number) {
  await Promise.all(Array.from({ length: glasses }, (_, i) => saveRaceGlass(userId, DAY, i + 1)));
  await saveRaceRound(userId, DAY, glasses);
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(`${DAY}T12:00:00Z`) });
  phone.store = memoryStore();
});

test('rounds add up, and are synced only once the server has them', async () => {
  startBackend({ 'action=save': 500 });
  await play('7', 5);
  await play('7', 3);
  await syncPendingIfConfigured();
  const figures = { totalGlasses: 8, bestMinuteGlasses: 5, lastRoundGlasses: 3, roundCount: 2 };
  expect(await getLocalRaceDay('7', DAY)).toMatchObject({ ...figures, syncStatus: 'pending' });
  const sent = startBackend();
  await syncPendingIfConfigured();
  expect(sent).toMatchObject([{ body: { ...figures, dayKey: DAY } }]);
  expect((await getLocalRaceDay('7', DAY)).syncStatus).toBe('synced');
});

test('the own row takes the higher of each figure, and counts on from there', async () => {
  startBackend({ leaderboard: { entries: [aPlayer('7', 2, 9), aPlayer('8', 1), {}] } });
  await play('7', 4);
  expect(await refreshLeaderboard('7', DAY)).toMatchObject([{ userId: '8' }]);
  await saveRaceGlass('7', DAY, 1);
  expect(await getLocalRaceDay('7', DAY)).toMatchObject({ totalGlasses: 10, bestMinuteGlasses: 4 });
});

test.each([
  { friends: [aPlayer('8', 2, 30)], points: 60, why: 'the best round counts first' },
  { friends: [aPlayer('8', 3, 4)], points: 45, why: 'then the total' },
  { friends: [aPlayer('8', 3, 3, `${DAY}T08:00:00.000Z`)], points: 45, why: 'then who was earlier' },
  { friends: ['1', '2', '3', '4', '5'].map((id) => aPlayer(id, 9)), points: 0, why: 'the sixth gets nothing' },
])('$points points, once: $why', async ({ friends, points }) => {
  startBackend({ leaderboard: { entries: friends } });
  await play('7', 3);
  await Promise.all([rewardTopFive('7', DAY), rewardTopFive('7', DAY)]);
  expect(await pointsOf('7')).toBe(points);
});

test('an account is rewarded only from the server’s leaderboard, and each user for themselves', async () => {
  startBackend({ leaderboard: 500 });
  await play('7', 1);
  await play('0', 1);
  expect([await rewardTopFive('7', DAY), await rewardTopFive('0', DAY)]).toEqual([null, 60]);
  startBackend({ leaderboard: { entries: [] } });
  await rewardTopFive('7', DAY);
  await rewardTopFive('8', DAY); // has not played
  expect([await pointsOf('7'), await pointsOf('0'), await pointsOf('8')]).toEqual([60, 60, 0]);
});
