import { i18n } from '../core/i18n/i18n.ts';
import { phone, type Subscription } from '../phone/index.ts';

const ANSWERED_EVENT = 've_notice_permission';
declare module '../phone/contract.ts' {
  interface AppEvents {
    ve_notice_permission: undefined;
  }
}

/** Whether the user lets the app show notices. Asks nothing; a notice shown without the permission vanishes unseen. */
export async function canShowNotices(): Promise<boolean> {
  if (phone.os !== 'android' || phone.apiLevel < 33) return true;
  return phone.permissions.check('POST_NOTIFICATIONS').catch(() => false);
}

async function ask() {
  const answer = await phone.permissions
    .request('POST_NOTIFICATIONS', {
      title: i18n.t('voice.medication.permissionTitle'),
      message: i18n.t('app.notices.permission'),
      buttonPositive: i18n.t('voice.medication.permissionAllow'),
      buttonNegative: i18n.t('common.cancel'),
    })
    .catch(() => 'denied');
  phone.events.emit(ANSWERED_EVENT);
  return answer;
}

/** Whether notices can be shown, after asking the user where that is still open. */
export const askToShowNotices = async (): Promise<boolean> => (await canShowNotices()) || (await ask()) === 'granted';

/** For a user who wants notices after all: where the phone no longer asks, it tells the way to its settings. */
export async function allowNotices(): Promise<void> {
  if ((await ask()) === 'never_ask_again') await phone.systemPages.openAppSettings();
}

/** Calls back with whether notices can be shown, now and whenever that may have changed. */
export function watchNoticePermission(tell: (canShow: boolean) => void): Subscription {
  const look = () => void canShowNotices().then(tell);
  look();
  const watching = [
    phone.events.on(ANSWERED_EVENT, look),
    phone.appState.onChange((state) => state === 'active' && look()),
  ];
  return {
    remove() {
      for (const one of watching) one.remove();
    },
  };
}
