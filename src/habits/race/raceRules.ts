import type { WaterRaceScore } from '../../core/records/habits/waterRace.ts';

export const ROUND_SECONDS = 60;
export const TANK_GLASSES = 20;
/** For the first five places. */
const REWARD_POINTS = [60, 45, 35, 25, 15];

/** The minute 23:59 of the local clock. */
export function isLockTime(time: number): boolean {
  const date = new Date(time);
  return date.getHours() === 23 && date.getMinutes() === 59;
}

export const hasResult = ({ totalGlasses, bestMinuteGlasses }: WaterRaceScore) => totalGlasses + bestMinuteGlasses > 0;

/** By the best round, then by the day's total, then by who got there first. */
export const rankPlayers = <Player extends WaterRaceScore>(players: Player[]) =>
  players.toSorted(
    (a, b) =>
      b.bestMinuteGlasses - a.bestMinuteGlasses ||
      b.totalGlasses - a.totalGlasses ||
      a.updatedAt.localeCompare(b.updatedAt),
  );

/** What a player at this index of the ranking earns. Nothing without a glass of their own. */
export const rewardAt = (index: number, player: WaterRaceScore) => (hasResult(player) && REWARD_POINTS[index]) || 0;
