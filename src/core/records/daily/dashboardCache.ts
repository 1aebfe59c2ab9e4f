import { getBusinessDayKey, isSameBusinessDay } from '../../day/businessDay.ts';
import { declareUserKey } from '../../store/declarations.ts';
import { changeValues } from '../../store/json.ts';
import { DAILY_ARCHIVES, type DailyArchive, withArchive } from './dailyArchives.ts';

const cacheKey = declareUserKey('VE_DASHBOARD_CACHE:');

/** A user's figures of the day in the form of the backend's read-outs. Further fields are kept as they are. */
export interface DashboardCache {
  userId: string;
  updatedAt: string;
  su: { bardak: number } | null;
  adim: { adim: number } | null;
  kalori: { gunluk_alinan: number } | null;
  uyku: { saat: number } | null;
}

/** Moves the figures of a day that is over to the archive, then changes the cache, in one write. */
async function changeCache(userId: string, change: (cache: DashboardCache | null) => DashboardCache | null) {
  const slot = { key: cacheKey(userId), initial: null };
  const [cache] = await changeValues<[DashboardCache | null, DailyArchive[]]>(
    [slot, DAILY_ARCHIVES],
    (stored, archives) => {
      if (!stored?.updatedAt || isSameBusinessDay(stored.updatedAt)) return [change(stored), archives];
      const figures = {
        water: stored.su?.bardak,
        steps: stored.adim?.adim,
        calories: stored.kalori?.gunluk_alinan,
        sleep: stored.uyku?.saat,
      };
      // A figure that the cache lacks leaves what the archive may have of it.
      const metrics = Object.fromEntries(
        Object.entries(figures).filter((entry): entry is [string, number] => Number.isFinite(entry[1])),
      );
      const dayKey = getBusinessDayKey(stored.updatedAt);
      const updatedAt = new Date().toISOString();
      return [
        change({ ...stored, su: null, adim: null, kalori: null, uyku: null, updatedAt }),
        withArchive(archives, { userId: userId.trim() || '0', dayKey, metrics, dashboardCache: stored }),
      ];
    },
  );
  return cache;
}

/** @public */
export const getDashboardCache = (userId: string) => changeCache(userId, (cache) => cache);

/** @public */
export async function saveDashboardCache(cache: DashboardCache): Promise<void> {
  await changeCache(cache.userId, () => cache);
}
