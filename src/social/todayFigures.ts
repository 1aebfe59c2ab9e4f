import { getCaloriesOfToday, refreshDailyStats } from '../core/records/daily/dailyStats.ts';
import { getDaySteps } from '../core/records/daily/healthMetrics.ts';
import { getLocalVelmoraScore, getVelmoraScore } from '../core/records/daily/scoreLedger.ts';
import { refreshGameRounds } from '../core/records/games/gameSessions.ts';
import { getLocalQuizSummary, kullaniciQuizOzetiniGetir } from '../core/records/games/quizSessions.ts';
import { getLocalWaterGlasses, shareWaterGlasses } from '../core/records/habits/waterDay.ts';
import { getLocalTodayConsumptionSummary, refreshTodayConsumption } from '../core/records/nutrition/consumptionLog.ts';
import { getLastNightSleep, refreshSleep } from '../core/records/sleep/sleep.ts';
import { logErrors } from '../shared/async.ts';

/** A source that fails costs only its own badge or card. */
export const optional = <T>(read: Promise<T>) => logErrors('[Social] figure not read:', read);

/** What both the badges and the share cards are made of, from the phone alone. */
export async function readTodayFigures(userId: string) {
  const [score, glasses, steps, sleep, meals, calorieReading, quiz] = await Promise.all([
    getLocalVelmoraScore(userId),
    optional(getLocalWaterGlasses(userId)),
    optional(getDaySteps(userId)),
    optional(getLastNightSleep(userId)),
    optional(getLocalTodayConsumptionSummary(userId)),
    optional(getCaloriesOfToday(userId)),
    optional(getLocalQuizSummary(userId)),
  ]);
  return { score, glasses, steps, sleep, meals, calorieReading, quiz };
}

/** Fetches what the user's other phones recorded. Returns the quiz totals of all phones. */
export async function refreshTodayFigures(userId: string) {
  const [quiz] = await Promise.all([
    optional(kullaniciQuizOzetiniGetir(userId)),
    optional(getVelmoraScore(userId)),
    optional(shareWaterGlasses(userId)),
    optional(refreshTodayConsumption(userId)).then(() => refreshDailyStats(userId)),
    optional(refreshGameRounds(userId)),
    refreshSleep(userId),
  ]);
  return quiz;
}
