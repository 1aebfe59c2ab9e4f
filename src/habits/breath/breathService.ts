import {
  getBreathMonthlyStats,
  getBreathReminderSettings,
  saveBreathSession,
  updateBreathReminderSettings,
} from '../../core/records/habits/breathSessions.ts';
import { askToShowNotices } from '../../device/noticePermission.ts';
import { refreshDailyWellnessReminders } from '../../device/reminders/refreshDailyWellnessReminders.ts';
import { type BreathPreset, routineSeconds } from './breathRules.ts';

export async function readBreathData(userId: string) {
  const [stats, reminder] = await Promise.all([getBreathMonthlyStats(userId), getBreathReminderSettings(userId)]);
  return { stats, reminder };
}

export async function saveRoutine(userId: string, preset: BreathPreset): Promise<void> {
  const totalSeconds = routineSeconds(preset);
  await saveBreathSession({ userId, presetKey: preset.key, cycleCount: preset.cycles, totalSeconds });
  void refreshDailyWellnessReminders(userId);
}

export async function saveReminderChoice(userId: string, enabled: boolean): Promise<void> {
  await updateBreathReminderSettings(userId, { promptAnswered: true, enabled });
  const permission = enabled ? askToShowNotices() : Promise.resolve();
  void permission.then(() => refreshDailyWellnessReminders(userId));
}
