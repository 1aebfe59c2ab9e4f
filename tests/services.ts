// What the app's screens call, for the page of a test to call as they do. See `servicePage.ts`.
import { takeUpConfig } from '../src/core/config/config.ts';
import { startPhone } from '../src/phone/index.ts';

export { watchDayChange } from '../src/core/day/dayChange.ts';
export { getUserInfo, setUserInfo, writeSessionKeys } from '../src/core/session/session.ts';
export { getBodyMetrics, getCachedBodyMetrics, saveBodyMetricsSnapshot } from '../src/core/store/bodyMetrics.ts';
export { getCalorieBank, updateCalorieBank } from '../src/core/store/calorieBank.ts';
export { getCalorieGoal, saveCalorieGoal } from '../src/core/store/calorieGoal.ts';
export {
  getConsumptionEntries,
  getLocalTodayConsumptionSummary,
  refreshTodayConsumption,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../src/core/store/consumptionLog.ts';
export { getCustomBeverages, saveCustomBeverage } from '../src/core/store/customBeverages.ts';
export { completeDailyTask } from '../src/core/store/dailyTasks.ts';
export { getEmergencySettings, saveEmergencySettings } from '../src/core/store/emergencySettings.ts';
export {
  getFriendChallengesForUser,
  saveFriendChallenge,
  updateFriendChallenge,
  updateFriendChallengeParticipation,
} from '../src/core/store/friendChallenges.ts';
export { getLocalDailyMetricTrend, saveHealthMetricSnapshot } from '../src/core/store/healthMetrics.ts';
export { writeJSON } from '../src/core/store/json.ts';
export { enqueueSyncOperation, getSyncQueue, syncPendingIfConfigured } from '../src/core/store/syncQueue.ts';
export { getWalkHistoryEntries, saveWalkHistoryEntry } from '../src/core/store/walkHistory.ts';
export { changeWaterGlasses } from '../src/core/store/waterDay.ts';
export { refreshChallenges, refreshDayFigures, refreshLatestWalk } from '../src/home/homeRefresh.ts';
export { readDayFigures } from '../src/home/homeService.ts';

/** Ends when the services can be called. */
export const ready = startPhone().then(takeUpConfig);
