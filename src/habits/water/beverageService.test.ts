/*
 * Runs the drinks service on a store in memory with a clock moved by hand, and follows a drink
 * from the log to the calorie metric, the calorie bank and the day's summary. The service recounts
 * 900 ms after the last change, so most checks depend on how far the time was advanced. Only the
 * reminder refresh is mocked; it comes at the end of a recount, so its calls tell how many
 * recounts ran.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { getLatestHealthMetricSnapshot } from '../../core/records/daily/healthMetrics.ts';
import { getLocalDailyMetricTrend } from '../../core/records/daily/metricTrend.ts';
import { getCalorieBank } from '../../core/records/nutrition/calorieBank.ts';
import { saveConsumptionEntry } from '../../core/records/nutrition/consumptionLog.ts';
import { aMeal } from '../../core/records/testing.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import {
  changeBeverage,
  finishDrinkCalories,
  readBeverages,
  restoreBeverage,
  saveCustomDrink,
} from './beverageService.ts';

/**
 * Vitest moves vi.mock above the imports, so the function it uses has to be created in vi.hoisted
 * to exist by then.
 */
const refreshReminders = vi.hoisted(() => vi.fn());
vi.mock('../../device/reminders/refreshDailyWellnessReminders.ts', () => ({
  refreshDailyWellnessReminders: refreshReminders,
}));

const USER = '0';
/**
 * Searches both lists, because a cleared drink is found among the hidden ones.
 */
const ayran = async () => {
  const { rows, hidden } = await readBeverages(USER);
  return [...rows, ...hidden].find(({ id }) => id === 'ayran') as (typeof rows)[0];
};
const change = async (action: Parameters<typeof changeBeverage>[2]) => changeBeverage(USER, await ayran(), action);
const calories = async () => (await getLatestHealthMetricSnapshot(USER, 'calories'))?.value;

beforeEach(() => {
  // Months count from 0, so this is noon on 28 March.
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12) });
  phone.store = memoryStore();
  refreshReminders.mockClear();
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => vi.useRealTimers();
});

test('several drinks in a row are counted up once, with the meals of the day', async () => {
  await saveConsumptionEntry(aMeal({ userId: USER, calories: 350 }));
  for (let i = 0; i < 3; i += 1) {
    // Shorter than the 900 ms delay, so each further drink restarts the timer before it can fire.
    await vi.advanceTimersByTimeAsync(400);
    await change('add');
  }
  await change('remove');
  expect(await ayran()).toMatchObject({ count: 2, totalCalories: 136 });
  await vi.advanceTimersByTimeAsync(899);
  expect(await calories()).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1);
  // Nobody awaits the recount that the timer starts, so the test waits for its last step; by then
  // the calories have been shared.
  await vi.waitFor(() => expect(refreshReminders).toHaveBeenCalledExactlyOnceWith(USER));
  // 350 from the meal and 2 × 68 from the ayran.
  expect(await calories()).toBe(486);
  expect(await getCalorieBank()).toMatchObject({ consumedToday: 486, dailyTarget: 2000 });
  expect(await getDailyWellnessSummaryCache(USER)).toMatchObject({ calories: 486 });
});

test('whoever leaves the screen finds the calories counted', async () => {
  await change('add');
  // Counts at once and clears the timer, which is why the 2000 ms below bring no second refresh.
  await finishDrinkCalories();
  expect(await calories()).toBe(68);
  await vi.advanceTimersByTimeAsync(2000);
  expect(refreshReminders).toHaveBeenCalledTimes(1);
});

test('a drink taken off the list loses today’s entries and comes back empty: when asked for, or the next day', async () => {
  const isListed = async () => (await readBeverages(USER)).rows.some(({ id }) => id === 'ayran');
  await change('add');
  await change('add');
  await change('clear');
  expect([await isListed(), (await ayran()).count]).toEqual([false, 0]);
  await restoreBeverage(USER, 'ayran');
  expect(await isListed()).toBe(true);
  await change('clear');
  // Hidden ids are stored with their day, so after midnight they no longer apply, though nothing
  // has removed them.
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(await isListed()).toBe(true);
});

test('a drink of their own that somebody took off the list is there again once they add it again', async () => {
  const add = () => saveCustomDrink(USER, { title: 'Ihlamur', amountLabel: '1 bardak', calories: 2, emoji: '🍵' });
  const listed = async () => (await readBeverages(USER)).rows.filter(({ title }) => title === 'Ihlamur');
  await add();
  for (const drink of await listed()) await changeBeverage(USER, drink, 'clear');
  expect(await listed()).toEqual([]);
  // Saving restores the id of the drink with this title; otherwise today's hidden entry would keep
  // it off the list.
  await add();
  expect(await listed()).toMatchObject([{ count: 0 }]);
});

test.each([
  { drinksAfter: 0, why: 'the last one of the day' },
  { drinksAfter: 1, why: 'the next one follows at once' },
])('a drink in the last second before midnight counts for its own day: $why', async ({ drinksAfter }) => {
  // Midnight is 300 ms away, so the 900 ms timer of these two drinks runs out on the next day.
  vi.setSystemTime(new Date(2026, 2, 28, 23, 59, 59, 700));
  await change('add');
  await change('add');
  await vi.advanceTimersByTimeAsync(500);
  // A change on the new day makes the service count the waiting one first, at the time of its own
  // day. Without it, the timer does the same when it fires.
  if (drinksAfter) await change('add');
  await vi.advanceTimersByTimeAsync(1000);
  const days = await getLocalDailyMetricTrend(USER, 'calories', 2);
  // The earlier day comes first: 2 × 68 = 136, then 0 or 68 for the day after.
  expect(days.map(({ value }) => value)).toEqual([136, 68 * drinksAfter]);
  const { consumedToday, history } = await getCalorieBank();
  expect(consumedToday).toBe(68 * drinksAfter);
  expect(history).toContainEqual(expect.objectContaining({ dayKey: '2026-03-28', consumed: 136 }));
});
