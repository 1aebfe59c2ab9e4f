import { phone } from '../../../phone/index.ts';
import { getUserInfo, setUserInfo, writeSessionKeys } from '../../session/session.ts';
import { declareKey } from '../../store/declarations.ts';
import { fetchForUser } from '../../sync/remote.ts';
import { enqueueSyncOperation, getSyncQueue } from '../../sync/syncQueue.ts';

// Plain texts, the current user's.
const AVATAR = declareKey({ key: 'userAvatar', atAccountChange: 'setAside' });
const AVATAR_EMOJI = declareKey({ key: 'userAvatarEmoji', atAccountChange: 'setAside' });
const COUNTRY = declareKey({ key: 'userCountry', atAccountChange: 'setAside' });

/** The current user's avatar emoji and country, where the phone has them. */
export async function getLocalProfile(): Promise<{ avatarEmoji?: string; country?: string }> {
  const [avatarEmoji, country] = await phone.store.getMany([AVATAR_EMOJI, COUNTRY]);
  return { avatarEmoji: avatarEmoji || undefined, country: country || undefined };
}

/** Stores the avatar and sends it to the account, from which every sign-in takes it. */
export async function saveProfileAvatar(userId: string, avatar: string, avatarEmoji: string): Promise<void> {
  await phone.store.setMany([
    [AVATAR, avatar],
    [AVATAR_EMOJI, avatarEmoji],
  ]);
  await enqueueSyncOperation({
    entity: 'avatar',
    operation: 'update',
    dedupeKey: `avatar:${userId}`,
    endpoint: '/profile/avatar',
    payload: { userId, avatar, avatarEmoji },
  });
}

/** Takes avatar and country from the reply of a sign-in. An avatar that still waits to be sent is newer. */
export async function takeProfileOfAccount({ avatar, avatarEmoji, country }: Record<string, unknown>): Promise<void> {
  const isWaiting = (await getSyncQueue()).some(({ entity }) => entity === 'avatar');
  const values = { [COUNTRY]: country, ...(!isWaiting && { [AVATAR]: avatar, [AVATAR_EMOJI]: avatarEmoji }) };
  const given = (entry: [string, unknown]): entry is [string, string] =>
    typeof entry[1] === 'string' && entry[1] !== '';
  await phone.store.setMany(Object.entries(values).filter(given));
}

/** Changes what the phone calls the current user. */
export async function setUserName(name: string): Promise<void> {
  await setUserInfo({ ...(await getUserInfo()), name });
  await writeSessionKeys([['userName', name]]);
}

/** Takes name, avatar and country from the account, where another phone may have changed them. */
export async function refreshProfile(userId: string): Promise<void> {
  const path = `/get_user_data.php?${new URLSearchParams({ user_id: userId })}`;
  const account = await fetchForUser<Record<string, unknown>>(userId, path, '[Profile] account not fetched:');
  if (account?.id !== userId) return;
  await takeProfileOfAccount(account);
  const [user, queue] = await Promise.all([getUserInfo(), getSyncQueue()]);
  const { name } = account;
  const isNew = typeof name === 'string' && name.trim() !== '' && name !== user.name;
  const isWaiting = queue.some(({ entity }) => entity === 'profile');
  if (isNew && !isWaiting && user.id === userId) await setUserName(name);
}
