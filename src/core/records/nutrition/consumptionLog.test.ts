import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { flushPendingSyncOperations, getSyncQueue } from '../../sync/syncQueue.ts';
import { getDailyWellnessSummaryCache } from '../daily/dailySummary.ts';
import { getLatestHealthMetricValue, saveHealthMetricSnapshot } from '../daily/healthMetrics.ts';
import { getLocalDailyMetricTrend } from '../daily/metricTrend.ts';
import { aMeal, aReading, startBackend, startOffline } from '../testing.ts';
import {
  type ConsumptionEntry,
  getConsumptionEntries,
  getLocalTodayConsumptionSummary,
  getTodayConsumptionEntries,
  getTodayConsumptionSummary,
  removeAllConsumptionEntriesByTitle,
  removeLatestConsumptionEntryByTitle,
  saveConsumptionEntry,
} from './consumptionLog.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const eat = async (meal: Parameters<typeof aMeal>[0] = {}) => {
  vi.setSystemTime(Date.now() + 60_000);
  return (await saveConsumptionEntry(aMeal(meal)))[0] as ConsumptionEntry;
};
const titlesOf = (entries: ConsumptionEntry[]) => entries.map(({ title }) => title);

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12), toFake: ['Date'] });
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
});

test('today’s foods are told newest first behind the day’s water, yesterday’s and other people’s not at all', async () => {
  await eat({ title: 'Dün' });
  vi.setSystemTime(new Date(2026, 2, 29, 8));
  await eat({ title: 'Elma', calories: 200 });
  await eat({ title: 'Simit', calories: -5 });
  await eat({ title: 'Çay', userId: '8' });
  await eat({ title: 'Su', kind: 'water', waterGlasses: 2 });
  expect(await getLocalTodayConsumptionSummary('7')).toMatchObject({ totalCalories: 200, totalWaterGlasses: 0 });
  expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ water: 2 });

  await saveHealthMetricSnapshot(aReading({ metric: 'water', value: 6, unit: 'glass' }));
  const summary = await getTodayConsumptionSummary(' 7 ');
  expect(summary).toMatchObject({ totalCalories: 200, totalWaterGlasses: 6 });
  expect(titlesOf(summary.entries)).toEqual(['Su', 'Simit', 'Elma']);
  expect(summary.entries[0]).toMatchObject({ id: 'derived-water-2026-03-29', amountLabel: '6 bardak', userId: '7' });
});

test('the log keeps 250 entries, and the demo user’s stay on the phone', async () => {
  for (let i = 0; i < 251; i += 1) await eat({ title: `${i}`, userId: '0' });
  const log = titlesOf(await getConsumptionEntries());
  expect([log.length, log[0], log.at(-1)]).toEqual([250, '250', '1']);
  expect(await getSyncQueue()).toEqual([]);
});

test('a past day of the demo user is what its meals add up to, while the log has them all', async () => {
  const demo = { userId: '0' };
  await saveHealthMetricSnapshot(aReading({ ...demo, metric: 'calories', value: 900, unit: 'kcal' }));
  await eat({ ...demo, calories: 400 });
  await eat({ ...demo, calories: 300 });
  vi.setSystemTime(new Date(2026, 2, 29, 8));
  const past = async () => (await getLocalDailyMetricTrend('0', 'calories', 2))[0]?.value;
  expect(await past()).toBe(700);
  for (let i = 0; i < 249; i += 1) await eat(demo);
  expect(await past()).toBe(900);
});

describe('a removal', () => {
  test('finds the title in any letter case by Turkish rules, on this day alone', async () => {
    await eat({ title: 'IŞIL ÇAYI' });
    vi.setSystemTime(new Date(2026, 2, 29, 8));
    const first = await eat({ title: ' Işıl çayı ' });
    const second = await eat({ title: 'IŞIL ÇAYI' });
    expect(await removeAllConsumptionEntriesByTitle('7', 'işil çayi')).toEqual([]);
    expect(await removeLatestConsumptionEntryByTitle('7', 'ışıl çayı')).toEqual(second);
    expect(await removeAllConsumptionEntriesByTitle('7', 'Işıl Çayı')).toEqual([first]);
    expect(await removeLatestConsumptionEntryByTitle('7', 'ışıl çayı')).toBeNull();
    expect(await getConsumptionEntries()).toHaveLength(1);
  });

  test('takes the place of the waiting save, and of nothing else', async () => {
    const kept = await eat({ title: 'Elma' });
    await eat({ title: 'Simit' });
    await removeLatestConsumptionEntryByTitle('7', 'simit');
    expect(await getSyncQueue()).toMatchObject([{ entity: 'consumption_removal' }, { payload: { id: kept.id } }]);
  });

  test('outlasts the backend’s copy, also one that is on its way', async () => {
    const meal = await eat();
    let answer = (_: Response) => {};
    startBackend();
    await flushPendingSyncOperations('https://velmora.test');
    const asked = vi.fn(async () => Response.json({ success: true }));
    asked.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
    vi.stubGlobal('fetch', asked);
    await getTodayConsumptionEntries('7');
    await vi.waitFor(() => expect(asked).toHaveBeenCalled());
    await removeLatestConsumptionEntryByTitle('7', meal.title);
    answer(Response.json({ entries: [meal, { ...aMeal({ title: 'Elma' }), id: 'b', createdAt: meal.createdAt }] }));
    await vi.waitFor(async () => expect(titlesOf(await getConsumptionEntries())).toEqual(['Elma']));
    // What another phone has logged is eaten here as well.
    await vi.waitFor(async () => expect(await getLatestHealthMetricValue('7', 'calories')).toBe(350));
  });
});

test('the backend’s copy of an entry takes the place of the phone’s, but not while its save waits', async () => {
  const sentOne = await eat({ title: 'Elma' });
  startBackend();
  await flushPendingSyncOperations('https://velmora.test');
  expect(await getConsumptionEntries()).toMatchObject([{ id: sentOne.id, syncStatus: 'synced' }]);

  const waiting = await eat({ title: 'Simit' });
  const fromBackend = (id: string) => ({ id, title: 'Eski', amount_label: '1 dilim', created_at: sentOne.createdAt });
  startBackend({ 'action=save': 500, 'action=list': { entries: [sentOne, waiting].map(({ id }) => fromBackend(id)) } });
  await getTodayConsumptionEntries('7');
  await vi.waitFor(async () => {
    expect(await getTodayConsumptionEntries('7')).toMatchObject([
      { id: waiting.id, title: 'Simit', syncStatus: 'pending' },
      { id: sentOne.id, title: 'Eski', amountLabel: '1 dilim', kind: 'food', userId: '7' },
    ]);
  });
});
