/*
 * Follows friend challenges from creation through edits, answers and refreshes to the points
 * table, on the phone's store and sync queue. Tests begin offline, so changes wait until a backend
 * is started. Where its reply must change later, the test alters the answers object it handed
 * over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getSyncQueue, syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import {
  buildFriendChallengeLeaderboard,
  type FriendChallenge,
  getFriendChallengesForUser,
  type ParticipantStatus,
  saveFriendChallenge,
  updateFriendChallenge,
  updateFriendChallengeParticipation,
} from './friendChallenges.ts';

// Hoisted so that `location` exists before the imported modules are evaluated.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * The title is padded and the creator is also among the participants: saving trims the one and
 * must not list the other twice.
 */
const create = (creatorUserId = '1007') =>
  saveFriendChallenge({
    creatorUserId,
    creatorName: 'Ayşe',
    title: ' 5 km ',
    activityType: 'Kosu',
    startAt: '2026-03-28T10:00:00.000Z',
    endAt: '2026-04-04T10:00:00.000Z',
    participants: [
      { userId: creatorUserId, userName: 'Ayşe' },
      { userId: '1008', userName: 'Can' },
    ],
  });
const noFields = { title: '', activityType: '', startAt: '', endAt: '' };

beforeEach(startOffline);

test('a challenge begins with its creator, who alone may change it', async () => {
  const { id, participants } = await create();
  expect(participants.map(({ userId }) => userId)).toEqual(['1007', '1008']);
  const edit = { challengeId: id, ...noFields, title: '10 km' };
  expect(await updateFriendChallenge({ ...edit, editorUserId: '1008' })).toBeNull();
  expect(await updateFriendChallenge({ ...edit, editorUserId: '1007' })).toMatchObject({
    title: '10 km',
    activityType: 'Kosu',
  });
  // The creation still waits, so the edit queues it anew with the new title beside the update. The
  // refused edit adds nothing.
  expect((await getSyncQueue()).map(({ dedupeKey, payload }) => [dedupeKey, payload.title])).toEqual([
    [`friend_challenge:update:${id}`, '10 km'],
    [`friend_challenge:create:${id}`, '10 km'],
  ]);
});

// A completed answer sets both times, a pending one neither. User 1009 was not invited, so
// answering adds a participant under the fallback name.
test.each([
  { userId: '1008', status: 'completed', name: 'Can', times: ['respondedAt', 'completedAt'] },
  { userId: '1008', status: 'pending', name: 'Can', times: [] },
  { userId: '1009', status: 'joined', name: 'Velmora Uyesi', times: ['respondedAt'] },
] as const)('$userId answers "$status"', async ({ userId, status, name, times }) => {
  const { id } = await create();
  const changed = await updateFriendChallengeParticipation({ challengeId: id, userId, status });
  const answer = changed?.participants.find((one) => one.userId === userId);
  expect(answer).toMatchObject({ status, userName: name });
  expect(Object.keys(answer ?? {}).filter((key) => /(responded|completed)At/.test(key))).toEqual(times);
  expect(await updateFriendChallengeParticipation({ challengeId: 'none', userId, status })).toBeNull();
});

test('a change that still waits goes before the backend’s copy; afterwards the backend’s counts', async () => {
  const mine = await create();
  const foreign = { ...mine, id: 'x', creatorUserId: '1009', participants: [] };
  const remote = { ...mine, title: 'old' };
  const answers = { 'action=list': { success: true, data: [remote, foreign] }, 'action=create': 500 as unknown };
  startBackend(answers);
  // The creation fails with 500, so the row stays pending and wins over the fetched copy of the
  // same id.
  expect(await getFriendChallengesForUser('1007')).toMatchObject([{ title: '5 km', syncStatus: 'pending' }]);
  // Once the creation is accepted the row is no longer pending, and without a `changedAt` it
  // yields to the fetched copy.
  answers['action=create'] = { success: true };
  expect(await getFriendChallengesForUser('1007')).toMatchObject([{ title: 'old', syncStatus: 'synced' }]);
});

test('a friend’s challenge that the backend no longer lists is gone, as after the friend’s account was deleted', async () => {
  await create();
  const foreign = { id: 'x', creatorUserId: '1008', participants: [{ userId: '1007' }], createdAt: '2026-03-27' };
  const answers = { 'action=list': { success: true, data: [foreign] } };
  startBackend(answers);
  expect(await getFriendChallengesForUser('1007')).toHaveLength(2);
  // An empty list removes only challenges by others in which the user takes part; the user's own
  // stays.
  answers['action=list'].data = [];
  expect(await getFriendChallengesForUser('1007')).toMatchObject([{ title: '5 km' }]);
});

test('an answer given and sent while the backend was being asked is not taken back by its older copy', async () => {
  const { id, syncStatus, ...unanswered } = await create();
  startBackend();
  await syncPendingIfConfigured();
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
    if (!path.includes('action=list')) return fetch(path, init);
    // The answer is already sent when the older copy arrives, so the row is not pending and only
    // its `changedAt`, no earlier than the time of asking, protects it.
    await updateFriendChallengeParticipation({ challengeId: id, userId: '1007', status: 'joined' });
    await syncPendingIfConfigured();
    return Response.json({ success: true, data: [{ id, ...unanswered }] });
  });
  const joined = [{ syncStatus: 'synced', participants: [{ status: 'joined' }, {}] }];
  expect(await getFriendChallengesForUser('1007')).toMatchObject(joined);
});

test('the points of the challenges, the demo user’s and strangers’ left out', async () => {
  const by = (creatorUserId: string, ...answers: [string, ParticipantStatus][]) =>
    ({ creatorUserId, participants: answers.map(([userId, status]) => ({ userId, status })) }) as FriendChallenge;
  const friends = ['Çiğdem', 'Can', 'Deniz', 'Ece'].map((friendName, i) => ({ friendName, friendUserId: `${i + 1}` }));
  const rows = buildFriendChallengeLeaderboard('7', friends, [
    by('2', ['2', 'pending'], ['1', 'joined'], ['3', 'joined']),
    by('2', ['2', 'declined'], ['9', 'joined']),
    by('9', ['2', 'completed'], ['7', 'pending']),
  ]);
  // Can has 2 made × 3 + 1 joined × 2 + 1 completed × 5 = 13. The tie at 2 falls to Turkish name
  // order, Ç before D. Ece is in no challenge and gets no row; a pending answer gives Sen one with
  // 0.
  expect(rows.map(({ userName, score }) => [userName, score])).toEqual([
    ['Can', 13],
    ['Çiğdem', 2],
    ['Deniz', 2],
    ['Sen', 0],
  ]);
  // No answer of Can's is "joined": the completed one counts as both.
  expect(rows[0]).toMatchObject({ createdCount: 2, joinedCount: 1, completedCount: 1 });
});
