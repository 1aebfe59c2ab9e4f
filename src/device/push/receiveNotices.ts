import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { DEFAULT_CHANNEL } from '../reminders/pushKontrolEt.ts';
import { readNotice, type VoiceNotificationPayload } from '../voice/noticeContent.ts';
import { ReminderEngine } from '../voice/ReminderEngine.ts';
import { VoiceNotificationService } from '../voice/VoiceNotificationService.ts';
import { VoiceSettingsManager } from '../voice/VoiceSettingsManager.ts';

async function receive(notice: VoiceNotificationPayload): Promise<void> {
  console.debug('PUSH_NOTIFICATION');
  if (readNotice(notice).eventKey === 'onWaterReminderNeeded') {
    // How often it is heard is the user's own choice.
    await VoiceSettingsManager.clearSpokenCacheForEvents(['onWaterReminderNeeded']).catch(() => {});
  }
  const isSummary = await ReminderEngine.openSummary(notice).catch(() => true);
  if (!isSummary) await VoiceNotificationService.handleNotification(notice);
}

/** Handles every notification that the user opens or that falls due while the app runs. Returns the function that stops it. */
export function receiveNotices(): () => void {
  const { notifications } = phone;
  if (!notifications?.setHandler || !notifications.createChannel) {
    console.warn('[Push] this phone hands no notices to the app');
    return () => {};
  }
  notifications.setHandler((notice) => void receive(notice));
  notifications.setComposer?.(ReminderEngine.composeNotice);
  notifications
    .createChannel({
      id: DEFAULT_CHANNEL,
      name: i18n.t('app.notices.generalName'),
      description: i18n.t('app.notices.generalDescription'),
      importance: 4,
      vibration: true,
    })
    .catch((error) => console.warn('[Push] no notification channel', error));
  return () => notifications.setHandler?.(() => {});
}
