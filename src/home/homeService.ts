import { getWalkHistoryEntries } from '../core/records/activity/walkHistory.ts';
import { getCaloriesOfToday } from '../core/records/daily/dailyStats.ts';
import { getDaySteps } from '../core/records/daily/healthMetrics.ts';
import { getLocalWaterGlasses } from '../core/records/habits/waterDay.ts';
import { getUserInfo, isDemoLocalOnlyMode, resolveLocalStorageUserId } from '../core/session/session.ts';
import { isOwn } from '../core/sync/rowList.ts';
import { phone } from '../phone/index.ts';
import { greetingName, latestWalkOf } from './homeRules.ts';

// What the phone knows at once. The rest follows from `homeRefresh.ts`.

/** Whom the screen greets. */
export interface HomeUser {
  /** The id under which the user's data is stored. */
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

/** A figure that cannot be had is none. */
export const orZero = (figure: Promise<number>) => figure.then(Number, () => 0);

export async function readDayFigures(userId: string): Promise<DayFigures> {
  const [water, steps, calories] = await Promise.all([
    getLocalWaterGlasses(userId),
    getDaySteps(userId),
    orZero(getCaloriesOfToday(userId)),
  ]);
  return { water, steps, calories };
}

export const readLatestWalk = async (userId: string) =>
  latestWalkOf((await getWalkHistoryEntries()).filter(isOwn(userId)));
