import { getRecordDay } from '../../core/day/businessDay.ts';
import { type DayMetric, getLocalDayTrend } from '../../core/records/daily/dayTrends.ts';
import { refreshGameRounds } from '../../core/records/games/gameSessions.ts';
import { kullaniciQuizOzetiniGetir, quizOturumlariniGetir } from '../../core/records/games/quizSessions.ts';
import { getLocalCalorieGoal } from '../../core/records/nutrition/calorieGoal.ts';
import {
  getFriendChallengesForUser,
  getLocalFriendChallengesForUser,
} from '../../core/records/social/friendChallenges.ts';
import { getFriendLinks, getLocalActiveFriends } from '../../core/records/social/friends.ts';
import { getFriendWeeks, saveFriendWeeks } from '../../core/records/social/friendWeeks.ts';
import { getCurrentUser, type UserInfo } from '../../core/session/session.ts';
import { endpoint, fetchForUser, inTime } from '../../core/sync/remote.ts';
import { logErrors } from '../../shared/async.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { sum } from '../../shared/numbers.ts';
import { memberName } from '../friends/friendService.ts';
import { readGameTotals } from '../gameFigures.ts';
import {
  buildWeeklyLeaderboard,
  daysOfLastWeek,
  type LeaderboardSources,
  mergeOwnWeek,
  type WeekFigures,
  type WeeklyLeaderboardBundle,
  type WeeklyOverallRow,
} from './leaderboardRules.ts';

type RemoteWeek = WeekFigures & { userId: string };

async function readOwnWeek(userId: string): Promise<WeekFigures> {
  const lastWeek = daysOfLastWeek(new Date());
  const trend = async (metric: DayMetric) => (await getLocalDayTrend(userId, metric, 7)).map(({ value }) => value);
  const [steps, water, calories, sleep, goal, { jumps, basketPoints }, quizzes] = await Promise.all([
    trend('steps'),
    trend('water'),
    trend('calories'),
    trend('sleep'),
    getLocalCalorieGoal(userId),
    readGameTotals(userId, (day) => lastWeek.has(day)),
    quizOturumlariniGetir(userId),
  ]);
  const finished = quizzes.filter(
    (quiz) => quiz.tamamlandiMi && lastWeek.has(getRecordDay(quiz, quiz.bitisTarihi || quiz.baslamaTarihi)),
  );
  const quizPoints = sum(finished.map(({ kazanilanPuan }) => Math.max(0, kazanilanPuan)));
  return { steps, water, calories, sleep, calorieGoal: goal.value, jumps, basketPoints, quizPoints };
}

async function readCircle(user: UserInfo): Promise<Omit<LeaderboardSources, 'weeks'>> {
  const [friends, challenges] = await Promise.all([
    getLocalActiveFriends(user.id),
    getLocalFriendChallengesForUser(user.id),
  ]);
  const users = [
    { id: user.id, name: memberName(user), isCurrentUser: true },
    ...friends.map((link) => ({ id: link.friendUserId, name: link.friendName, isCurrentUser: false })),
  ];
  return { users, challenges };
}

/** From the phone alone: everybody's challenge points, the user's own figures, and the friends' as last fetched today. */
export async function readLeaderboard(user: UserInfo): Promise<LeaderboardSources> {
  const [circle, own, friends] = await Promise.all([
    readCircle(user),
    logErrors('[Leaderboard] own figures not read:', readOwnWeek(user.id)),
    getFriendWeeks<RemoteWeek>(user.id),
  ]);
  const weeks = new Map<string, WeekFigures>(friends.map((week) => [week.userId, week]));
  return { ...circle, weeks: own ? weeks.set(user.id, own) : weeks };
}

/** Fetches friends and challenges into the store. Returns the figures of the user and the friends; null offline. */
export async function refreshLeaderboard({ id }: UserInfo): Promise<RemoteWeek[] | null> {
  if (!isAccountId(id)) return [];
  const path = endpoint('health_metric', 'friends', { user_id: id });
  const [reply] = await Promise.all([
    fetchForUser<{ data?: RemoteWeek[] }>(id, path, '[Leaderboard] figures not fetched:'),
    getFriendLinks(id),
    getFriendChallengesForUser(id),
    logErrors('[Leaderboard] games not fetched:', Promise.all([refreshGameRounds(id), kullaniciQuizOzetiniGetir(id)])),
  ]);
  if (!reply?.data) return null;
  await logErrors('[Leaderboard] figures not kept:', saveFriendWeeks(id, reply.data));
  return reply.data;
}

export function toBundle(local: LeaderboardSources, remote?: RemoteWeek[] | null): WeeklyLeaderboardBundle {
  const fetched = new Map<string, WeekFigures>(remote?.map((week) => [week.userId, week]));
  const weeks = new Map([...local.weeks, ...fetched]);
  const userId = local.users[0]?.id ?? '';
  const own = local.weeks.get(userId);
  if (own) weeks.set(userId, mergeOwnWeek(own, fetched.get(userId)));
  return buildWeeklyLeaderboard({ ...local, weeks }, new Date());
}

/** The current user's leaderboard, after a short wait for the server. @public */
export async function getWeeklyLeaderboardBundle(): Promise<WeeklyLeaderboardBundle> {
  const user = await getCurrentUser();
  const remote = await inTime(refreshLeaderboard(user));
  return toBundle(await readLeaderboard(user), remote);
}

/** The overall ranking from the phone alone. It reads no health records. */
export const getLocalWeeklyOverall = async (user: UserInfo): Promise<WeeklyOverallRow[]> =>
  toBundle({ ...(await readCircle(user)), weeks: new Map() }).overall;
