import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { STANDARD_TARGET } from '../../core/records/nutrition/calorieBankRules.ts';
import type { FriendChallenge } from '../../core/records/social/friendChallenges.ts';
import { mean, sum } from '../../shared/numbers.ts';
import { rankOf } from '../../shared/ranking.ts';
import { CHALLENGE_POINTS, hasCompleted, hasJoined } from '../challenges/challengeRules.ts';

export interface AllowedUser {
  id: string;
  name: string;
  isCurrentUser: boolean;
}

export interface WeeklyOverallRow extends AllowedUser {
  place?: number;
  score: number;
  createdCount: number;
  joinedCount: number;
  completedCount: number;
}

/** What is known of a user's last 7 days. The lists hold one figure a day, oldest first. */
export interface WeekFigures {
  steps: number[];
  water: number[];
  calories: number[];
  sleep: number[];
  calorieGoal?: number;
  /** Totals of the week. Games stay on the player's phone, so a friend has none. */
  jumps?: number;
  basketPoints?: number;
  quizPoints?: number;
}

export interface WeeklyCategoryEntry extends AllowedUser {
  /** What is ranked. In the two balance categories the distance from the ideal. */
  value: number;
  /** What is shown. */
  displayValue: number;
  place?: number;
}

export interface WeeklyCategory {
  key: string;
  /** Set in the rankings of challenge points. */
  activityType?: string;
  /** Best first. */
  entries: WeeklyCategoryEntry[];
  /** Those of whom nothing is known: they have no place. */
  withoutData: AllowedUser[];
}

export interface WeeklyLeaderboardBundle {
  overall: WeeklyOverallRow[];
  categories: WeeklyCategory[];
}

const DAYS = 7;
const IDEAL_SLEEP_HOURS = 8;

/** Today and the six local days before it. */
export function daysOfLastWeek(now: Date): Set<string> {
  const dayBefore = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, 12);
  return new Set(Array.from({ length: DAYS }, (_, i) => getBusinessDayKey(dayBefore(i))));
}

/** Returns the test whether a time falls on one of them. */
function withinLastWeek(now: Date): (time: string | undefined) => boolean {
  const keys = daysOfLastWeek(now);
  return (time) => Boolean(time) && keys.has(getBusinessDayKey(time));
}

interface Gain {
  userId: string;
  activityType: string;
  reason: keyof typeof CHALLENGE_POINTS;
}

/** Everything that earned points in the challenges that were made, began or ended within the week. */
function weeklyGains(challenges: FriendChallenge[], now: Date): Gain[] {
  const isWithinLastWeek = withinLastWeek(now);
  return challenges.flatMap(({ createdAt, startAt, endAt, creatorUserId, participants, activityType }): Gain[] => {
    if (![createdAt, startAt, endAt].some(isWithinLastWeek)) return [];
    const gain = (reason: Gain['reason']) => (one: { userId: string }) => ({
      userId: one.userId,
      activityType,
      reason,
    });
    const finishers = participants.filter(
      (one) => hasCompleted(one) && isWithinLastWeek(one.completedAt || endAt || createdAt),
    );
    return [
      gain('created')({ userId: creatorUserId }),
      ...participants.filter(hasJoined).map(gain('joined')),
      ...finishers.map(gain('completed')),
    ];
  });
}

const pointsOf = (gains: Gain[] = []) => sum(gains.map(({ reason }) => CHALLENGE_POINTS[reason]));
const byUser = (gains: Gain[]) => Map.groupBy(gains, ({ userId }) => userId);

/** Equal rows keep the users' order. */
function rankOverall(users: AllowedUser[], gains: Gain[]): WeeklyOverallRow[] {
  const gainsOf = byUser(gains);
  return users
    .map((user) => {
      const own = gainsOf.get(user.id) ?? [];
      const count = (wanted: Gain['reason']) => own.filter(({ reason }) => reason === wanted).length;
      return {
        ...user,
        score: pointsOf(own),
        createdCount: count('created'),
        joinedCount: count('joined'),
        completedCount: count('completed'),
      };
    })
    .sort(
      (a, b) =>
        b.score - a.score ||
        b.completedCount - a.completedCount ||
        b.joinedCount - a.joinedCount ||
        b.createdCount - a.createdCount,
    )
    .map((row, _, rows) => ({ ...row, place: rankOf('score', row, rows) }));
}

type Reading = Pick<WeeklyCategoryEntry, 'value' | 'displayValue'> | undefined;
const plain = (value: number | undefined): Reading =>
  value === undefined ? undefined : { value, displayValue: value };

/** Over the days with a meal: a day without one was not fasted. Without a goal of today the standard one counts. */
function calorieBalance({ calories, calorieGoal = STANDARD_TARGET }: WeekFigures): Reading {
  const eaten = calories.filter((kcal) => kcal > 0);
  return eaten.length > 0 ? plain(Math.abs(eaten.length * calorieGoal - sum(eaten))) : undefined;
}

function sleepBalance({ sleep }: WeekFigures): Reading {
  const hours = mean(sleep.filter((night) => night > 0));
  return hours === null ? undefined : { value: Math.abs(IDEAL_SLEEP_HOURS - hours), displayValue: hours };
}

const FIXED_CATEGORIES: { key: string; read: (week: WeekFigures) => Reading; ascending?: true }[] = [
  { key: 'weekly-steps', read: (week) => plain(sum(week.steps)) },
  { key: 'weekly-water', read: (week) => plain(sum(week.water)) },
  { key: 'weekly-jumps', read: (week) => plain(week.jumps) },
  { key: 'weekly-food-basket', read: (week) => plain(week.basketPoints) },
  { key: 'weekly-calorie-balance', read: calorieBalance, ascending: true },
  { key: 'weekly-sleep-balance', read: sleepBalance, ascending: true },
  { key: 'weekly-quiz-awareness', read: (week) => plain(week.quizPoints || undefined) },
];

const names = new Intl.Collator('tr');

function buildCategory(
  key: string,
  users: AllowedUser[],
  read: (userId: string) => Reading,
  ascending = false,
): WeeklyCategory {
  const known = users.flatMap((user) => {
    const reading = read(user.id);
    return reading ? [{ ...user, ...reading }] : [];
  });
  // Totals that are all 0 rank nobody. A distance of 0 is the best there is.
  const sorted = (ascending || known.some(({ value }) => value > 0) ? known : []).sort(
    (a, b) => (ascending ? a.value - b.value : b.value - a.value) || names.compare(a.name, b.name),
  );
  const placeOf = (entry: (typeof sorted)[number]) =>
    ascending ? 1 + sorted.findIndex(({ value }) => value === entry.value) : rankOf('value', entry, sorted);
  // Nobody is first among one: friends' games, say, are not known here.
  const entries = sorted.map((entry) => ({ ...entry, place: sorted.length > 1 ? placeOf(entry) : undefined }));
  return { key, entries, withoutData: users.filter(({ id }) => !entries.some((entry) => entry.id === id)) };
}

export interface LeaderboardSources {
  /** The current user first. Nobody else is ranked. */
  users: AllowedUser[];
  challenges: FriendChallenge[];
  /** By user id. */
  weeks: Map<string, WeekFigures>;
}

export function buildWeeklyLeaderboard(
  { users, challenges, weeks }: LeaderboardSources,
  now: Date,
): WeeklyLeaderboardBundle {
  const allowed = new Set(users.map(({ id }) => id));
  const gains = weeklyGains(challenges, now).filter(({ userId }) => allowed.has(userId));
  const fixed = FIXED_CATEGORIES.map(({ key, read, ascending }) => {
    const readUser = (id: string) => {
      const week = weeks.get(id);
      return week && read(week);
    };
    return buildCategory(key, users, readUser, ascending);
  });
  const activities = [...Map.groupBy(gains, ({ activityType }) => activityType)]
    .map(([activityType, ofType]) => {
      const gainsOf = byUser(ofType);
      const key = `activity-${activityType.toLowerCase()}`;
      return { ...buildCategory(key, users, (id) => plain(pointsOf(gainsOf.get(id)))), activityType };
    })
    .sort((a, b) => (b.entries[0]?.value ?? 0) - (a.entries[0]?.value ?? 0));
  return { overall: rankOverall(users, gains), categories: [...fixed, ...activities] };
}

/** The phone's own week, with the days that the server has from the user's other phones. */
export function mergeOwnWeek(local: WeekFigures, remote: WeekFigures | undefined): WeekFigures {
  if (!remote) return local;
  const merged = (metric: 'water' | 'calories' | 'sleep') =>
    local[metric].map((value, day) => remote[metric][day] || value);
  return {
    ...local,
    steps: local.steps.map((value, day) => Math.max(value, remote.steps[day] ?? 0)), // the phone counts walks too
    water: merged('water'),
    calories: merged('calories'),
    sleep: merged('sleep'),
    calorieGoal: remote.calorieGoal ?? local.calorieGoal,
  };
}
