import { declareKey } from '../../store/declarations.ts';
import { changeValues, createId, readJSON, type Slot, updateJSON } from '../../store/json.ts';
import { ownChallenges, takesPartIn } from '../../store/owners.ts';
import { endpoint, fetchForUser, inTime } from '../../sync/remote.ts';
import { newestFirst, uniqueBy } from '../../sync/rowList.ts';
import {
  changeAndQueue,
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  waitingRowIds,
  withOperations,
} from '../../sync/syncQueue.ts';
import type { SyncStatus } from '../../sync/syncStatus.ts';
import { getLocalActiveFriends } from './friends.ts';

export type ParticipantStatus = 'pending' | 'joined' | 'declined' | 'completed';

export interface FriendChallengeParticipant {
  userId: string;
  userName: string;
  status: ParticipantStatus;
  invitedAt: string;
  respondedAt?: string;
  completedAt?: string;
}

export interface FriendChallenge {
  id: string;
  creatorUserId: string;
  creatorName: string;
  title: string;
  activityType: string;
  startAt: string;
  endAt: string;
  /** The creator first. */
  participants: FriendChallengeParticipant[];
  createdAt: string;
  /** While "pending", the phone's copy goes before the backend's. */
  syncStatus?: SyncStatus;
  /** When it was last changed on this phone; missing once the backend's copy has taken its place. */
  changedAt?: string;
}

const MOST_CHALLENGES = 300;
const CHALLENGES: Slot<FriendChallenge[]> = {
  key: declareKey({
    key: 'VE_FRIEND_CHALLENGES',
    atAccountChange: ownChallenges,
    sendAdopted: (challenge: FriendChallenge) => [creationOf(challenge)],
    sentAs: { entity: 'friend_challenge', rowIdFields: ['challengeId', 'id'] },
    reconcile: reconcileFriendChallenges,
  }),
  initial: [],
};

/** For a screen's `watch`. */
export const CHALLENGE_RECORDS = [CHALLENGES];

const inOrder = (challenges: FriendChallenge[]) => newestFirst(challenges, (challenge) => challenge.createdAt);

const sendingOf = (
  action: 'create' | 'update' | 'respond',
  userId: string,
  key: string,
  payload: object,
): NewOperation => ({
  entity: 'friend_challenge',
  operation: action === 'create' ? 'create' : 'update',
  dedupeKey: `friend_challenge:${action}:${key}`,
  endpoint: endpoint('friend_challenge', action),
  payload: { userId, ...payload },
});
const creationOf = (challenge: FriendChallenge) =>
  sendingOf('create', challenge.creatorUserId, challenge.id, challenge);

export async function saveFriendChallenge(input: {
  creatorUserId: string;
  creatorName: string;
  title: string;
  activityType: string;
  startAt: string;
  endAt: string;
  participants: Pick<FriendChallengeParticipant, 'userId' | 'userName'>[];
}): Promise<FriendChallenge> {
  const { creatorUserId, creatorName } = input;
  const now = new Date().toISOString();
  const invited = input.participants.filter(({ userId }) => userId !== creatorUserId);
  const challenge: FriendChallenge = {
    ...input,
    id: createId('friend-challenge'),
    title: input.title.trim(),
    participants: [{ userId: creatorUserId, userName: creatorName }, ...invited].map(({ userId, userName }) => ({
      userId,
      userName,
      status: 'pending',
      invitedAt: now,
    })),
    createdAt: now,
    syncStatus: 'pending',
  };
  await changeAndQueue(
    CHALLENGES,
    (stored) => [challenge, ...inOrder(stored)].slice(0, MOST_CHALLENGES),
    () => [creationOf(challenge)],
  );
  return challenge;
}

/** Changes one challenge and queues what `sending` says. Null when there is none of that id, or it may not be changed. */
async function changeChallenge(
  challengeId: string,
  change: (challenge: FriendChallenge) => FriendChallenge | null,
  sending: (changed: FriendChallenge) => NewOperation,
): Promise<FriendChallenge | null> {
  let changed = null as FriendChallenge | null;
  await changeValues<[FriendChallenge[], SyncOperation[]]>([CHALLENGES, SYNC_QUEUE], (stored, queue) => {
    const known = stored.find(({ id }) => id === challengeId);
    const after = known && change(known);
    if (!after) return [stored, queue];
    const pending: FriendChallenge = { ...after, syncStatus: 'pending', changedAt: new Date().toISOString() };
    changed = pending;
    // A challenge that the backend may not have yet goes there as it is now, or a lost change would come back.
    const creation = creationOf(pending);
    const creations = queue.some(({ dedupeKey }) => dedupeKey === creation.dedupeKey) ? [creation] : [];
    return [
      stored.map((challenge) => (challenge === known ? pending : challenge)),
      withOperations(queue, [...creations, sending(pending)]),
    ];
  });
  requestFlush();
  return changed;
}

/** Only its creator may change a challenge. Fields left empty keep their value. */
export const updateFriendChallenge = ({
  challengeId,
  editorUserId,
  ...fields
}: {
  challengeId: string;
  editorUserId: string;
  title: string;
  activityType?: string;
  startAt?: string;
  endAt?: string;
}): Promise<FriendChallenge | null> =>
  changeChallenge(
    challengeId,
    (challenge) =>
      challenge.creatorUserId !== editorUserId
        ? null
        : {
            ...challenge,
            title: fields.title.trim() || challenge.title,
            activityType: fields.activityType || challenge.activityType,
            startAt: fields.startAt || challenge.startAt,
            endAt: fields.endAt || challenge.endAt,
          },
    ({ title, activityType, startAt, endAt }) =>
      sendingOf('update', editorUserId, challengeId, {
        challengeId,
        editorUserId,
        title,
        activityType,
        startAt,
        endAt,
      }),
  );

/** The user's answer to a challenge. A user who was not invited joins by it. */
export function updateFriendChallengeParticipation({
  challengeId,
  userId,
  status,
}: {
  challengeId: string;
  userId: string;
  status: ParticipantStatus;
}): Promise<FriendChallenge | null> {
  const now = new Date().toISOString();
  const answer = {
    status,
    ...(status !== 'pending' && { respondedAt: now }),
    ...(status === 'completed' && { completedAt: now }),
  };
  return changeChallenge(
    challengeId,
    (challenge) => {
      const { participants, creatorUserId, creatorName } = challenge;
      const isListed = participants.some((one) => one.userId === userId);
      const userName = userId === creatorUserId ? creatorName : 'Velmora Uyesi';
      return {
        ...challenge,
        participants: isListed
          ? participants.map((one) => (one.userId === userId ? { ...one, ...answer } : one))
          : [...participants, { userId, userName, invitedAt: now, ...answer }],
      };
    },
    () => sendingOf('respond', userId, `${challengeId}:${userId}`, { challengeId, status, respondedAt: now }),
  );
}

interface ListReply<T> {
  success?: boolean;
  data?: T[];
}

async function fetchFriendChallenges(userId: string): Promise<FriendChallenge[] | null> {
  const path = endpoint('friend_challenge', 'list', { user_id: userId });
  const askedAt = new Date().toISOString();
  const reply = await fetchForUser<ListReply<FriendChallenge>>(userId, path, '[Challenges] not fetched:');
  if (!reply?.success || !reply.data) return null;
  const fetched = reply.data.map((challenge): FriendChallenge => ({ ...challenge, syncStatus: 'synced' }));
  return updateJSON(CHALLENGES.key, CHALLENGES.initial, (stored) => {
    // What was changed since the backend was asked may be sent by now, but the reply does not know of it.
    const changedHere = stored.filter(
      ({ syncStatus, changedAt = '' }) => syncStatus === 'pending' || changedAt >= askedAt,
    );
    // A friend's challenge goes with the friend's account.
    const isForeign = (challenge: FriendChallenge) =>
      challenge.creatorUserId !== userId && takesPartIn(userId)(challenge);
    const kept = stored.filter((challenge) => !isForeign(challenge));
    return uniqueBy([...changedHere, ...fetched, ...kept], ({ id }) => id);
  });
}

const getLocalFriendChallenges = () => readJSON(CHALLENGES.key, CHALLENGES.initial);

const ofUser = (challenges: FriendChallenge[], userId: string) => inOrder(challenges.filter(takesPartIn(userId)));

/** The same as the phone has them, without asking the backend. */
export const getLocalFriendChallengesForUser = async (userId: string): Promise<FriendChallenge[]> =>
  ofUser(await getLocalFriendChallenges(), userId);

/** The challenges that the user made or is asked to, newest first. */
export const getFriendChallengesForUser = async (userId: string): Promise<FriendChallenge[]> =>
  ofUser((await inTime(fetchFriendChallenges(userId))) ?? (await getLocalFriendChallenges()), userId);

/** Queues the user's challenges that the backend lacks, and returns how many. */
export async function reconcileFriendChallenges(userId: string): Promise<number> {
  let queued = 0;
  await changeValues<[FriendChallenge[], SyncOperation[]]>([CHALLENGES, SYNC_QUEUE], (stored, queue) => {
    const waiting = waitingRowIds(queue, 'friend_challenge');
    const unsent = stored.filter(
      ({ id, creatorUserId, syncStatus }) => creatorUserId === userId && syncStatus === 'pending' && !waiting.has(id),
    );
    queued = unsent.length;
    return [stored, withOperations(queue, unsent.map(creationOf))];
  });
  if (queued > 0) requestFlush();
  return queued;
}

export interface FriendChallengeLeaderboardRow {
  userId: string;
  userName: string;
  createdCount: number;
  joinedCount: number;
  completedCount: number;
  /** 3 for each challenge made, 2 for each one joined, 5 more for each one completed. */
  score: number;
}

/** The points of the user and of the friends, of those whom a challenge names. */
export function buildFriendChallengeLeaderboard(
  userId: string,
  friends: { friendUserId: string; friendName: string }[],
  challenges: FriendChallenge[],
): FriendChallengeLeaderboardRow[] {
  const members = [['Sen', userId], ...friends.map((friend) => [friend.friendName, friend.friendUserId])];
  const rows = members.flatMap(([userName = '', id = '']): FriendChallengeLeaderboardRow[] => {
    const createdCount = challenges.filter((challenge) => challenge.creatorUserId === id).length;
    const answers = challenges.flatMap((challenge) => challenge.participants).filter((one) => one.userId === id);
    if (createdCount + answers.length === 0) return [];
    const completedCount = answers.filter(({ status }) => status === 'completed').length;
    const joinedCount = answers.filter(({ status }) => status === 'joined').length + completedCount;
    const score = createdCount * 3 + joinedCount * 2 + completedCount * 5;
    return [{ userId: id, userName, createdCount, joinedCount, completedCount, score }];
  });
  return rows.sort(
    (a, b) =>
      b.score - a.score ||
      b.completedCount - a.completedCount ||
      b.joinedCount - a.joinedCount ||
      a.userName.localeCompare(b.userName, 'tr'),
  );
}

/** The user and the friends by their challenge points, best first. */
export async function getFriendChallengeLeaderboard(userId: string): Promise<FriendChallengeLeaderboardRow[]> {
  const path = endpoint('friend_challenge', 'leaderboard', { user_id: userId });
  const fetched = fetchForUser<ListReply<FriendChallengeLeaderboardRow>>(userId, path, '[Challenges] no table:');
  const reply = await inTime(fetched);
  if (reply?.success && reply.data) return reply.data;
  return getLocalFriendChallengeLeaderboard(userId);
}

/** The same from the phone's own rows, without asking the backend. */
export const getLocalFriendChallengeLeaderboard = async (userId: string): Promise<FriendChallengeLeaderboardRow[]> =>
  buildFriendChallengeLeaderboard(userId, await getLocalActiveFriends(userId), await getLocalFriendChallenges());
