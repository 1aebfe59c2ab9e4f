import { mergeDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { changeWaterGlasses, getLocalWaterGlasses, shareWaterGlasses } from '../../core/records/habits/waterDay.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { readOptionalJSON, writeJSON } from '../../core/store/json.ts';
import { askToShowNotices } from '../../device/noticePermission.ts';
import { refreshDailyWellnessReminders } from '../../device/reminders/refreshDailyWellnessReminders.ts';
import {
  getWaterReminderSettings,
  updateWaterReminderSettings,
  type WaterReminderSettings,
} from '../../device/reminders/waterReminders.ts';
import { VoiceNotificationService, VoiceSettingsManager, WaterVoiceModule } from '../../device/voice/index.ts';
import { logErrors, sharedAtOnce, sleep } from '../../shared/async.ts';
import { cupsToLiters, type Milestone, milestonesBetween, readTarget } from './waterRules.ts';

/** In litres. It belongs to the phone and not to the day. */
const TARGET = 'waterTargetLiters';

/** The day as the screen begins with it. */
export interface WaterDay {
  userId: string;
  waterCount: number;
  targetGlasses: number;
  reminder: WaterReminderSettings;
}

/** What the phone knows at once. */
export async function readWaterDay(userId: string): Promise<WaterDay> {
  const [liters, reminder, waterCount] = await Promise.all([
    readOptionalJSON(TARGET),
    getWaterReminderSettings(),
    getLocalWaterGlasses(userId),
  ]);
  return { userId, waterCount, targetGlasses: readTarget(liters), reminder };
}

const refreshReminders = sharedAtOnce(() => refreshDailyWellnessReminders());

/** Merges the glasses counted on the user's other phones. */
export async function refreshWaterDay(userId: string): Promise<void> {
  // This may be another user than the one who set the target.
  await logErrors('[Water] target not shared:', tellTarget(userId, readTarget(await readOptionalJSON(TARGET))));
  await shareWaterGlasses(userId);
}

/** One glass more or less. Returns the count once the phone has it; rejects when it could not be stored. */
export async function saveWaterCount(userId: string, by: 1 | -1, targetGlasses: number): Promise<number> {
  const [before, waterCount] = await changeWaterGlasses(userId, by);
  if (waterCount < before) forgetMilestones().catch(() => {});
  else announce(milestonesBetween(before, waterCount, targetGlasses), waterCount).catch(() => {});
  void refreshReminders();
  return waterCount;
}

/** What has been taken back may be said again. */
const forgetMilestones = () =>
  VoiceSettingsManager.clearSpokenCacheForEvents([
    'onWaterGoalStarted',
    'onWaterHalfCompleted',
    'onWaterThreeQuarterCompleted',
    'onWaterGoalCompleted',
  ]);

/** Engines swallow a text that comes at the very end of the one before it. */
const SILENCE_MS = 150;

async function announce(milestones: Milestone[], waterCount: number): Promise<void> {
  if (milestones.length === 0) return;
  const isSameUser = sameUserSince();
  await VoiceNotificationService.stopAll().catch(() => {});
  await sleep(SILENCE_MS);
  if (!isSameUser()) return;
  for (const milestone of milestones) await WaterVoiceModule[milestone](waterCount);
}

/** The reminders know the target from the summary of the day. */
const tellTarget = (userId: string, waterTarget: number) => mergeDailyWellnessSummaryCache(userId, { waterTarget });

export async function saveTarget(userId: string, targetGlasses: number): Promise<void> {
  await writeJSON(TARGET, cupsToLiters(targetGlasses));
  await tellTarget(userId, targetGlasses);
  void refreshReminders();
}

/** Returns what holds from now on, and asks for the permission that reminders need. */
export async function saveReminder(changes: Partial<WaterReminderSettings>): Promise<WaterReminderSettings> {
  const reminder = await updateWaterReminderSettings(changes);
  if (reminder.intervalHours > 0) void askToShowNotices();
  return reminder;
}
