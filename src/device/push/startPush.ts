import { phone, type Subscription } from '../../phone/index.ts';
import { askToShowNotices } from '../noticePermission.ts';
import { DEFAULT_CHANNEL } from '../reminders/pushKontrolEt.ts';
import { refreshDailyWellnessReminders } from '../reminders/refreshDailyWellnessReminders.ts';
import type { VoiceNotificationPayload } from '../voice/noticeContent.ts';
import { ReminderEngine } from '../voice/ReminderEngine.ts';
import { VoiceNotificationService } from '../voice/VoiceNotificationService.ts';
import { registerCurrentUserPushToken } from './pushRegistration.ts';

const REGISTER_AGAIN_AFTER_MS = 12_000;

type PushMessage = Parameters<Parameters<NonNullable<typeof phone.push>['onMessage']>[0]>[0];

/** Every notice that the user opens, or that falls due while the app runs. */
async function receiveNotice(notice: VoiceNotificationPayload): Promise<void> {
  console.debug('PUSH_NOTIFICATION');
  const isSummary = await ReminderEngine.openSummary(notice).catch(() => true);
  if (!isSummary) await VoiceNotificationService.handleNotification(notice);
}

let areNoticesSetUp = false;

async function setUpNotices(): Promise<void> {
  if (areNoticesSetUp) return;
  areNoticesSetUp = true;
  const { notifications } = phone;
  if (!notifications?.setHandler || !notifications.createChannel) {
    return console.warn('[Push] this phone hands no notices to the app');
  }
  notifications.setHandler((notice) => void receiveNotice(notice));
  notifications.setComposer?.(ReminderEngine.composeNotice);
  await notifications
    .createChannel({
      id: DEFAULT_CHANNEL,
      name: 'Velmora Genel Bildirimler',
      description: 'Gunluk hatirlatmalar ve duyurular',
      importance: 4,
      vibration: true,
    })
    .catch((error) => console.warn('[Push] no notification channel', error));
}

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

/**
 * Notices, pushes and reminders from the start of the app on. Answers what ends it. Whatever waits for an outside
 * service runs beside the rest.
 */
export function startPush(): () => void {
  const running: Subscription[] = [];
  let isEnded = false;
  const register = () => void registerCurrentUserPushToken();

  const start = async () => {
    await setUpNotices(); // before the question below, which may wait for an answer: a medicine may be due now
    const isAllowed = await askToShowNotices();
    await VoiceNotificationService.init().catch(() => {});
    if (isEnded) return;

    register();
    const again = setTimeout(register, REGISTER_AGAIN_AFTER_MS);
    running.push({ remove: () => clearTimeout(again) });
    const { push } = phone;
    if (push) {
      running.push(push.onTokenRefresh(register));
      running.push(push.onMessage((message) => void receivePush(message).catch(() => {})));
    }
    running.push(phone.appState.onChange((state) => state === 'active' && register()));
    if (isAllowed) await refreshDailyWellnessReminders();
  };
  start().catch((error) => console.warn('[Push] usePushKontrol acilisinda hata yakalandi:', error));

  return () => {
    isEnded = true;
    for (const one of running.splice(0)) one.remove();
  };
}
