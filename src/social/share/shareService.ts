/*
 * Collects the figures behind the share cards in two passes. `readShareFigures` runs its sources
 * side by side and shapes them into one object, leaving a card's entry undefined where its source
 * has nothing. `refreshShareFigures` then runs the refreshing calls and hands back only the quiz
 * entry, built by the same `readQuiz` from the fresher totals.
 */
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { isLosingAnAimNow } from '../../core/records/body/bodyFigures.ts';
import { getBodyMetrics, getCachedBodyMetrics } from '../../core/records/body/bodyMetrics.ts';
import { getDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { type QuizSummary, quizOturumlariniGetir } from '../../core/records/games/quizSessions.ts';
import { getCalorieBank } from '../../core/records/nutrition/calorieBank.ts';
import { STANDARD_TARGET } from '../../core/records/nutrition/calorieBankRules.ts';
import { getCalorieGoal, getLocalCalorieGoal } from '../../core/records/nutrition/calorieGoal.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { readWaterDay } from '../../habits/water/waterService.ts';
import { sum } from '../../shared/numbers.ts';
import { memberName } from '../friends/friendService.ts';
import { readGameTotals } from '../gameFigures.ts';
import { optional, readTodayFigures, refreshTodayFigures } from '../todayFigures.ts';
import type { ShareFigures } from './shareCards.ts';

/**
 * Used when the daily summary is absent or holds no step target.
 */
const DEFAULT_STEP_TARGET = 10_000;

/** Undefined before the first finished quiz. */
async function readQuiz(userId: string, summary?: QuizSummary | null): Promise<ShareFigures['quiz']> {
  // Takes the first finished session in the order received, so `last` depends on how the sessions
  // come sorted.
  const last = (await quizOturumlariniGetir(userId)).find(({ tamamlandiMi }) => tamamlandiMi);
  if (!last && !summary?.toplamQuizSayisi) return undefined;
  // `||` lets a 0 fall through to the next source: a summary rate of 0 with a last session of 80
  // gives 80. `count` has no such fallback and stays 0 without a summary.
  return {
    success: summary?.basariOrani || last?.sonuc?.basariOrani || 0,
    count: summary?.toplamQuizSayisi ?? 0,
    points: summary?.saglikliGidaBilinciPuani || summary?.toplamQuizPuani || last?.kazanilanPuan || 0,
    last: last && { correct: last.dogruSayisi, total: last.toplamSoru },
  };
}

export async function readShareFigures(user: UserInfo): Promise<ShareFigures> {
  const { id } = user;
  // `isLosingAnAimNow` is not wrapped in `optional`, so its rejection rejects the whole read.
  const [today, water, summary, games, goal, bank, body, isLosingAnAim] = await Promise.all([
    readTodayFigures(id),
    optional(readWaterDay(id)),
    optional(getDailyWellnessSummaryCache(id)),
    optional(readGameTotals(id, (day) => day === getBusinessDayKey())),
    optional(getLocalCalorieGoal(id)),
    optional(getCalorieBank()),
    optional(getCachedBodyMetrics(id)),
    isLosingAnAimNow(),
  ]);
  // The default keeps `Math.max` below from getting undefined, which would turn the calories into
  // NaN.
  const { steps, meals, calorieReading = 0 } = today;
  // Zero steps give no steps entry. Calories need a meal summary, then take the larger number: a
  // reading of 1800 against meals of 1500 gives 1800. The quiz is awaited last because it needs
  // `today.quiz`.
  return {
    userName: memberName(user),
    isLosingAnAim,
    water: water && { value: water.waterCount, target: water.targetGlasses },
    steps: steps ? { value: steps, target: summary?.stepTarget ?? DEFAULT_STEP_TARGET } : undefined,
    sleep: today.sleep,
    jumps: games?.jumps,
    basket: games && { points: Math.max(0, sum(games.basketScores)), rounds: games.basketScores.length },
    calories: meals && {
      value: Math.max(calorieReading, meals.totalCalories),
      target: goal?.value ?? bank?.dailyTarget ?? STANDARD_TARGET,
      saved: Math.max(0, bank?.todaySavedCalories ?? 0),
    },
    points: today.score.today,
    quiz: await optional(readQuiz(id, today.quiz)),
    body,
  };
}

/** Returns the figures that only the server knows. */
export async function refreshShareFigures({ id }: UserInfo): Promise<Partial<ShareFigures>> {
  // Only the first result is kept; the other calls run for their effect.
  const [summary] = await Promise.all([
    refreshTodayFigures(id),
    optional(getCalorieGoal(id)),
    optional(getBodyMetrics(id)),
  ]);
  // Without a summary the object has no `quiz` key at all.
  return summary ? { quiz: await readQuiz(id, summary) } : {};
}
