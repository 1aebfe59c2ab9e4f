import { DEMO_EMAIL, DEMO_LOCAL_STORAGE_USER_ID, isAccountId } from '../../../shared/demoUser.ts';
import { hasConfiguredApiUrl } from '../../config/config.ts';
import { getUserInfo, isDemoLocalOnlyMode } from '../../session/session.ts';
import { type Entry, fetchForUser, fieldsOf } from '../../sync/remote.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { getCachedBodyMetrics } from '../body/bodyMetrics.ts';
import { getCalorieBank } from '../nutrition/calorieBank.ts';
import {
  type DailyWellnessSummary,
  getDailyWellnessSummaryCache,
  mergeDailyWellnessSummaryCache,
} from './dailySummary.ts';
import { getDaySteps, getLatestHealthMetricValue } from './healthMetrics.ts';

/** Today's figures. */
export interface DailyStats {
  /** Steps. */
  adim: number;
  /** Glasses of water. */
  su: number;
  /** kcal taken in. */
  kalori: number;
  /** Hours of sleep. */
  uyku: number;
}

/** Today's figures beside their targets. */
export interface DailyProgress extends Omit<DailyStats, 'uyku'> {
  hedefAdim: number;
  hedefSu: number;
  hedefKalori: number;
}

export interface ServiceUserData {
  id: string;
  name: string;
  email: string;
  /** kg, 0 when not known. */
  kilo: number;
  /** cm, 0 when not known. */
  boy: number;
}

/** The result when there is no user and nothing to show. `durum` tells it from data. */
export interface ServiceError {
  durum: false;
  mesaj: string;
}

/** The user meant: the one given, else the signed-in one, else the demo user. */
async function resolveServiceUserId(userId?: string): Promise<string> {
  const given = String(userId ?? '').trim();
  // A caller may have turned a missing id into text.
  if (isAccountId(given) && given !== 'undefined' && given !== 'null') return given;
  return (await getUserInfo()).id.trim() || DEMO_LOCAL_STORAGE_USER_ID;
}

/** The highest value that any source has of each figure. The calorie bank is always the current user's. */
async function readToday(userId: string): Promise<{ figures: DailyStats; summary: DailyWellnessSummary }> {
  const latest = async (metric: string) => (await getLatestHealthMetricValue(userId, metric)) ?? 0;
  const [summary, steps, water, calories, sleep, eaten] = await Promise.all([
    getDailyWellnessSummaryCache(userId),
    getDaySteps(userId),
    latest('water'),
    latest('calories'),
    latest('sleep'),
    getCalorieBank().then(
      (bank) => bank.consumedToday,
      () => 0,
    ),
  ]);
  const figures = {
    adim: steps,
    su: Math.max(summary.water, water),
    kalori: Math.max(summary.calories, calories, eaten),
    uyku: Math.max(summary.sleep, sleep),
  };
  return { figures, summary };
}

/** The names of the summary's fields in the backend's replies. */
const REPLY_FIELDS = {
  steps: 'adim',
  water: 'su',
  calories: 'kalori',
  sleep: 'uyku',
  stepTarget: 'hedefAdim',
  waterTarget: 'hedefSu',
  calorieTarget: 'hedefKalori',
} as const;
type Field = keyof typeof REPLY_FIELDS;

/**
 * Merges the backend's figures into the summary, after the caller has its result. Fields that the reply lacks stay, and
 * so do those that still wait to be sent or have changed since the request.
 */
async function refreshInBackground(userId: string, reader: string): Promise<void> {
  const before = await getDailyWellnessSummaryCache(userId);
  // The request names the day, because the phone and the backend do not reach midnight at the same moment.
  const path = `/${reader}.php?${new URLSearchParams({ user_id: userId, day_key: before.dayKey })}`;
  const reply = await fetchForUser<Entry>(userId, path, `[DailyStats] ${reader}:`);
  if (!reply) return;
  const { optionalCount } = fieldsOf(reply);
  const unsent = new Set(
    (await getSyncQueue())
      .filter(({ payload }) => payload.userId === userId)
      .map(({ entity, payload }) => (entity === 'calorie_goal' ? 'calorieTarget' : payload.metric)),
  );
  await mergeDailyWellnessSummaryCache(userId, (current) => {
    const hasChanged = (field: Field) =>
      current.dayKey === before.dayKey &&
      current[field] === before[field] &&
      !unsent.has(field) &&
      optionalCount(REPLY_FIELDS[field]) !== undefined;
    const news = (Object.keys(REPLY_FIELDS) as Field[]).filter(hasChanged);
    return Object.fromEntries(news.map((field) => [field, optionalCount(REPLY_FIELDS[field])]));
  });
}

/** Merges what the user's other phones have sent today. */
export const refreshDailyStats = (userId: string): Promise<void> =>
  refreshInBackground(userId, 'get_daily_stats').catch(() => {});

/**
 * Returns the figures, or the error when there is neither a user nor a figure. For an account they are refreshed in the
 * background.
 */
async function answer<T extends object>(userId: string, reader: string, figures: T, isEmpty: boolean, mesaj: string) {
  if (await isDemoLocalOnlyMode()) return figures;
  if (isAccountId(userId) && hasConfiguredApiUrl()) {
    refreshInBackground(userId, reader).catch(() => {});
    return figures;
  }
  return isEmpty ? ({ durum: false, mesaj } satisfies ServiceError) : figures;
}

/** How the user is doing today. @public */
export async function getDailyStats(userId?: string): Promise<DailyStats | ServiceError> {
  const id = await resolveServiceUserId(userId);
  const { figures } = await readToday(id);
  const isEmpty = Object.values(figures).every((figure) => figure === 0);
  const mesaj = 'Günlük istatistik için geçerli kullanıcı bulunamadı.';
  return answer(id, 'get_daily_stats', figures, isEmpty, mesaj);
}

/** The same with the targets. */
export async function getGunlukVeriler(userId?: string): Promise<DailyProgress | ServiceError> {
  const id = await resolveServiceUserId(userId);
  const { figures, summary } = await readToday(id);
  const { adim, su, kalori } = figures;
  const progress: DailyProgress = {
    adim,
    hedefAdim: summary.stepTarget,
    su,
    hedefSu: summary.waterTarget,
    kalori,
    hedefKalori: summary.calorieTarget,
  };
  const mesaj = 'Günlük veriler için geçerli kullanıcı bulunamadı.';
  return answer(id, 'get_gunluk_veriler', progress, adim + su + kalori === 0, mesaj);
}

/** The kcal to show as taken in today by the user whose data is stored under this id. */
export const getCaloriesOfToday = async (id: string): Promise<number> => (await readToday(id)).figures.kalori;

/** The same for the user meant. @public */
export const getDisplayedTodayCalories = async (userId?: string): Promise<number> =>
  getCaloriesOfToday(await resolveServiceUserId(userId));

/** Whom the figures belong to. @public */
export async function getUserData(userId?: string): Promise<ServiceUserData | ServiceError> {
  if (await isDemoLocalOnlyMode()) {
    return { id: DEMO_LOCAL_STORAGE_USER_ID, name: 'Demo Kullanici', email: DEMO_EMAIL, kilo: 78, boy: 176 };
  }
  const id = await resolveServiceUserId(userId);
  if (!isAccountId(id)) return { durum: false, mesaj: 'Kullanıcı verisi için geçerli kullanıcı bulunamadı.' };
  const [user, body] = await Promise.all([getUserInfo(), getCachedBodyMetrics(id).catch(() => null)]);
  return {
    id,
    name: user.name || 'Velmora Uyesi',
    email: user.email,
    kilo: Number(body?.currentWeight) || 0,
    boy: Number(body?.heightCm) || 0,
  };
}
