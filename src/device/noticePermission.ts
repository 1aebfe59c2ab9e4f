import { phone } from '../phone/index.ts';

/** Whether the user lets the app show notices. Asks nothing; a notice shown without the permission vanishes unseen. */
export async function canShowNotices(): Promise<boolean> {
  if (phone.os !== 'android' || phone.apiLevel < 33) return true;
  return phone.permissions.check('POST_NOTIFICATIONS').catch(() => false);
}

/** The same, after asking the user where that is still open. */
export async function askToShowNotices(): Promise<boolean> {
  if (await canShowNotices()) return true;
  const answer = await phone.permissions
    .request('POST_NOTIFICATIONS', {
      title: 'Bildirim izni gerekli',
      message: 'Ilac alarmlari, sesli anonslar ve gunluk hatirlaticilar icin bildirim izni gerekiyor.',
      buttonPositive: 'Izin ver',
      buttonNegative: 'Vazgec',
    })
    .catch(() => 'denied');
  return answer === 'granted';
}
