/*
 * Merges the stored goal, the consumption summary and the displayed calorie count into one set of
 * numbers for the day.
 */
import { getCaloriesOfToday } from '../../core/records/daily/dailyStats.ts';
import { getLocalCalorieGoal } from '../../core/records/nutrition/calorieGoal.ts';
import { getLocalTodayConsumptionSummary } from '../../core/records/nutrition/consumptionLog.ts';
import { wholeKcal } from '../amounts.ts';

/** Today's calories in whole kcal, as the phone has them. */
export async function readCalorieDay(userId: string) {
  // Only the displayed count falls back to 0; a failed read of the goal or the summary rejects the
  // whole call.
  const [goal, { totalCalories }, displayed] = await Promise.all([
    getLocalCalorieGoal(userId),
    getLocalTodayConsumptionSummary(userId),
    getCaloriesOfToday(userId).catch(() => 0),
  ]);
  // The larger count wins: 1200 logged and 1350 displayed give 1350, which leaves 650 of a 2000
  // target.
  const consumed = wholeKcal(Math.max(totalCalories, displayed));
  const target = Math.max(1, wholeKcal(goal.value));
  return { consumed, target, remaining: Math.max(0, target - consumed) };
}
