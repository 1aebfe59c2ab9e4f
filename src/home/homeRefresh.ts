import { countWalksOfAllPhones } from '../activity/walk/dayCredit.ts';
import { refreshBodyFigures } from '../core/records/body/bodyFigures.ts';
import { refreshDailyStats } from '../core/records/daily/dailyStats.ts';
import { refreshPastDays } from '../core/records/daily/pastDays.ts';
import { getWaterGlasses } from '../core/records/habits/waterDay.ts';
import { refreshTodayConsumption } from '../core/records/nutrition/consumptionLog.ts';
import { reconcileLocalUserDataToRemote } from '../core/records/reconciliation.ts';
import { getUserInfo } from '../core/session/session.ts';
import { baslatSaglikVeriSenkronizasyonu, getDailySteps, getSleepData } from '../device/health/dailySteps.ts';
import { logErrors } from '../shared/async.ts';
import { type DayFigures, orZero, readDayFigures, readLatestWalk } from './homeService.ts';

export { refreshProfile } from '../core/records/account/profile.ts';

/** The day's figures after asking the phone's sensors and the user's other phones. */
export async function refreshDayFigures(userId: string): Promise<DayFigures> {
  await baslatSaglikVeriSenkronizasyonu();
  const [deviceSteps, water] = await Promise.all([
    orZero(getDailySteps()),
    getWaterGlasses(userId),
    orZero(getSleepData()), // stores last night's sleep when the phone has a longer one
    // Meals first: one that was removed on another phone lowers the day's calories.
    logErrors('[Home] meals not refreshed:', refreshTodayConsumption(userId)).then(() => refreshDailyStats(userId)),
    logErrors('[Home] body not refreshed:', refreshBodyFigures(userId)),
    logErrors('[Home] past days not refreshed:', refreshPastDays(userId)),
  ]);
  const known = await readDayFigures(userId);
  return { ...known, water, steps: Math.max(known.steps, deviceSteps) };
}

/** Sends what the backend lacks, then merges the walks of the user's other phones. */
export async function refreshLatestWalk(userId: string) {
  // A page that the phone had put to sleep may get here when its user has long signed out, in another window.
  const isStillHere = (await getUserInfo()).id === userId;
  if (isStillHere) {
    await reconcileLocalUserDataToRemote(userId).catch(() => {});
    await logErrors('[Home] walks not counted:', countWalksOfAllPhones(userId));
  }
  return readLatestWalk(userId);
}
