import { applyVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import type { HorseGameResult } from './horseRules.ts';

/** Adds a won round's score to the wellness score. Returns the points. */
export async function applyHorseGameScore(userId: string, { won, totalScore }: HorseGameResult): Promise<number> {
  if (!won || totalScore <= 0) return 0;
  const breakdown = { nutrition: totalScore, challenge: Math.round(totalScore * 0.35) };
  await applyVelmoraScore(userId, { totalDelta: totalScore, breakdown, source: 'horse_game' });
  return totalScore;
}
