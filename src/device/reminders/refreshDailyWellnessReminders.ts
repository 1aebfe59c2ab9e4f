import { sameUserSince } from '../../core/session/signOuts.ts';
import { pushKontrolEt } from './pushKontrolEt.ts';
import { refreshWaterReminderSchedule } from './waterReminders.ts';

/** Called whenever the figures of the day may have changed. Never fails. */
export async function refreshDailyWellnessReminders(userId?: string): Promise<void> {
  const isSameUser = sameUserSince();
  await refreshWaterReminderSchedule().catch((error) => console.warn('[Water] reminders not planned:', error));
  if (isSameUser()) await pushKontrolEt(userId);
}
