import type { TFunction } from 'i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { type BodyMetricsState, lastOfEachDay } from '../../core/records/body/bodyMetrics.ts';
import { roundTo } from '../../shared/numbers.ts';
import { figuresOf, isTowardsGoal, withHelpfulTarget } from '../../vitals/weight/weightRules.ts';
import { isLosingTooFast } from '../../vitals/weight/weightTrend.ts';

const LOWEST_HEALTHY_BMI = 18.5;
const HIGHEST_HEALTHY_BMI = 25;
const CONGRATULATE_WITHIN_MS = 30 * 60_000;

/** The ending of the texts `profileScreen.bmi…` and `profileScreen.share…`. An unknown BMI, 0, counts as fit. */
export function bmiCategory(bmi: number, isLosing = true): 'Gain' | 'Lose' | 'Fit' {
  if (bmi > 0 && bmi < LOWEST_HEALTHY_BMI) return 'Gain';
  return isLosing && bmi > HIGHEST_HEALTHY_BMI ? 'Lose' : 'Fit';
}

/** The loss of a fresh weighing, against that of an earlier day, when losing is the user's goal and does no harm. */
export function findWeightDrop(body: BodyMetricsState, now: number): { recordedAt: string; lostKg: number } | null {
  const [latest, before] = lastOfEachDay(body.history).reverse();
  const goal = withHelpfulTarget(figuresOf(body));
  if (!latest || !goal.target || !(now - Date.parse(latest.recordedAt) < CONGRATULATE_WITHIN_MS)) return null;
  if (isLosingTooFast(body.history, goal, now)) return null;
  const lostKg = roundTo((before?.weight ?? goal.start) - latest.weight, 1);
  return lostKg > 0 && isTowardsGoal(-lostKg, goal) ? { recordedAt: latest.recordedAt, lostKg } : null;
}

/** 0 is unknown. */
export interface SharedFigures {
  bmi: number;
  isLosing?: boolean;
  lostKg?: number;
  steps: number;
  glasses: number;
  sleepHours: number;
  calories: number;
  calorieTarget: number;
  heartRate: number;
}

/** A line for each figure that is known, and the link to the app last. */
export function buildProfileShareText(figures: SharedFigures, link: string, t: TFunction): string {
  const { bmi, isLosing, lostKg = 0, calories, calorieTarget } = figures;
  const line = (name: string, value: number, decimals = 0) =>
    value > 0 && t(`profileScreen.shareStats${name}`, { value: formatNumber(value, decimals) });
  return [
    t('profileScreen.shareJoinUs'),
    t(`profileScreen.share${lostKg > 0 ? 'Lose' : bmiCategory(bmi, isLosing)}`),
    line('Bmi', bmi, 1),
    line('WeightLoss', lostKg, 1),
    line('Steps', figures.steps),
    line('Water', figures.glasses),
    line('Sleep', figures.sleepHours, 1),
    t('profileScreen.shareStatsCalories', { value: formatNumber(calories), target: formatNumber(calorieTarget) }),
    line('Heart', figures.heartRate),
    link,
  ]
    .filter(Boolean)
    .join('\n');
}
