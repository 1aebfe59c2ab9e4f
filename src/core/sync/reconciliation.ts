import { isAccountId } from '../../shared/demoUser.ts';
import { getWalkHistoryForUser } from '../records/activity/walkHistory.ts';
import { BODY_METRICS } from '../records/body/bodyMetrics.ts';
import { HEALTH_METRICS } from '../records/daily/healthMetrics.ts';
import { FOOD_BASKET_SESSIONS, JUMP_SESSIONS } from '../records/games/gameSessions.ts';
import { CUSTOM_BEVERAGES } from '../records/habits/customBeverages.ts';
import { CALORIE_GOAL_SURVEYS, CALORIE_GOALS } from '../records/nutrition/calorieGoal.ts';
import { CONSUMPTION_LOG } from '../records/nutrition/consumptionLog.ts';
import { EMERGENCY_SETTINGS, getEmergencySettings } from '../records/safety/emergencySettings.ts';
import { reconcileFriendChallenges } from '../records/social/friendChallenges.ts';
import { EXIT_RATINGS, STORIES } from '../records/social/stories.ts';
import { canUseRemoteData } from './remote.ts';
import { type OwnedRow, type RowList, reconcileUserScopedArray } from './rowList.ts';
import { syncPendingIfConfigured } from './syncQueue.ts';
import { reconcileUserRecord, type UserRecord } from './userRecord.ts';

/** What one list or record has taken over from the demo user, and what of it was queued. */
interface Reconciled {
  migrated: number;
  queued: number;
}

const list =
  <Row extends OwnedRow>(rows: RowList<Row>) =>
  (userId: string): Promise<Reconciled> =>
    reconcileUserScopedArray(rows, userId);

const record =
  <T>(family: UserRecord<T>) =>
  async (userId: string): Promise<Reconciled> => ({ migrated: 0, queued: await reconcileUserRecord(family, userId) });

const STEPS = [
  list(CONSUMPTION_LOG),
  list(CUSTOM_BEVERAGES),
  list(STORIES),
  list(EXIT_RATINGS),
  list(JUMP_SESSIONS),
  list(FOOD_BASKET_SESSIONS),
  list(HEALTH_METRICS),
  reconcileFriendChallenges,
  record(BODY_METRICS),
  record(CALORIE_GOALS),
  record(CALORIE_GOAL_SURVEYS),
  record(EMERGENCY_SETTINGS),
];

/** Sends whatever of the user's records the backend may lack, those recorded before the sign-in among them. */
export async function reconcileLocalUserDataToRemote(userId: string): Promise<Reconciled> {
  const id = userId.trim();
  const total = { migrated: 0, queued: 0 };
  if (!isAccountId(id) || !(await canUseRemoteData())) return total;
  await getWalkHistoryForUser(id).catch(() => {}); // sends the walks that the backend lacks
  for (const reconcile of STEPS) {
    const { migrated, queued } = await reconcile(id);
    total.migrated += migrated;
    total.queued += queued;
  }
  await syncPendingIfConfigured().catch(() => {});
  await getEmergencySettings(id).catch(() => {}); // a fall without a network must reach the contacts of today
  return total;
}
