import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { getWalkHistoryEntries, saveWalkHistoryEntry } from '../records/activity/walkHistory.ts';
import { saveCalorieGoal } from '../records/nutrition/calorieGoal.ts';
import {
  getConsumptionEntries,
  removeLatestConsumptionEntryByTitle,
  saveConsumptionEntry,
} from '../records/nutrition/consumptionLog.ts';
import { reconcileLocalUserDataToRemote } from '../records/reconciliation.ts';
import { aMeal, startBackend } from '../records/testing.ts';
import { getSyncQueue, syncPendingIfConfigured } from './syncQueue.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

test.each([
  { answer: 502, error: 'HTTP 502' },
  { answer: '<h1>Back soon</h1>', error: 'The reply is not JSON' },
])(
  'while only a proxy answers ($answer), writes wait as without a network, and then go by themselves',
  async ({ answer, error }) => {
    vi.useFakeTimers();
    phone.store = memoryStore();
    startBackend({ '/': answer });
    for (const title of ['Elma', 'Simit']) await saveConsumptionEntry(aMeal({ title }));
    await vi.advanceTimersByTimeAsync(150_000);
    expect((await getSyncQueue()).map(({ lastError }) => lastError)).toEqual([undefined, error]);

    const sent = startBackend();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(sent.map(({ body }) => body.title)).toEqual(['Elma', 'Simit']);
    expect(await getSyncQueue()).toEqual([]);
  },
);

test('a write that gets a 500 goes by itself later, without haste, and the others do not wait for it', async () => {
  vi.useFakeTimers();
  phone.store = memoryStore();
  const sent = startBackend({ 'consumption.php': 500 });
  await saveConsumptionEntry(aMeal());
  await saveWalkHistoryEntry({ id: 'w', userId: '7', tarih: '', adim: 1, mesafe: 1, sure: 9 });
  await vi.advanceTimersByTimeAsync(100_000);
  const timesSent = (name: string) => sent.filter(({ path }) => path.includes(name)).length;
  expect(timesSent('walk_history')).toBe(1);
  expect(timesSent('consumption')).toBeGreaterThan(3);
  expect(timesSent('consumption')).toBeLessThan(8);

  startBackend();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await getSyncQueue()).toEqual([]);
});

test('marking a row as sent leaves the other rows as the page knows them, so the next save need not read them anew', async () => {
  phone.store = memoryStore();
  startBackend();
  const eat = async (title: string) => {
    await saveConsumptionEntry(aMeal({ title }));
    await syncPendingIfConfigured();
    return (await getConsumptionEntries()).find((row) => row.title === 'Elma');
  };
  const first = await eat('Elma');
  expect(first).toMatchObject({ syncStatus: 'synced' });
  expect(await eat('Simit')).toBe(first);
});

test('a refused write is logged, stays on the phone as refused and is not sent again', async () => {
  phone.store = memoryStore();
  await phone.store.set('user-info', JSON.stringify({ id: '7', email: 'a@b.org' }));
  const warn = vi.spyOn(console, 'warn');
  const refusal = { success: false, message: 'No' };
  const sent = startBackend({ 'action=save': refusal, '/goals/calorie': refusal });
  await saveConsumptionEntry(aMeal());
  await saveWalkHistoryEntry({ id: 'w', userId: '7', tarih: '', adim: 1, mesafe: 1, sure: 9 });
  await saveCalorieGoal('7', 1800);
  await syncPendingIfConfigured();
  await reconcileLocalUserDataToRemote('7');

  expect(sent.filter(({ body }) => body.userId)).toHaveLength(3);
  expect(await getSyncQueue()).toEqual([]);
  const rows = [...(await getConsumptionEntries()), ...(await getWalkHistoryEntries())];
  expect(rows.map((row) => row.syncStatus)).toEqual(['refused', 'refused']);
  expect(warn).toHaveBeenCalledWith('[Sync] refused: /endpoints/consumption.php?action=save No');
});

test('a full account is asked once a pass for each kind of record, and still takes a removal', async () => {
  vi.useFakeTimers(); // no flush but those of the test
  phone.store = memoryStore();
  for (const title of ['Elma', 'Simit', 'Pilav', 'Ayran']) await saveConsumptionEntry(aMeal({ title }));
  await removeLatestConsumptionEntryByTitle('7', 'Simit');
  const sent = startBackend({ 'action=save': 507 });
  expect(await syncPendingIfConfigured()).toEqual({ flushed: 1, failed: 3 });
  expect(sent.map(({ path }) => path.split('action=')[1])).toEqual(['save', 'remove']);
  startBackend();
  expect(await syncPendingIfConfigured()).toEqual({ flushed: 3, failed: 0 });
});
