import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { saveBodyMetricsSnapshot } from '../core/records/body/bodyMetrics.ts';
import { getLocalVelmoraScore } from '../core/records/daily/scoreLedger.ts';
import { getCalorieBank } from '../core/records/nutrition/calorieBank.ts';
import { getLocalCalorieGoal, saveCalorieGoal } from '../core/records/nutrition/calorieGoal.ts';
import { phone } from '../phone/index.ts';
import { memoryStore } from '../phone/testing.ts';
import { readCalorieBasket, saveCalorieTarget, shownIdeas, syncCalorieVault } from './calorieBasket.ts';

vi.mock('../device/reminders/refreshDailyWellnessReminders.ts');

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 12), toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => void vi.useRealTimers());

const points = async () => (await getLocalVelmoraScore('0')).breakdown.nutrition;

test('a new day in the basket is awarded once, also when two screens synchronise at the same time', async () => {
  await syncCalorieVault('0');
  vi.setSystemTime(new Date(2026, 4, 5, 12));
  await Promise.all([syncCalorieVault('0'), syncCalorieVault('0')]);
  expect((await getCalorieBank()).history).toHaveLength(2);
  expect(await points()).toBe(1000);
});

test('who has nothing to lose saves no calories and earns nothing for it', async () => {
  await saveBodyMetricsSnapshot('0', { heightCm: '165', currentWeight: '42' });
  await syncCalorieVault('0');
  vi.setSystemTime(new Date(2026, 4, 5, 12));
  await syncCalorieVault('0');
  expect([await points(), (await readCalorieBasket('0')).bank]).toEqual([0, null]);
});

test('a higher target earns nothing: saved during a synchronisation, again and again, or on another phone', async () => {
  await syncCalorieVault('0');
  for (const kcal of [7500, 1000, 7000]) {
    await Promise.all([saveCalorieTarget('0', kcal), syncCalorieVault('0')]);
    await syncCalorieVault('0');
  }
  await saveCalorieGoal('0', 7400);
  await syncCalorieVault('0');
  expect((await getCalorieBank()).savedCalories).toBe(7400);
  expect(await points()).toBe(0);
});

test('a target of 0 is refused', async () => {
  await saveCalorieTarget('0', 1800);
  expect(await saveCalorieTarget('0', 0)).toBe(false);
  expect((await getLocalCalorieGoal('0')).value).toBe(1800);
});

test.each([
  [0, 3],
  [200, 1],
  [450, 4],
  [1200, 6],
])('%i saved kcal show %i ideas', (saved, count) => {
  expect(shownIdeas(saved)).toHaveLength(count);
});
