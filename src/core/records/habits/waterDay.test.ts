import { beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { mergeGlasses, totalGlasses } from '../../../shared/glassCounts.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { flushPendingSyncOperations } from '../../sync/syncQueue.ts';
import { getDailyWellnessSummaryCache } from '../daily/dailySummary.ts';
import { type HealthMetricSnapshot, saveHealthMetricSnapshot } from '../daily/healthMetrics.ts';
import { getDailyMetricTrend } from '../daily/metricTrend.ts';
import { aReading } from '../testing.ts';
import { changeWaterGlasses, getLocalWaterGlasses, getWaterGlasses, shareWaterGlasses } from './waterDay.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const stores = { first: memoryStore(), second: memoryStore() };
/** The backend's readings, one a day, with what all phones have counted. */
const kept: Record<string, HealthMetricSnapshot> = {};
const keptToday = () => kept[getBusinessDayKey()]?.value;
let isOnline = true;
/** Settles before the backend lists its readings. */
let patience: Promise<unknown> = Promise.resolve();

const take = (which: keyof typeof stores) => {
  phone.store = stores[which];
};
const at = (day: number, hour: number, minute = 0, second = 0) =>
  vi.setSystemTime(new Date(2026, 2, day, hour, minute, second));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  at(28, 9);
  Object.assign(stores, { first: memoryStore(), second: memoryStore() });
  take('first');
  for (const day of Object.keys(kept)) delete kept[day];
  isOnline = true;
  patience = Promise.resolve();
  phone.network = { ...phone.network, isConnected: async () => isOnline };
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (address.includes('action=list')) {
      await patience;
      return Response.json({ success: true, entries: Object.values(kept) });
    }
    const sent = JSON.parse(String(init.body)) as HealthMetricSnapshot;
    const day = getBusinessDayKey(sent.recordedAt);
    const glasses = mergeGlasses(kept[day]?.glasses ?? {}, sent.glasses ?? {});
    kept[day] = { ...sent, glasses, value: totalGlasses(glasses) };
    return Response.json({ success: true });
  });
  return () => vi.useRealTimers();
});

/** Drinks, one tap after another without waiting, and lets the phone and the backend come to rest. */
async function drink(glasses: number, userId = '7') {
  await Promise.all(Array.from({ length: glasses }, () => changeWaterGlasses(userId, 1)));
  await share(userId);
}
async function share(userId = '7') {
  if (isOnline) await flushPendingSyncOperations('https://velmora.test');
  await shareWaterGlasses(userId);
}

test('two phones count on from each other, whatever their clocks say', async () => {
  await drink(3);
  take('second');
  at(28, 8, 50); // ten minutes slow
  await drink(2);
  expect([await getLocalWaterGlasses('7'), keptToday()]).toEqual([5, 5]);
  take('first');
  at(28, 9, 1);
  expect(await getWaterGlasses('7')).toBe(5);
  expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ water: 5 });
  await changeWaterGlasses('7', -1);
  await share();
  take('second');
  expect(await getWaterGlasses('7')).toBe(4);
});

test('glasses tapped before the backend has answered are added to its answer', async () => {
  await drink(3);
  take('second');
  const answer = Promise.withResolvers<void>();
  patience = answer.promise;
  const sharing = shareWaterGlasses('7');
  await changeWaterGlasses('7', 10);
  answer.resolve();
  await sharing;
  expect(await getLocalWaterGlasses('7')).toBe(13);
  await share();
  expect(keptToday()).toBe(13);
});

test('of two phones that count without a network every glass counts, and the last one can be taken away but once', async () => {
  isOnline = false;
  await drink(4);
  take('second');
  at(28, 10);
  await drink(2);
  isOnline = true;
  await share();
  take('first');
  await share();
  expect([await getLocalWaterGlasses('7'), keptToday()]).toEqual([6, 6]);

  for (const phone of ['first', 'second'] as const) {
    take(phone);
    await changeWaterGlasses('7', -6);
  }
  await share();
  take('first');
  await share();
  expect(keptToday()).toBe(0);
  expect(await changeWaterGlasses('7', 1)).toEqual([0, 1]);
  await share();
  expect(keptToday()).toBe(1);
});

test('midnight between two taps starts a new day, and the old one keeps its last glass', async () => {
  at(28, 23, 59, 59);
  await drink(5);
  isOnline = false;
  await changeWaterGlasses('7', 1);
  at(29, 0, 0, 0);
  expect(await getLocalWaterGlasses('7')).toBe(0);
  expect(await changeWaterGlasses('7', 1)).toEqual([0, 1]);
  expect((await getDailyMetricTrend('7', 'water', 2)).map(({ value }) => value)).toEqual([6, 1]);
  isOnline = true;
  await share();
  expect(Object.values(kept).map(({ value }) => value)).toEqual([6, 1]);
});

test('another user begins with a count of their own', async () => {
  await drink(4, '0');
  expect(kept).toEqual({});
  expect(await getLocalWaterGlasses('7')).toBe(0);
  await saveHealthMetricSnapshot(aReading({ metric: 'water', value: 2 })); // taken over from trying the app
  expect(await changeWaterGlasses('7', 1)).toEqual([2, 3]);
  expect(await changeWaterGlasses('7', -9)).toEqual([3, 0]);
});
