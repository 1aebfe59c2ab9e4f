// What the app's screens call, for the page of a test to call as they do. See `servicePage.ts`.
import { takeUpConfig } from '../src/core/config/config.ts';
import { writeJSON as write } from '../src/core/store/json.ts';
import { startPhone } from '../src/phone/index.ts';
import { keyInTest } from '../src/phone/testing.ts';

export { createSocialEvent } from '../src/core/clients/social.ts';
export { watchDayChange } from '../src/core/day/dayChange.ts';
export { getWalkHistoryEntries, saveWalkHistoryEntry } from '../src/core/records/activity/walkHistory.ts';
export { getBodyMetrics, getCachedBodyMetrics, saveBodyMetricsSnapshot } from '../src/core/records/body/bodyMetrics.ts';
export { saveHealthMetricSnapshot } from '../src/core/records/daily/healthMetrics.ts';
export { getLocalDailyMetricTrend } from '../src/core/records/daily/metricTrend.ts';
export { completeDailyTask } from '../src/core/records/games/dailyTasks.ts';
export {
  getFoodBasketSessions,
  getJumpSessions,
  refreshGameRounds,
  saveFoodBasketSession,
  saveJumpSession,
} from '../src/core/records/games/gameSessions.ts';
export {
  kullaniciQuizOzetiniGetir,
  quizOturumlariniGetir,
  saveQuizSession,
} from '../src/core/records/games/quizSessions.ts';
export { getCustomBeverages, saveCustomBeverage } from '../src/core/records/habits/customBeverages.ts';
export { changeWaterGlasses } from '../src/core/records/habits/waterDay.ts';
export { belgeTaslagiOlustur, yeniIlacTaslagi } from '../src/core/records/meddocs/documents.ts';
export { getCalorieBank, updateCalorieBank } from '../src/core/records/nutrition/calorieBank.ts';
export { getCalorieGoal, saveCalorieGoal } from '../src/core/records/nutrition/calorieGoal.ts';
export {
  getConsumptionEntries,
  getLocalTodayConsumptionSummary,
  refreshTodayConsumption,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../src/core/records/nutrition/consumptionLog.ts';
export { getEmergencySettings, saveEmergencySettings } from '../src/core/records/safety/emergencySettings.ts';
export { getLocalSleepSessions, refreshSleep, saveSleepSession } from '../src/core/records/sleep/sleep.ts';
export {
  getFriendChallengesForUser,
  saveFriendChallenge,
  updateFriendChallenge,
  updateFriendChallengeParticipation,
} from '../src/core/records/social/friendChallenges.ts';
export { getUserInfo, setUserInfo, writeSessionKeys } from '../src/core/session/session.ts';
export { enqueueSyncOperation, getSyncQueue, syncPendingIfConfigured } from '../src/core/sync/syncQueue.ts';
export { refreshDayFigures, refreshLatestWalk } from '../src/home/homeRefresh.ts';
export { readDayFigures } from '../src/home/homeService.ts';

/**
 * Lets a test put a value straight into the store, past the services that would otherwise write
 * it. The store's own function is imported under another name so that this one can carry its name.
 * A test gives the key as a plain string, and keyInTest turns it into what the store takes. Tests
 * reach this by name through callService, so the value is passed from the test's process into the
 * page and has to survive that transfer: plain data does, a function does not.
 */
export const writeJSON = (key: string, value: unknown) => write(keyInTest(key), value);

/** Ends when the services can be called. */
export const ready = startPhone().then(takeUpConfig);
