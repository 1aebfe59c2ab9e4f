import { getDailyTaskCompletions } from '../../core/records/games/dailyTasks.ts';
import {
  getFriendChallengesForUser,
  getLocalFriendChallengeLeaderboard,
} from '../../core/records/social/friendChallenges.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { isOwn } from '../../core/sync/rowList.ts';
import { readGameTotals } from '../gameFigures.ts';
import { optional, readTodayFigures, refreshTodayFigures } from '../todayFigures.ts';
import type { RewardFigures } from './rewardRules.ts';

export async function readRewardFigures({ id }: UserInfo): Promise<RewardFigures> {
  const [{ score, glasses = 0, steps, sleep, meals, quiz }, games, completions, ranking] = await Promise.all([
    readTodayFigures(id),
    optional(readGameTotals(id)),
    optional(getDailyTaskCompletions()),
    optional(getLocalFriendChallengeLeaderboard(id)),
  ]);
  return {
    lifetimePoints: score.lifetime,
    glasses: Math.max(glasses, meals?.totalWaterGlasses ?? 0),
    steps,
    sleepHours: sleep?.hours,
    calories: meals?.totalCalories,
    quizCount: quiz?.toplamQuizSayisi,
    quizPoints: quiz?.toplamQuizPuani,
    jumps: games?.jumps,
    basketPoints: games?.basketPoints,
    tasks: completions?.filter(isOwn(id)).length,
    challenges: ranking?.find(isOwn(id)),
  };
}

/** Returns the figures that only the server knows. */
export async function refreshRewardFigures({ id }: UserInfo): Promise<RewardFigures> {
  const [quiz] = await Promise.all([refreshTodayFigures(id), getFriendChallengesForUser(id)]);
  return quiz ? { quizCount: quiz.toplamQuizSayisi, quizPoints: quiz.toplamQuizPuani } : {};
}
