import { i18n } from '../../core/i18n/i18n.ts';
import {
  type FriendChallenge,
  type FriendChallengeLeaderboardRow,
  getFriendChallengeLeaderboard,
  getFriendChallengesForUser,
  getLocalFriendChallengeLeaderboard,
  getLocalFriendChallengesForUser,
  saveFriendChallenge,
  updateFriendChallenge,
  updateFriendChallengeParticipation,
} from '../../core/records/social/friendChallenges.ts';
import { getFriendLinks, getLocalActiveFriends } from '../../core/records/social/friends.ts';
import { getCurrentUser, type UserInfo } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { memberName } from '../friends/friendService.ts';
import { type ChallengeInput, checkChallengeInput } from './challengeRules.ts';

export type FriendChallengeDraft = Parameters<typeof saveFriendChallenge>[0];

const tell = (title: string, body: string) => void phone.dialogs.alert(i18n.t(title), i18n.t(body));

/** From the phone alone; watch `CHALLENGE_RECORDS`. Its ranking knows only the challenges that the user is part of. */
export async function readChallenges({ id }: UserInfo) {
  const [challenges, ranking] = await Promise.all([
    getLocalFriendChallengesForUser(id),
    getLocalFriendChallengeLeaderboard(id),
  ]);
  return { challenges, ranking };
}

/** Fetches challenges and friends into the store. Returns the server's ranking, or the phone's when there is none. */
export async function refreshChallenges({ id }: UserInfo): Promise<FriendChallengeLeaderboardRow[]> {
  const [ranking] = await Promise.all([
    getFriendChallengeLeaderboard(id),
    getFriendChallengesForUser(id),
    getFriendLinks(id),
  ]);
  return ranking;
}

/** Waits for a save and tells its outcome in a dialog. Null when nothing was saved. */
async function report(saving: Promise<FriendChallenge | null>, title: string, body: string) {
  const saved = await logErrors('[Challenges] not saved:', saving);
  if (saved) tell(title, body);
  else if (saved === null) tell('challenge.notFoundTitle', 'challenge.notFoundBody');
  else tell('profileScreen.actionFailedTitle', 'app.error.body');
  return saved ?? null;
}

/** Invites all active friends of the current user. A dialog tells the outcome; null when nothing was saved. */
export async function createChallenge(input: ChallengeInput): Promise<FriendChallenge | null> {
  const user = await getCurrentUser();
  const friends = await getLocalActiveFriends(user.id);
  const checked = checkChallengeInput(input, friends.length);
  if ('problem' in checked) {
    const { problem } = checked;
    if (problem === 'EndPassed') tell('profileScreen.challengeEndInvalidTitle', 'app.social.endPassed');
    else tell(`profileScreen.challenge${problem}Title`, `profileScreen.challenge${problem}Body`);
    return null;
  }
  const draft: FriendChallengeDraft = {
    ...checked,
    creatorUserId: user.id,
    creatorName: memberName(user),
    participants: friends.map((link) => ({ userId: link.friendUserId, userName: link.friendName })),
  };
  return report(saveFriendChallenge(draft), 'profileScreen.challengeAddedTitle', 'profileScreen.challengeAddedBody');
}

const SAVED = {
  joined: 'challenge.joinSaved',
  declined: 'challenge.declineSaved',
  completed: 'challenge.completeSaved',
};
export type ChallengeAnswer = keyof typeof SAVED;

export const answerChallenge = (challengeId: string, userId: string, status: ChallengeAnswer) =>
  report(updateFriendChallengeParticipation({ challengeId, userId, status }), 'challenge.updatedTitle', SAVED[status]);

export const renameChallenge = (challengeId: string, editorUserId: string, title: string) =>
  report(updateFriendChallenge({ challengeId, editorUserId, title }), 'challenge.updatedTitle', 'challenge.editSaved');
