import { phone, type StoredKey } from '../../../phone/index.ts';
import { changeUserInfo } from '../../session/session.ts';
import { changeValues, plainText, type Slot } from '../../store/json.ts';
import { fetchForUser } from '../../sync/remote.ts';
import {
  getSyncQueue,
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from '../../sync/syncQueue.ts';

/** The current user's avatar emoji and country, where the phone has them. */
export async function getLocalProfile(): Promise<{ avatarEmoji?: string; country?: string }> {
  const [avatarEmoji, country] = await phone.store.getMany(['userAvatarEmoji', 'userCountry']);
  return { avatarEmoji: avatarEmoji || undefined, country: country || undefined };
}

/** By which the account signs in, beside its address. */
export const getUsername = async (): Promise<string> => (await phone.store.get('userUsername')) ?? '';

/** Stores the avatar and sends it to the account, from which every sign-in takes it. */
export async function saveProfileAvatar(userId: string, avatar: string, avatarEmoji: string): Promise<void> {
  const sending: NewOperation = {
    entity: 'avatar',
    operation: 'update',
    dedupeKey: `avatar:${userId}`,
    endpoint: '/profile/avatar',
    payload: { userId, avatar, avatarEmoji },
  };
  const asText = (key: StoredKey): Slot<string> => ({ key, initial: '', format: plainText });
  await changeValues<[string, string, SyncOperation[]]>(
    [asText('userAvatar'), asText('userAvatarEmoji'), SYNC_QUEUE],
    (_avatar, _emoji, queue) => [avatar, avatarEmoji, withOperations(queue, [sending])],
  );
  requestFlush();
}

/** Takes avatar, country and user name from a reply of the account. An avatar that still waits to be sent is newer. */
export async function takeProfileOfAccount(account: Record<string, unknown>): Promise<void> {
  const { avatar, avatarEmoji, country, username } = account;
  const isWaiting = (await getSyncQueue()).some(({ entity }) => entity === 'avatar');
  const values: [key: StoredKey, value: unknown][] = [
    ['userCountry', country],
    ['userUsername', username],
  ];
  if (!isWaiting) values.push(['userAvatar', avatar], ['userAvatarEmoji', avatarEmoji]);
  const given = (entry: [StoredKey, unknown]): entry is [StoredKey, string] =>
    typeof entry[1] === 'string' && entry[1] !== '';
  await phone.store.setMany(values.filter(given));
}

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() ? value : null);

/** The account's role and company, as the backend sends them. The administrator's and employer's screens open by them. */
export const identityOf = (reply: Record<string, unknown>) => ({
  role: textOf(reply.role),
  userType: textOf(reply.userType),
  sirketId: textOf(reply.sirketId),
  kurumsalUye: reply.kurumsalUye === true || reply.kurumsalUye === 'true',
});

/** Takes names, role, company, avatar and country from the account, where they may have changed since the sign-in. */
export async function refreshProfile(userId: string): Promise<void> {
  const path = `/get_user_data.php?${new URLSearchParams({ user_id: userId })}`;
  const account = await fetchForUser<Record<string, unknown>>(userId, path, '[Profile] account not fetched:');
  if (account?.id !== userId) return;
  await takeProfileOfAccount(account);
  const isWaiting = (await getSyncQueue()).some(({ entity }) => entity === 'profile');
  const name = isWaiting ? null : textOf(account.name);
  await changeUserInfo(userId, { ...identityOf(account), ...(name && { name }) });
}
