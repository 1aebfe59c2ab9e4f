import type { Dated } from '../core/day/businessDay.ts';
import { dayOfRound, getFoodBasketSessions, getJumpSessions } from '../core/records/games/gameSessions.ts';
import { isOwn } from '../core/sync/rowList.ts';
import type { DayKey } from '../shared/days.ts';
import { sum } from '../shared/numbers.ts';

/** The user's totals in the jump and food-basket games, over the rounds of the days that are counted. */
export async function readGameTotals(userId: string, isCounted: (dayKey: DayKey) => boolean = () => true) {
  const [jumpSessions, basketSessions] = await Promise.all([getJumpSessions(), getFoodBasketSessions()]);
  const counts = (session: Dated & { userId: string; createdAt: string }) =>
    isOwn(userId)(session) && isCounted(dayOfRound(session));
  const basketScores = basketSessions.filter(counts).map(({ score }) => score);
  return {
    jumps: sum(jumpSessions.filter(counts).map(({ jumps }) => Math.max(0, jumps))),
    jumpPoints: sum(jumpSessions.filter(counts).map(({ score }) => Math.max(0, score))),
    /** A lost round counts as 0. */
    basketPoints: sum(basketScores.map((score) => Math.max(0, score))),
    basketScores,
  };
}
