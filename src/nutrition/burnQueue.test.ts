import { afterEach, expect, test, vi } from 'vitest';
import { saveWalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import { saveBodyMetricsSnapshot } from '../core/records/body/bodyMetrics.ts';
import { saveConsumptionEntry } from '../core/records/nutrition/consumptionLog.ts';
import { aMeal } from '../core/records/testing.ts';
import { readBurn, readPendingBurns } from './burnQueue.ts';

afterEach(() => vi.useRealTimers());

test('only the user’s own foods of today wait, less what a burn walk has taken off', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 3, 12), toFake: ['Date'] });
  await saveConsumptionEntry(aMeal({ title: 'Yesterday' }));
  vi.setSystemTime(new Date(2026, 4, 4, 12));
  await saveConsumptionEntry(aMeal({ title: 'Of another user', userId: '8' }));
  const [meal] = await saveConsumptionEntry(aMeal({ title: 'Pide', calories: 500 }));
  const walk = { id: 'w', userId: '7', tarih: new Date().toISOString(), adim: 4000, mesafe: 3, sure: 40 };
  await saveWalkHistoryEntry({
    ...walk,
    walkMode: 'burn-food',
    gida: 'Pide',
    consumptionEntryId: meal?.id,
    yakilanKalori: 200,
  });

  expect(await readPendingBurns('7')).toMatchObject([{ title: 'Pide', remainingCalories: 300 }]);
  vi.setSystemTime(new Date(2026, 4, 5, 0, 10));
  expect(await readPendingBurns('7')).toEqual([]);
  expect(await readBurn('7', meal?.id ?? '')).toMatchObject({ remainingCalories: 300 });
});

test('nothing waits for who has nothing to lose', async () => {
  await saveBodyMetricsSnapshot('0', { heightCm: '165', currentWeight: '42' });
  expect(await readPendingBurns('0')).toBeNull();
});
