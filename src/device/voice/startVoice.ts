import { getUserInfo } from '../../core/session/session.ts';
import { ReminderEngine } from './ReminderEngine.ts';
import { VoiceNotificationService } from './VoiceNotificationService.ts';

/** The coach and the summaries of the day from the start of the app on. Returns the function that stops it. */
export function startVoice(): () => void {
  let isEnded = false;
  const start = async () => {
    await VoiceNotificationService.init().catch(() => {});
    const { id } = await getUserInfo();
    if (!isEnded) await ReminderEngine.refreshDailySummarySchedules(id);
  };
  start().catch((error) => console.warn('[Voice] summaries not planned:', error));
  return () => {
    isEnded = true;
  };
}
