/*
 * Runs the food list against an in-memory store and a clock that stands still, so ids, dates and
 * order are known. Each test saves foods on top of the two built-in ones, then reads them back by
 * barcode, by user or as a whole list. The sync queue is read as well, since a save both stores
 * and queues.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import {
  deleteFoodRecord,
  type FoodRecord,
  findFoodByBarcode,
  getFoodRecords,
  getFoodsFor,
  saveFoodRecord,
} from './foods.ts';

const aFood = (food: Partial<FoodRecord> = {}) => ({
  barcode: ' 8690504030012 ',
  name: 'Yulaf',
  amount: '1 adet',
  calories: 200,
  fat: 6,
  sugar: 8,
  protein: 5,
  source: 'member' as const,
  ...food,
});

beforeEach(() => {
  // Timers stay real. The 28th of March is later than the built-in foods' 17th, so a saved food
  // counts as newer.
  vi.useFakeTimers({ now: new Date(2026, 2, 28), toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
});

test('of several foods with one barcode the newest is found, and one is sent', async () => {
  expect(await findFoodByBarcode('8690504030012 ')).toMatchObject({ id: 'food-1' });
  await saveFoodRecord(aFood());
  // An id is made from the time of saving. Without this step both foods would share one, and the
  // deletion below would remove both.
  vi.setSystemTime(new Date(2026, 2, 29));
  expect(await saveFoodRecord(aFood({ name: 'Yulaf Bar 2', saturatedFat: 1.5 }))).toHaveLength(4);
  const found = await findFoodByBarcode('8690504030012');
  expect(found).toMatchObject({ name: 'Yulaf Bar 2' });
  expect((await getSyncQueue()).map(({ payload }) => payload)).toMatchObject([
    { name: 'Yulaf Bar 2', saturated_fat: 1.5, fiber: undefined, ai_model: '', userId: null },
  ]);
  await deleteFoodRecord(` ${found?.id} `);
  expect(await findFoodByBarcode('8690504030012')).toMatchObject({ name: 'Yulaf' });
});

test('what a member has typed is not shown to the next user of the phone', async () => {
  await saveFoodRecord(aFood({ name: 'Annemin böreği', userId: '7' }));
  await saveFoodRecord(aFood({ name: 'Ayran', userId: '0', source: 'admin', barcode: '' }));
  const namesFor = async (userId: string) => (await getFoodsFor(userId)).map(({ name }) => name);
  const everybodys = ['Ayran', 'Sekersiz Kefir', 'Yulaf Bar'];
  expect((await namesFor('0')).sort()).toEqual(everybodys);
  expect((await namesFor('7')).sort()).toEqual(['Annemin böreği', ...everybodys]);
  // User 7's food has this barcode and is newer, but the search looks through the current user's
  // foods.
  expect(await findFoodByBarcode('8690504030012')).toMatchObject({ name: 'Yulaf Bar' });
});

test('the oldest food goes when there are more than 100, and the demo user’s are not sent', async () => {
  // 2 built-in and 99 saved make 101, so one goes: food-1, ten minutes older than food-2.
  for (let i = 0; i < 99; i += 1) await saveFoodRecord(aFood({ barcode: `${i}`, userId: '0' }));
  const ids = (await getFoodRecords()).map(({ id }) => id);
  expect(ids).toHaveLength(100);
  expect(ids).toContain('food-2');
  expect(ids).not.toContain('food-1');
  expect(await getSyncQueue()).toEqual([]);
});
