import type { FriendChallenge, ParticipantStatus } from '../../core/records/social/friendChallenges.ts';

const CREATED_AT = '2026-05-09T10:00:00.000Z';

/** `answers` by user id; the first one is the creator's. */
export const aChallenge = (
  answers: Record<string, ParticipantStatus>,
  fields: Partial<FriendChallenge> = {},
): FriendChallenge => ({
  id: 'challenge',
  creatorUserId: Object.keys(answers)[0] ?? '',
  creatorName: '',
  title: 'Morning walk',
  activityType: 'Yuruyus',
  startAt: CREATED_AT,
  endAt: '2026-05-09T11:00:00.000Z',
  createdAt: CREATED_AT,
  participants: Object.entries(answers).map(([userId, status]) => ({
    userId,
    userName: userId,
    status,
    invitedAt: CREATED_AT,
  })),
  ...fields,
});
