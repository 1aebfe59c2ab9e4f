import { isSurveyNewer } from '../../core/records/body/bodyFigures.ts';
import { getCachedBodyMetrics } from '../../core/records/body/bodyMetrics.ts';
import { syncCalorieBank, updateCalorieBank } from '../../core/records/nutrition/calorieBank.ts';
import {
  estimateDetailedCalorieGoal,
  getCachedCalorieGoalSurvey,
  getLocalCalorieGoal,
  saveCalorieGoal,
  saveCalorieGoalSurvey,
} from '../../core/records/nutrition/calorieGoal.ts';
import { getLocalTodayConsumptionSummary } from '../../core/records/nutrition/consumptionLog.ts';
import { formFromSurvey, type SurveyPayload, targetOf } from './surveyRules.ts';

/** The form as the phone's records fill it, the target of the stored answers, and the one that holds today. */
export async function readSurvey(userId: string) {
  const [survey, body, { value: todaysTarget }] = await Promise.all([
    getCachedCalorieGoalSurvey(userId),
    getCachedBodyMetrics(userId),
    getLocalCalorieGoal(userId),
  ]);
  return {
    form: formFromSurvey(survey, isSurveyNewer(survey, body) ? null : body),
    savedTarget: survey && targetOf(survey),
    todaysTarget,
  };
}

/** Stores the answers and makes their target today's goal and the bank's. Returns it in kcal. */
export async function saveSurveyAsGoal(userId: string, answers: SurveyPayload): Promise<number> {
  const survey = await saveCalorieGoalSurvey(userId, answers);
  const { value, ...origin } = estimateDetailedCalorieGoal(survey);
  await saveCalorieGoal(userId, value, { ...origin, surveyUpdatedAt: survey.updatedAt });
  const { totalCalories } = await getLocalTodayConsumptionSummary(userId);
  await updateCalorieBank((bank) => syncCalorieBank(bank, value, totalCalories).bank);
  return value;
}
