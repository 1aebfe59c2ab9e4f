import { earnVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import { getLocalRaceDay, refreshLeaderboard, rewardedDayKey } from '../../core/records/habits/waterRace.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { rankPlayers, rewardAt } from './raceRules.ts';

/**
 * Settles the day's reward and returns the points of the user's place. Null when the server gave no leaderboard:
 * alone on the phone, everybody would be first.
 */
export async function rewardTopFive(userId: string, dayKey: string): Promise<number | null> {
  const friends = isAccountId(userId) ? await refreshLeaderboard(userId, dayKey) : [];
  if (!friends) return null;
  const own = await getLocalRaceDay(userId, dayKey);
  const points = rewardAt(rankPlayers([own, ...friends]).indexOf(own), own);
  // Marker and points are one write, so that a second tab cannot earn them again.
  await earnVelmoraScore<[string]>(userId, [{ key: rewardedDayKey(userId), initial: '' }], (settledDay) => {
    const totalDelta = settledDay === dayKey ? 0 : points;
    return { records: [dayKey], award: { totalDelta, breakdown: { water: totalDelta }, source: 'water_race' } };
  });
  return points;
}
