import { refreshBodyMetricsFromRemote } from '../core/records/body/bodyMetrics.ts';
import { HEART_RATES, refreshHeartRates } from '../core/records/body/heartRates.ts';
import { DAY_STEPS_KEYS } from '../core/records/daily/healthMetrics.ts';
import { CALORIE_BANK } from '../core/records/nutrition/calorieBank.ts';
import { CALORIE_GOAL_RECORDS, getCalorieGoal } from '../core/records/nutrition/calorieGoal.ts';
import { refreshSleep, SLEEP_RECORDS } from '../core/records/sleep/sleep.ts';
import { logErrors } from '../shared/async.ts';
import { refreshDayFigures } from './homeRefresh.ts';

// For the screens that sum up the whole day.

/** For a screen's `watch`. */
export const WELLNESS_RECORDS = [
  ...DAY_STEPS_KEYS,
  ...SLEEP_RECORDS,
  HEART_RATES,
  CALORIE_BANK,
  ...CALORIE_GOAL_RECORDS,
];

/** Merges today's figures of the sensors and of the user's other phones into the store. Never rejects. */
export async function refreshWellnessDay(userId: string): Promise<void> {
  const sources = [refreshDayFigures, refreshSleep, refreshHeartRates, refreshBodyMetricsFromRemote, getCalorieGoal];
  await Promise.all(sources.map((refresh) => logErrors<unknown>('[Wellness] not refreshed:', refresh(userId))));
}
