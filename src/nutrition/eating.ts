import { getWalkHistoryForUser } from '../core/records/activity/walkHistory.ts';
import { saveHealthMetricSnapshot } from '../core/records/daily/healthMetrics.ts';
import { syncCalorieBank, updateCalorieBank } from '../core/records/nutrition/calorieBank.ts';
import { getCalorieGoal, getLocalCalorieGoal } from '../core/records/nutrition/calorieGoal.ts';
import {
  type ConsumptionEntry,
  getLocalTodayConsumptionSummary,
  refreshTodayConsumption,
  saveConsumptionEntry,
} from '../core/records/nutrition/consumptionLog.ts';
import { logErrors } from '../shared/async.ts';
import { wholeKcal } from './amounts.ts';

/** The day after a meal, in kcal. */
export interface DayOutcome {
  nextTotal: number;
  dailyTarget: number;
  exceedsTarget: boolean;
  reachesTarget: boolean;
}

async function shareDayTotal({ userId, calories }: ConsumptionEntry, source: string): Promise<DayOutcome> {
  const [{ totalCalories: nextTotal }, { value: dailyTarget }] = await Promise.all([
    getLocalTodayConsumptionSummary(userId),
    getLocalCalorieGoal(userId),
  ]);
  await Promise.all([
    logErrors(
      '[Nutrition] calorie bank not saved:',
      updateCalorieBank((bank) => syncCalorieBank(bank, dailyTarget, nextTotal).bank),
    ),
    logErrors(
      '[Nutrition] calories metric not saved:',
      saveHealthMetricSnapshot({ userId, metric: 'calories', value: nextTotal, unit: 'kcal', source }),
    ),
  ]);
  return {
    nextTotal,
    dailyTarget,
    exceedsTarget: nextTotal > dailyTarget,
    reachesTarget: nextTotal - calories < dailyTarget && nextTotal >= dailyTarget,
  };
}

const refreshReminders = async (userId: string) =>
  (await import('../device/reminders/refreshDailyWellnessReminders.ts')).refreshDailyWellnessReminders(userId);

/**
 * Logs a food as eaten. Only the consumption entry decides success: the day's total and the bank follow from the log,
 * and reporting their failure would make the user add the meal twice.
 */
export async function recordConsumedCalories(
  userId: string,
  food: Pick<ConsumptionEntry, 'title' | 'titleKey' | 'calories'> & { via: 'food_ai' | 'hungry_list' },
): Promise<{ entry: ConsumptionEntry; day?: DayOutcome }> {
  const calories = wholeKcal(food.calories);
  const typed = food.title.trim();
  const title = typed || 'Yemek';
  const log = await saveConsumptionEntry({
    userId,
    kind: 'food',
    title,
    titleKey: typed ? food.titleKey : 'app.stored.meal',
    amountLabel: `${calories} kcal`,
    calories,
    waterGlasses: 0,
  });
  const entry = log[0] as ConsumptionEntry;
  const day = await logErrors('[Nutrition] day total not read:', shareDayTotal(entry, `${food.via}:${title}`));
  void logErrors('[Nutrition] reminders not refreshed:', refreshReminders(userId));
  return { entry, day };
}

/** Merges today's meals, goal and walks of the user's other phones. */
export async function refreshFoodDay(userId: string): Promise<void> {
  await Promise.all([refreshTodayConsumption(userId), getCalorieGoal(userId), getWalkHistoryForUser(userId)]);
}
