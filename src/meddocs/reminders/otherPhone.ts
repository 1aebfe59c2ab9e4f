import { request } from '../../core/clients/request.ts';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { pushRoute } from '../../core/navigation/routes.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { getDeviceName } from '../../device/push/pushRegistration.ts';
import { phone } from '../../phone/index.ts';

// Medicines stay on the phone on which they were set up. Whoever changes phones would wait in vain for a reminder.

/** The user who has signed in and has not yet been told. */
const NOT_TOLD = 'medicines-elsewhere-not-told';

export const noteSignIn = (userId: string) => phone.store.set(NOT_TOLD, userId);

/** Once after a sign-in: whether medicines ring on another phone, and only there. Without an answer, the next start asks again. */
export async function tellOfOtherPhone(): Promise<void> {
  const isSameUser = sameUserSince();
  if ((await phone.store.get(NOT_TOLD)) !== (await getUserInfo()).id) return;
  const path = `/api/push/elsewhere?deviceName=${encodeURIComponent(await getDeviceName())}`;
  const { data } = await request<{ medicines?: boolean }>(path);
  if (typeof data?.medicines !== 'boolean' || !isSameUser()) return;
  await phone.store.remove(NOT_TOLD);
  if (!data.medicines) return;
  await textsReady();
  void phone.dialogs.alert(i18n.t('app.meddocs.elsewhere.title'), i18n.t('app.meddocs.elsewhere.body'), [
    { text: i18n.t('app.meddocs.elsewhere.later'), style: 'cancel' },
    { text: i18n.t('app.meddocs.elsewhere.setUp'), onPress: () => pushRoute('ReceteRaporTara') },
  ]);
}
