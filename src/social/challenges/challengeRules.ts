import { type ChallengePeriod, parseChallengeDateTimeInput } from '../../core/day/challengeDateTime.ts';
import type { FriendChallenge, FriendChallengeParticipant } from '../../core/records/social/friendChallenges.ts';

export const CHALLENGE_POINTS = { created: 3, joined: 2, completed: 5 };

type Answer = Pick<FriendChallengeParticipant, 'status'>;
export const hasJoined = ({ status }: Answer) => status === 'joined' || status === 'completed';
export const hasCompleted = ({ status }: Answer) => status === 'completed';

export const ownEntry = ({ participants }: FriendChallenge, userId: string) =>
  participants.find((one) => one.userId === userId);

/** Those that have not ended, also when they start later. */
export const activeChallenges = (challenges: FriendChallenge[], now: number) =>
  challenges.filter(({ endAt }) => Date.parse(endAt) >= now);

export function getChallengePointPreview(challenge: FriendChallenge, userId: string): number {
  const own = ownEntry(challenge, userId);
  return (
    (challenge.creatorUserId === userId ? CHALLENGE_POINTS.created : 0) +
    (own && hasJoined(own) ? CHALLENGE_POINTS.joined : 0) +
    (own && hasCompleted(own) ? CHALLENGE_POINTS.completed : 0)
  );
}

/** Over all of the user's challenges, ended ones included. */
export function personalStats(challenges: FriendChallenge[], userId: string) {
  const answers = challenges.flatMap((challenge) => ownEntry(challenge, userId) ?? []);
  const created = challenges.filter(({ creatorUserId }) => creatorUserId === userId);
  const invited = created.flatMap(({ participants }) => participants).filter((one) => one.userId !== userId);
  return {
    joinedCount: answers.filter(hasJoined).length,
    declinedCount: answers.filter(({ status }) => status === 'declined').length,
    createdCount: created.length,
    invitedToMyChallenges: invited.length,
    joinedMyChallenges: invited.filter(hasJoined).length,
    completedMyChallenges: invited.filter(hasCompleted).length,
  };
}

export interface ChallengeInput extends ChallengePeriod {
  title: string;
  activityType: string;
}

type Checked =
  | { problem: 'TitleRequired' | 'FriendRequired' | 'DateFormat' | 'EndInvalid' | 'EndPassed' }
  | Pick<FriendChallenge, 'title' | 'activityType' | 'startAt' | 'endAt'>;

/** The fields as they are stored, or the first problem with them. */
export function checkChallengeInput(input: ChallengeInput, friendCount: number, now = Date.now()): Checked {
  const title = input.title.trim();
  const start = parseChallengeDateTimeInput(input.start);
  const end = parseChallengeDateTimeInput(input.end);
  if (!title) return { problem: 'TitleRequired' };
  if (friendCount === 0) return { problem: 'FriendRequired' };
  if (!start || !end) return { problem: 'DateFormat' };
  if (end.getTime() <= now) return { problem: 'EndPassed' };
  if (end <= start) return { problem: 'EndInvalid' };
  return { title, activityType: input.activityType, startAt: start.toISOString(), endAt: end.toISOString() };
}
