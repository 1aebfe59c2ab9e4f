import { expect, test } from 'vitest';
import { activeChallenges, checkChallengeInput, getChallengePointPreview, personalStats } from './challengeRules.ts';
import { aChallenge } from './testing.ts';

test('a challenge is active up to the moment of its end', () => {
  const ends = ['2026-05-09T10:59:59.999Z', '2026-05-09T11:00:00.000Z', 'soon'];
  const challenges = ends.map((endAt) => aChallenge({ me: 'pending' }, { endAt }));
  expect(activeChallenges(challenges, Date.parse('2026-05-09T11:00Z'))).toEqual([challenges[1]]);
});

test.each([
  ['pending', 3, 0],
  ['declined', 3, 0],
  ['joined', 5, 2],
  ['completed', 10, 7],
] as const)('"%s" is worth %i to the creator and %i to a friend', (status, creator, friend) => {
  const challenge = aChallenge({ me: status, can: status });
  expect(['me', 'can'].map((id) => getChallengePointPreview(challenge, id))).toEqual([creator, friend]);
});

test('the statistics do not count the user among the invited', () => {
  const challenges = [
    aChallenge({ me: 'completed', can: 'completed', ece: 'joined', ali: 'declined' }),
    aChallenge({ can: 'joined', me: 'declined' }),
  ];
  expect(personalStats(challenges, 'me')).toEqual({
    joinedCount: 1,
    declinedCount: 1,
    createdCount: 1,
    invitedToMyChallenges: 3,
    joinedMyChallenges: 2,
    completedMyChallenges: 1,
  });
});

const input = { title: ' Walk ', activityType: 'Kosu', start: '2026-05-09 10:00', end: '2026-05-09 11:00' };

test.each([
  [{ title: '  ' }, 0, { problem: 'TitleRequired' }],
  [{ end: '' }, 0, { problem: 'FriendRequired' }],
  [{ end: '' }, 1, { problem: 'DateFormat' }],
  [{ end: input.start }, 1, { problem: 'EndInvalid' }],
  [{ end: '2026-05-09 09:00' }, 1, { problem: 'EndPassed' }],
  [{}, 1, { title: 'Walk', startAt: new Date(2026, 4, 9, 10).toISOString() }],
])('a new challenge with %o and %i friends gives %o', (fields, friends, result) => {
  expect(checkChallengeInput({ ...input, ...fields }, friends, new Date(2026, 4, 9, 9).getTime())).toMatchObject(
    result,
  );
});
