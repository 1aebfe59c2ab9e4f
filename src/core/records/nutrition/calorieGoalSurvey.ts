import { resolveLocalStorageUserId } from '../../session/session.ts';
import { inTime } from '../../sync/remote.ts';
import { sendingAs } from '../../sync/rowList.ts';
import {
  declareUserRecord,
  readUserRecord,
  refreshUserRecord,
  saveUserRecord,
  timeAfter,
} from '../../sync/userRecord.ts';
import { type CalorieGoalSurvey, normalizeCalorieGoalSurvey } from './calorieGoalRules.ts';

export const CALORIE_GOAL_SURVEYS = declareUserRecord<CalorieGoalSurvey>({
  prefix: 'VE_CALORIE_GOAL_SURVEY',
  toRecord: normalizeCalorieGoalSurvey,
  sending: sendingAs('calorie_goal_survey', (survey, userId) => ({
    operation: 'update',
    dedupeKey: `calorie_goal_survey:${userId}`,
    endpoint: '/goals/calorie/survey',
    payload: { ...survey, userId },
  })),
});

/** The user's answers as the phone has them, without asking the backend. */
export const getCachedCalorieGoalSurvey = async (userId: string): Promise<CalorieGoalSurvey | null> =>
  readUserRecord(CALORIE_GOAL_SURVEYS, await resolveLocalStorageUserId(null, userId));

/** The user's answers, the backend's taken into account when it answers soon. */
export async function getCalorieGoalSurvey(userId: string): Promise<CalorieGoalSurvey | null> {
  const id = await resolveLocalStorageUserId(null, userId);
  const source = {
    path: `/goals/calorie/survey?${new URLSearchParams({ user_id: id })}`,
    warning: '[CalorieGoalSurvey] not fetched:',
  };
  const refresh = refreshUserRecord<CalorieGoalSurvey, { success?: boolean; data?: unknown }>(
    CALORIE_GOAL_SURVEYS,
    id,
    source,
    (stored, { success, data }, isNewer) => (success && !isNewer && normalizeCalorieGoalSurvey(data, id)) || stored,
  );
  return (await inTime(refresh)) ?? readUserRecord(CALORIE_GOAL_SURVEYS, id);
}

/** Keeps the answers. Fails when age, height or weight is missing. */
export async function saveCalorieGoalSurvey(
  userId: string,
  survey: Omit<CalorieGoalSurvey, 'userId' | 'updatedAt'>,
): Promise<CalorieGoalSurvey> {
  const id = await resolveLocalStorageUserId(null, userId);
  const given = normalizeCalorieGoalSurvey({ ...survey, userId: id });
  if (!given) throw new Error('Geçerli ayrıntılı hedef anketi gerekli.');
  return saveUserRecord(CALORIE_GOAL_SURVEYS, id, (stored) => ({ ...given, updatedAt: timeAfter(stored?.updatedAt) }));
}
