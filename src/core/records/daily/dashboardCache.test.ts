import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { getDailyArchives, upsertDailyArchive } from './dailyArchives.ts';
import { getDashboardCache, saveDashboardCache } from './dashboardCache.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 23), toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
});

test('yesterday’s cache goes to the archive of its day, whole and as figures, and today begins without any', async () => {
  expect(await getDashboardCache('7')).toBeNull();
  const updatedAt = new Date().toISOString();
  const cache = { userId: '7', updatedAt, su: { bardak: 6 }, adim: null, kalori: null, uyku: { saat: 7 }, podium: 2 };
  await saveDashboardCache(cache);
  expect(await getDashboardCache('7')).toEqual(cache);

  await upsertDailyArchive({ userId: '7', dayKey: '2026-03-28', metrics: { steps: 8000, water: 5 } });
  vi.setSystemTime(new Date(2026, 2, 29, 7));
  expect(await getDashboardCache('7')).toMatchObject({ su: null, uyku: null, podium: 2 });
  await getDashboardCache('7');
  expect(await getDailyArchives()).toMatchObject([
    { userId: '7', dayKey: '2026-03-28', metrics: { steps: 8000, water: 6, sleep: 7 }, dashboardCache: cache },
  ]);
});
