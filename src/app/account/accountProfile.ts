import { HttpError, type ProfileUpdate, profilBilgileriniGuncelle } from '../../core/clients/restClient.ts';
import { API_URL, APP_CONFIG } from '../../core/config/config.ts';
import { COMPANY_INFO } from '../../core/config/legalDocuments.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { getUsername, saveProfileAvatar, takeProfileOfAccount } from '../../core/records/account/profile.ts';
import { changeUserInfo, getUserInfo } from '../../core/session/session.ts';
import { inTime } from '../../core/sync/remote.ts';
import { enqueueSyncOperation, getSyncQueue } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { AVATAR_OPTIONS, type AvatarOption } from './avatars.ts';
import { textOf } from './notice.ts';

export interface Account {
  userId: string;
  /** What the account is known by: its address, else its name. */
  login: string;
  /** Signs in too. Empty for the demo user, and until the server has told it. */
  username: string;
  name: string;
  avatar: AvatarOption;
  isEmployee: boolean;
}

export const NO_ACCOUNT: Account = {
  userId: '0',
  login: '',
  username: '',
  name: '',
  avatar: AVATAR_OPTIONS[0],
  isEmployee: false,
};

export async function readAccount(): Promise<Account> {
  const user = await getUserInfo();
  const [avatarId, username] = await Promise.all([phone.store.get('userAvatar'), getUsername()]).catch(() => []);
  return {
    userId: user.id || '0',
    login: user.email || user.name,
    username: username ?? '',
    name: user.name,
    avatar: AVATAR_OPTIONS.find(({ id }) => id === avatarId) ?? NO_ACCOUNT.avatar,
    isEmployee: user.userType === 'corporate_member',
  };
}

export const saveAvatar = async ({ id, emoji }: AvatarOption) => saveProfileAvatar((await getUserInfo()).id, id, emoji);

/**
 * The phone has the new name at once, the backend as soon as it can be reached. Returns the user name that signs in from
 * now on: the new name only if nobody else has it. Null when the backend has not answered yet.
 */
export async function saveUserName({ userId, login }: Account, name: string): Promise<string | null> {
  await changeUserInfo(userId, { name });
  return inTime(sendUserName({ userId, username: name, name, email: login }));
}

async function sendUserName(update: ProfileUpdate): Promise<string | null> {
  const dedupeKey = `profile:${update.userId}`;
  // A former name that still waits would arrive after this one: only in the queue does this one take its place.
  const isFormerWaiting = (await getSyncQueue()).some((waiting) => waiting.dedupeKey === dedupeKey);
  try {
    if (!isFormerWaiting) {
      const account = (await profilBilgileriniGuncelle(update)) as Record<string, unknown>;
      await takeProfileOfAccount(account);
      return textOf(account.username) ?? null;
    }
  } catch (error) {
    console.warn("Hesap kullanici adi backend guncellemesi yerelde fallback'e dustu", error);
    const isFinal = error instanceof HttpError && error.status < 500 && error.status !== 401;
    if (isFinal) return null; // the queue would send it for ever
  }
  await enqueueSyncOperation({
    entity: 'profile',
    operation: 'update',
    dedupeKey,
    endpoint: '/profile/update',
    payload: { ...update },
  });
  return null;
}

/** Opens the page that deletes an account, else a mail to the support. */
export async function openAccountDeletion(): Promise<void> {
  const support = APP_CONFIG.supportEmail || COMPANY_INFO.email;
  try {
    return await phone.links.open(`${API_URL}/account-deletion?lang=${i18n.language}`);
  } catch (error) {
    console.warn('Hesap silme sayfasi acilamadi, e-posta baglantisi deneniyor', error);
  }
  try {
    await phone.links.open(`mailto:${support}?subject=Velmora%20hesap%20silme%20talebi`);
  } catch (error) {
    console.warn('Hesap silme e-posta baglantisi da acilamadi', error);
    const body = i18n.t('account.deleteLinkErrorBody');
    void phone.dialogs.alert(i18n.t('account.deleteLinkErrorTitle'), `${body}\n\n${support}`);
  }
}
