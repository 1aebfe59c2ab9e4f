import { onDayChange } from '../../core/day/dayChange.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { askToShowNotices, watchNoticePermission } from '../noticePermission.ts';
import { DEFAULT_CHANNEL } from '../reminders/pushKontrolEt.ts';
import { refreshDailyWellnessReminders } from '../reminders/refreshDailyWellnessReminders.ts';
import { refreshWaterReminderSchedule } from '../reminders/waterReminders.ts';
import { VoiceNotificationService } from '../voice/VoiceNotificationService.ts';
import { registerCurrentUserPushToken } from './pushRegistration.ts';

const REGISTER_AGAIN_AFTER_MS = 12_000;

type PushMessage = Parameters<Parameters<NonNullable<typeof phone.push>['onMessage']>[0]>[0];

/** A push that arrives while the app is in front: shown and spoken by the app itself. */
async function receivePush({ notification, data = {} }: PushMessage): Promise<void> {
  const title = (notification?.title || data.title || 'Velmora').trim();
  const message = (notification?.body || data.body || '').trim();
  if (!message) return;
  phone.notifications
    ?.show?.({ channelId: DEFAULT_CHANNEL, title, message, userInfo: data })
    .catch((error) => console.warn('[Push] not shown:', error));
  await VoiceNotificationService.playUnaskedMessage((data.voiceMessage || message).trim());
}

/** Pushes and reminders for the current user. Returns the function that stops it. Nothing waits for an outside service. */
export function startPush(): () => void {
  const running: Subscription[] = [];
  let isEnded = false;
  const register = () => void registerCurrentUserPushToken();
  // Pushes come in the language of the last registration, and planned reminders hold their text.
  const followLanguage = () => {
    register();
    void logErrors('[Water] reminders not planned:', refreshWaterReminderSchedule());
  };

  const start = async () => {
    const isAllowed = await askToShowNotices();
    await VoiceNotificationService.init().catch(() => {});
    if (isEnded) return;

    // Now, at each return to the app, and when the user allows notices after all.
    running.push(watchNoticePermission(register));
    const again = setTimeout(register, REGISTER_AGAIN_AFTER_MS);
    running.push({ remove: () => clearTimeout(again) });
    i18n.on('languageChanged', followLanguage);
    running.push({ remove: () => i18n.off('languageChanged', followLanguage) });
    // A water reminder is planned with or without sound.
    running.push(
      phone.events.on('ve_quiet_hours', () => void logErrors('[Water] not planned:', refreshWaterReminderSchedule())),
    );
    // They are planned for two days at least.
    running.push(onDayChange(() => void logErrors('[Water] not planned:', refreshWaterReminderSchedule())));
    const { push } = phone;
    if (push) {
      running.push(push.onTokenRefresh(register));
      running.push(push.onMessage((message) => void receivePush(message).catch(() => {})));
    }
    if (isAllowed) await refreshDailyWellnessReminders();
  };
  start().catch((error) => console.warn('[Push] usePushKontrol acilisinda hata yakalandi:', error));

  return () => {
    isEnded = true;
    for (const one of running.splice(0)) one.remove();
  };
}
