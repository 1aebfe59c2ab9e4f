import { type BodyFigures, isLosingAnAim } from '../../../shared/bodyMassIndex.ts';
import { addDays } from '../../../shared/days.ts';
import { parseDecimal } from '../../../shared/numbers.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { getCurrentUser } from '../../session/session.ts';
import type { UserInfo } from '../../session/userInfo.ts';
import type { CalorieGoalSurvey } from '../nutrition/calorieGoalRules.ts';
import {
  CALORIE_GOAL_SURVEYS,
  getCachedCalorieGoalSurvey,
  getCalorieGoalSurvey,
} from '../nutrition/calorieGoalSurvey.ts';
import {
  BODY_METRICS,
  type BodyMetricsState,
  getBodyMetrics,
  getCachedBodyMetrics,
  lastOfEachDay,
} from './bodyMetrics.ts';

/** What `isLosingAnAimNow` reads, for a screen's `watch`. */
export const BODY_RECORDS = [BODY_METRICS, CALORIE_GOAL_SURVEYS];

/** The weight that the calorie survey was told holds until the next weighing. */
export const isSurveyNewer = (survey: CalorieGoalSurvey | null, { history }: BodyMetricsState): boolean =>
  survey !== null && survey.updatedAt > (history.at(-1)?.recordedAt ?? '');

/**
 * From the phone alone. What was never measured is taken from the calorie survey, then from the user record, if that is
 * passed; the demo user's holds only a sample. A target weight says more than the survey's wish to gain.
 */
export async function readBodyFigures({
  id,
  ...user
}: Partial<UserInfo> & { id: string }): Promise<BodyFigures & { survey: CalorieGoalSurvey | null }> {
  const { kilo, boy } = user.demo ? {} : user;
  const [body, survey] = await Promise.all([getCachedBodyMetrics(id), getCachedCalorieGoalSurvey(id)]);
  const weighed = isSurveyNewer(survey, body) ? 0 : parseDecimal(body.currentWeight);
  const target = parseDecimal(body.targetWeight) ?? 0;
  const yearAgo = addDays(getBusinessDayKey(), -365);
  return {
    height: parseDecimal(body.heightCm) || (survey?.heightCm ?? Number(boy ?? 0)),
    current: weighed || (survey?.weightKg ?? Number(kilo ?? 0)),
    start: parseDecimal(body.startWeight) ?? 0,
    target,
    lately: lastOfEachDay(body.history).flatMap(({ dayKey, weight }) => (dayKey > yearAgo ? weight : [])),
    wantsToGain: !target && survey?.goalMode === 'gain',
    survey,
  };
}

/** Fetches what the user's other phones know of it. */
export const refreshBodyFigures = (userId: string) =>
  Promise.all([getCalorieGoalSurvey(userId), getBodyMetrics(userId)]);

/** Of the current user. */
export const isLosingAnAimNow = async (): Promise<boolean> =>
  isLosingAnAim(await readBodyFigures(await getCurrentUser()));
