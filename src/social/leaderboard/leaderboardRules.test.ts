/*
 * Tests the weekly ranking and the merging of the user's own week with fixed data and a fixed
 * time. Small builders fill in what a case does not care about, and the expected values are
 * compared as short strings or lists. The first cases deal with challenge points, their places and
 * the limits of the week, the later ones with measured figures and the merge.
 */
import { expect, test } from 'vitest';
import type { FriendChallenge } from '../../core/records/social/friendChallenges.ts';
import { aChallenge } from '../challenges/testing.ts';
import { buildWeeklyLeaderboard, mergeOwnWeek, type WeekFigures } from './leaderboardRules.ts';

/**
 * Months count from 0, so this is 10 May 2026 at noon, local time, and the week runs from 4 to 10
 * May.
 */
const now = new Date(2026, 4, 10, 12);
/**
 * Half past midnight local time, close to the edge of the day. A negative number gives a day
 * ahead: daysAgo(-1) is 11 May.
 */
const daysAgo = (days: number) => new Date(2026, 4, 10 - days, 0, 30).toISOString();
const users = ['me', 'Zeynep', 'Çağla'].map((id) => ({ id, name: id, isCurrentUser: id === 'me' }));
const aWeek = (week: Partial<WeekFigures> = {}): WeekFigures => ({
  steps: [],
  water: [],
  calories: [],
  sleep: [],
  ...week,
});

/**
 * A user without an entry in weeks has no reading at all, so by default the seven fixed categories
 * are present but empty.
 */
const build = (challenges: FriendChallenge[], weeks: Record<string, WeekFigures> = {}) =>
  buildWeeklyLeaderboard({ users, challenges, weeks: new Map(Object.entries(weeks)) }, now);

test('challenge points rank the allowed users overall and by activity', () => {
  const { overall, categories } = build([
    aChallenge({ me: 'joined', Zeynep: 'declined' }, { activityType: 'Su' }),
    aChallenge({ stranger: 'completed', Zeynep: 'completed', Çağla: 'joined' }),
    aChallenge({ stranger: 'joined', me: 'pending' }, { activityType: 'Kosu' }),
  ]);
  // A creation earns 3, joining 2 and completing 5. 'me' has 3 + 2, Zeynep 2 + 5, as a completed
  // challenge also counts as joined, and Çağla 2.
  expect(overall.map(({ id, score }) => `${id} ${score}`)).toEqual(['Zeynep 7', 'me 5', 'Çağla 2']);
  // The slice skips the seven fixed categories. 'Kosu' gets none, because the stranger's points
  // are dropped and a pending invitation earns nothing. The activity with the higher best value
  // comes first, and users without points in it are entered with 0.
  expect(categories.slice(7).map(({ key, entries }) => [key, entries.map(({ value }) => value)])).toEqual([
    ['activity-yuruyus', [7, 2, 0]],
    ['activity-su', [5, 0, 0]],
  ]);
});

test('whoever has no points is listed without a place', () => {
  const { overall } = build([aChallenge({ Çağla: 'joined' })]);
  expect(overall.map(({ id, place }) => [id, place])).toEqual([
    ['Çağla', 1],
    ['me', undefined],
    ['Zeynep', undefined],
  ]);
});

test('equal points share a place, on everybody’s phone', () => {
  // 'me' and Zeynep have 2 points each and tie in all the counts too, so they keep the order of
  // users.
  const { overall } = build([aChallenge({ stranger: 'joined', me: 'joined', Çağla: 'completed', Zeynep: 'joined' })]);
  expect(overall.map(({ id, place }) => [id, place])).toEqual([
    ['Çağla', 1],
    ['me', 2],
    ['Zeynep', 2],
  ]);
});

// The first case was made on 4 May and earns 3 + 2 + 5. In the second, 3 May and 11 May both miss
// the week, so nothing counts. The third ends today, which lets in the creation and the joining, 3
// + 2, but its completion on 2 May stays out.
test.each([
  { made: 6, ends: -1, done: 6, score: 10, why: 'the seventh day is within the week' },
  { made: 7, ends: -1, done: 0, score: 0, why: 'made before the week and ending after it' },
  { made: 10, ends: 0, done: 8, score: 5, why: 'completed before the week' },
])('$score points: $why', ({ made, ends, done, score }) => {
  const challenge = aChallenge(
    { me: 'completed' },
    { createdAt: daysAgo(made), startAt: daysAgo(made), endAt: daysAgo(ends) },
  );
  const participants = challenge.participants.map((one) => ({ ...one, completedAt: daysAgo(done) }));
  expect(build([{ ...challenge, participants }]).overall[0]).toMatchObject({ id: 'me', score });
});

test('categories rank what is known, and never take an unknown figure for 0', () => {
  const { categories } = build([], {
    me: aWeek({ steps: [0], jumps: 40, quizPoints: 0, calories: [0, 2700, 2700], calorieGoal: 2000, sleep: [7, 0, 9] }),
    Zeynep: aWeek({ steps: [300, 200], calories: [1000], calorieGoal: 1000, sleep: [8.5] }),
    Çağla: aWeek({ steps: [500], calories: [900] }),
    stranger: aWeek({ steps: [9000] }),
  });
  const lines = categories.map(({ key, entries, withoutData }) => [
    key,
    entries.map(({ id, place, displayValue }) => `${place ?? '-'} ${id} ${displayValue}`).join(', '),
    withoutData.length,
  ]);
  // Calories of 'me' skip the day of 0: 2 × 2000 − 5400 is 1400 off. Sleep skips the night of 0 as
  // well: the mean of 7 and 9 is 8, a distance of 0, which beats Zeynep's 0.5. Empty water lists
  // add up to 0 for all three, so nobody is ranked, and quiz points of 0 count as unknown. Equal
  // steps are ordered by name.
  expect(lines).toEqual([
    ['weekly-steps', '1 Çağla 500, 1 Zeynep 500, - me 0', 0],
    ['weekly-water', '', 3],
    ['weekly-jumps', '- me 40', 2], // nobody is first among one
    ['weekly-food-basket', '', 3],
    ['weekly-calorie-balance', '1 Zeynep 0, 2 Çağla 1100, 3 me 1400', 0], // she has no goal of today
    ['weekly-sleep-balance', '1 me 8, 2 Zeynep 8.5', 1],
    ['weekly-quiz-awareness', '', 3],
  ]);
});

test('the own week takes the days of other phones, and keeps what only this one knows', () => {
  const local = aWeek({ steps: [0, 900], water: [0, 4], jumps: 5 });
  const remote = aWeek({ steps: [300, 100], water: [8, 0] });
  // Steps take the higher figure of each day, 300 and 900. Water takes the server's figure unless
  // it is 0, so 8 replaces 0 while the phone's 4 stays. The jumps come from the local week alone.
  expect(mergeOwnWeek(local, remote)).toMatchObject({ steps: [300, 900], water: [8, 4], jumps: 5 });
});
