import {
  getUserInfo,
  isDemoLocalOnlyMode,
  resolveLocalStorageUserId,
  writeSessionKeys,
} from '../core/session/session.ts';
import { getConsumptionEntries, getLocalTodayConsumptionSummary } from '../core/store/consumptionLog.ts';
import { getDisplayedTodayCalories, refreshDailyStats } from '../core/store/dailyStats.ts';
import { getFoodRecords } from '../core/store/foods.ts';
import { getFriendChallengesForUser, getLocalFriendChallengesForUser } from '../core/store/friendChallenges.ts';
import { getLatestHealthMetricValue } from '../core/store/healthMetrics.ts';
import { reconcileLocalUserDataToRemote } from '../core/store/reconciliation.ts';
import { isOwn } from '../core/store/rowList.ts';
import { getWalkHistoryEntries, getWalkHistoryForUser } from '../core/store/walkHistory.ts';
import { getLocalWaterGlasses, getWaterGlasses } from '../core/store/waterDay.ts';
import { baslatSaglikVeriSenkronizasyonu, getDailySteps, getSleepData } from '../device/health/dailySteps.ts';
import { readLastPendingBurnEntry, readPendingBurnQueue, readTodayEatenFoods } from '../nutrition/burnQueue.ts';
import {
  type FoodRow,
  firstOfEachId,
  foodRecordRow,
  isFoodOf,
  isFoodOfToday,
  type PendingBurnEntry,
  pendingBurns,
} from '../nutrition/burnRules.ts';
import { phone } from '../phone/index.ts';
import { greetingName, latestWalkOf } from './homeRules.ts';

/** Whom the screen greets. */
export interface HomeUser {
  /** The id under which the user's data lies on the phone. */
  id: string;
  name: string;
  isDemo: boolean;
  avatar: string;
  country: string;
}

export async function readHomeUser(): Promise<HomeUser> {
  const [user, stored] = await Promise.all([
    getUserInfo(),
    phone.store.getMany(['userName', 'userEmail', 'userAvatarEmoji', 'userCountry']).catch(() => []),
  ]);
  const [userName, userEmail, avatar, country] = [0, 1, 2, 3].map((i) => (stored[i] ?? '').trim());
  const id = await resolveLocalStorageUserId(user, user.id);
  return {
    id,
    name: greetingName(user.name, userName ?? '', userEmail ?? '', user.email),
    isDemo: await isDemoLocalOnlyMode(user),
    avatar: avatar || '🏃',
    country: country || 'Turkiye',
  };
}

/** The figures of the day. */
export interface DayFigures {
  /** Glasses. */
  water: number;
  steps: number;
  /** kcal eaten. */
  calories: number;
}

const orZero = (figure: Promise<number>) => figure.then(Number, () => 0);

/** What the phone knows at once. */
export async function readDayFigures(userId: string): Promise<DayFigures> {
  const [water, steps, calories] = await Promise.all([
    getLocalWaterGlasses(userId),
    getLatestHealthMetricValue(userId, 'steps'),
    orZero(getDisplayedTodayCalories(userId)),
  ]);
  return { water, steps: Math.max(0, steps ?? 0), calories };
}

/** The same after asking the phone's sensors and the user's other phones. */
export async function refreshDayFigures(userId: string): Promise<DayFigures> {
  await baslatSaglikVeriSenkronizasyonu();
  const [deviceSteps, water] = await Promise.all([
    orZero(getDailySteps()),
    getWaterGlasses(userId),
    orZero(getSleepData()), // stores last night's sleep when the phone has a longer one
    refreshDailyStats(userId),
  ]);
  const known = await readDayFigures(userId);
  return { ...known, water, steps: Math.max(known.steps, deviceSteps) };
}

export const readLatestWalk = async (userId: string) =>
  latestWalkOf((await getWalkHistoryEntries()).filter(isOwn(userId)));

/** Sends what the backend lacks, then takes up the walks of the user's other phones. */
export async function refreshLatestWalk(userId: string) {
  await writeSessionKeys([['userId', userId]]).catch(() => {});
  await reconcileLocalUserDataToRemote(userId).catch(() => {});
  return latestWalkOf(await getWalkHistoryForUser(userId));
}

export { getFriendChallengesForUser as refreshChallenges, getLocalFriendChallengesForUser as readChallenges };

const softly = <T>(rows: Promise<T[]>): Promise<T[]> => rows.catch(() => []);

/** The foods of today that still have calories to walk off. */
export async function readPendingBurns(userId: string): Promise<PendingBurnEntry[]> {
  const [eaten, queued, summary, last, logged, foods, walks] = await Promise.all([
    readTodayEatenFoods(),
    readPendingBurnQueue(),
    softly(getLocalTodayConsumptionSummary(userId).then(({ entries }) => entries)),
    readLastPendingBurnEntry(),
    softly(getConsumptionEntries()),
    softly(getFoodRecords()),
    softly(getWalkHistoryEntries()),
  ]);
  const isMine = isFoodOf(userId);
  const own = (rows: FoodRow[]) => rows.filter((row) => isFoodOfToday(row) && isMine(row));
  const saved = foods.filter((food) => food.source === 'member' && isMine(food));
  const rows = [
    ...own(eaten),
    ...own(queued),
    ...summary,
    ...own(last ? [last] : []),
    ...own(logged),
    ...own(saved.map((food) => foodRecordRow(food, userId))),
  ];
  return pendingBurns(firstOfEachId(rows), walks.filter(isOwn(userId)));
}
