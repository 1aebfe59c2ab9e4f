import i18next from 'i18next';
import { hasConfiguredApiUrl } from '../../config/config.ts';
import { declareKey } from '../../store/declarations.ts';
import { changeValues, readJSON, type Slot, updateJSON } from '../../store/json.ts';
import { ownRows } from '../../store/owners.ts';
import { endpoint, fetchForUser, inTime, postNow } from '../../sync/remote.ts';
import { isOwn, newestFirst, type OwnedRow } from '../../sync/rowList.ts';
import {
  changeAndQueue,
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  syncPendingIfConfigured,
  withOperations,
} from '../../sync/syncQueue.ts';
import { isUnsent } from '../../sync/syncStatus.ts';
import {
  type FriendInviteIdentity,
  type FriendInviteProfile,
  getOrCreateFriendInviteProfile,
  normalizeInviteCode,
  PROFILES,
} from './friendProfile.ts';

export type FriendLinkStatus = 'active' | 'suspended' | 'deleted';

/** One direction of a friendship: a row of the user's friend list. */
export interface FriendLink extends OwnedRow {
  friendUserId: string;
  friendName: string;
  friendEmail?: string;
  friendAvatarEmoji?: string;
  friendCountry?: string;
  /** The code by which the friendship was made. */
  sourceCode: string;
  createdAt: string;
  status: FriendLinkStatus;
}

const LINKS: Slot<FriendLink[]> = {
  key: declareKey({
    key: 'VE_FRIEND_LINKS',
    atAccountChange: ownRows,
    adoptsDemo: false,
    sentAs: { entity: 'friend_link' },
  }),
  initial: [],
};

/** For a screen's `watch`. */
export const FRIEND_RECORDS = [PROFILES, LINKS];

const text = (value: unknown) => String(value ?? '').trim();

const pairOf = ({ userId, friendUserId }: Pick<FriendLink, 'userId' | 'friendUserId'>) => `${userId}>${friendUserId}`;

export const normalizeFriendLinkStatus = (status: unknown): FriendLinkStatus => {
  const word = text(status).toLowerCase();
  return word === 'suspended' || word === 'deleted' ? word : 'active';
};

const normalizeFriendLinkRecord = (link: Partial<FriendLink>): FriendLink => ({
  ...link,
  id: text(link.id),
  userId: text(link.userId) || '0',
  friendUserId: text(link.friendUserId) || '0',
  friendName: text(link.friendName) || 'Arkadas',
  sourceCode: text(link.sourceCode),
  createdAt: text(link.createdAt),
  status: normalizeFriendLinkStatus(link.status),
});

/** One row for each pair. What the later rows say of it goes before what the earlier ones say. */
export function mergeFriendLinks(links: Partial<FriendLink>[]): FriendLink[] {
  const pairs = new Map<string, FriendLink>();
  for (const link of links.map(normalizeFriendLinkRecord)) {
    pairs.set(pairOf(link), { ...pairs.get(pairOf(link)), ...link });
  }
  return [...pairs.values()];
}

const linksOf = (links: FriendLink[], userId: string) =>
  newestFirst(links.filter(isOwn(userId)), (link) => link.createdAt);

/** The user's friend list as the phone has it. */
export const getLocalFriendLinks = async (userId: string) =>
  linksOf(mergeFriendLinks(await readJSON(LINKS.key, LINKS.initial)), userId);

/** The friends who count for challenges and rankings. */
export const getLocalActiveFriends = async (userId: string) =>
  (await getLocalFriendLinks(userId)).filter(({ status }) => status === 'active');

const asSynced = (links: FriendLink[]) => mergeFriendLinks(links.map((link) => ({ ...link, syncStatus: 'synced' })));

const statusKeyOf = (pair: Parameters<typeof pairOf>[0]) => `friend_link:status:${pairOf(pair)}`;

const sendingOf = (forward: FriendLink, backward?: FriendLink): NewOperation => ({
  entity: 'friend_link',
  operation: 'create',
  dedupeKey: `friend_link:${pairOf(forward)}`,
  endpoint: endpoint('friend_link', 'create'),
  payload: { userId: forward.userId, id: forward.id, forward, backward },
});

/**
 * The backend's rows replace the user's, and a friend whom it no longer lists is gone. Only a change that it cannot know
 * yet stays: one that waits in the queue, or was made since it was asked.
 */
async function fetchFriendLinks(userId: string): Promise<FriendLink[] | null> {
  const before = new Map((await getLocalFriendLinks(userId)).map((link) => [pairOf(link), link.status]));
  const path = endpoint('friend_link', 'list', { user_id: userId });
  const reply = await fetchForUser<{ success?: boolean; data?: FriendLink[] }>(userId, path, '[friend-links-debug]');
  if (!reply?.success || !reply.data) return null;
  const remote = asSynced(reply.data);
  const [links] = await changeValues<[FriendLink[], SyncOperation[]]>([LINKS, SYNC_QUEUE], (stored, queue) => {
    const all = mergeFriendLinks(stored);
    const isMine = isOwn(userId);
    const waiting = new Set(queue.map(({ dedupeKey }) => dedupeKey));
    const isNewer = (link: FriendLink) =>
      waiting.has(statusKeyOf(link)) ||
      before.get(pairOf(link)) !== link.status ||
      (waiting.has(sendingOf(link).dedupeKey) && !remote.some((other) => pairOf(other) === pairOf(link)));
    const unsent = remote.length === 0 ? all.filter((link) => isMine(link) && isUnsent(link)) : [];
    const oppositeOf = (link: FriendLink) =>
      all.find((other) => other.userId === link.friendUserId && other.friendUserId === userId);
    return [
      mergeFriendLinks([...remote, ...all.filter((link) => !isMine(link) || isNewer(link)), ...unsent]),
      unsent.length > 0
        ? withOperations(
            queue,
            unsent.map((link) => sendingOf(link, oppositeOf(link))),
          )
        : queue,
    ];
  });
  if (remote.length === 0 && links.some(isOwn(userId))) requestFlush();
  return linksOf(links, userId);
}

/** The user's friend list. A backend that has none of it gets the links that were made on the phone. */
export const getFriendLinks = async (userId: string): Promise<FriendLink[]> =>
  (await inTime(fetchFriendLinks(userId))) ?? getLocalFriendLinks(userId);

/** Suspends, ends or renews a friendship, in both directions. */
export async function updateFriendLinkStatus(input: {
  userId: string;
  friendUserId: string;
  status: string;
}): Promise<FriendLink[]> {
  const { userId, friendUserId } = input;
  const status = normalizeFriendLinkStatus(input.status);
  const pair = [pairOf(input), pairOf({ userId: friendUserId, friendUserId: userId })];
  const links = await changeAndQueue(
    LINKS,
    (stored) =>
      mergeFriendLinks(stored).map((link) =>
        pair.includes(pairOf(link)) ? { ...link, status, syncStatus: 'pending' } : link,
      ),
    () => [
      {
        entity: 'friend_link',
        operation: 'update',
        dedupeKey: statusKeyOf(input),
        endpoint: endpoint('friend_link', 'status'),
        payload: { userId, friendUserId, status },
      },
    ],
  );
  return linksOf(links, userId);
}

export interface FriendRedeemResult {
  ok: boolean;
  /** Why not, in the user's words. */
  reason?: string;
  friend?: FriendLink;
  /** The user's friend list. */
  links?: FriendLink[];
}

/** Makes the owner of the code the user's friend. Only the backend knows everybody's codes, so it is asked first. */
export async function redeemFriendInviteCode(
  input: FriendInviteIdentity & { inviteCode: string },
): Promise<FriendRedeemResult> {
  const { userId, userName, email, avatarEmoji, country } = input;
  const inviteCode = normalizeInviteCode(input.inviteCode);
  if (!inviteCode) return { ok: false, reason: i18next.t('profileScreen.codeRequiredBody') };
  const own = await getOrCreateFriendInviteProfile(input);
  if (own.inviteCode === inviteCode) return { ok: false, reason: i18next.t('app.server.friendCodeOwn') };

  // The backend must know first of a friendship that ended, or it would call the two friends already.
  await inTime(syncPendingIfConfigured());
  const body = { userId, userName, email, avatarEmoji, country, inviteCode, selfInviteCode: own.inviteCode };
  const reply = await postNow<{ success?: boolean; links?: FriendLink[]; friend?: FriendLink; message?: string }>(
    'friend_link',
    'redeem',
    body,
  );
  if (reply?.ok && reply.data?.success) {
    const made = asSynced(reply.data.links ?? []);
    // A friend who was deleted and is added again is a friend again, whatever the phone has of the pair.
    const isMadeAnew = (link: FriendLink) => made.some((other) => pairOf(other) === pairOf(link));
    const stored = await updateJSON(LINKS.key, LINKS.initial, (all) => [
      ...made,
      ...mergeFriendLinks(all).filter((link) => !isMadeAnew(link)),
    ]);
    const links = linksOf(stored, userId);
    return { ok: true, friend: reply.data.friend ?? links.find((link) => link.sourceCode === inviteCode), links };
  }
  if (reply?.data?.message) return { ok: false, reason: reply.data.message };
  return redeemLocally(own, inviteCode);
}

/** Without the backend only the codes of this phone's other users are known. */
async function redeemLocally(own: FriendInviteProfile, inviteCode: string): Promise<FriendRedeemResult> {
  const profiles = await readJSON(PROFILES.key, PROFILES.initial);
  const friend = profiles.find((profile) => profile.inviteCode === inviteCode);
  if (!friend) {
    // The code may well exist: the backend could not be asked.
    return {
      ok: false,
      reason: i18next.t(hasConfiguredApiUrl() ? 'app.social.unreachable' : 'app.server.friendCodeUnknown'),
    };
  }
  const known = (await getLocalFriendLinks(own.userId)).find((link) => link.friendUserId === friend.userId);
  if (known?.status === 'deleted') {
    const links = await updateFriendLinkStatus({ ...known, status: 'active' });
    return { ok: true, friend: { ...known, status: 'active' }, links };
  }
  if (known) return { ok: false, reason: i18next.t('app.server.friendAlready') };
  const now = new Date();
  const linkTo = (from: FriendInviteProfile, to: FriendInviteProfile, side: 'a' | 'b'): FriendLink => ({
    id: `friend-${now.getTime()}-${side}`,
    userId: from.userId,
    friendUserId: to.userId,
    friendName: to.userName,
    friendEmail: to.email,
    friendAvatarEmoji: to.avatarEmoji,
    friendCountry: to.country,
    sourceCode: to.inviteCode,
    createdAt: now.toISOString(),
    status: 'active',
    syncStatus: 'pending',
  });
  const [forward, backward] = [linkTo(own, friend, 'a'), linkTo(friend, own, 'b')];
  const links = await changeAndQueue(
    LINKS,
    (stored) => mergeFriendLinks([forward, backward, ...stored]),
    () => [sendingOf(forward, backward)],
  );
  return { ok: true, friend: forward, links: linksOf(links, own.userId) };
}
