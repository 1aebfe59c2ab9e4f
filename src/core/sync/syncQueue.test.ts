import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { getConsumptionEntries, saveConsumptionEntry } from '../records/nutrition/consumptionLog.ts';
import { aMeal, startBackend } from '../records/testing.ts';
import { getSyncQueue, syncPendingIfConfigured } from './syncQueue.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

test('while only a proxy answers for the server, writes wait as without a network, and then go by themselves', async () => {
  vi.useFakeTimers();
  phone.store = memoryStore();
  startBackend({ '/': 502 });
  for (const title of ['Elma', 'Simit']) await saveConsumptionEntry(aMeal({ title }));
  await vi.advanceTimersByTimeAsync(150_000);
  expect((await getSyncQueue()).map(({ lastError }) => lastError)).toEqual([undefined, 'HTTP 502']);

  const sent = startBackend();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent.map(({ body }) => body.title)).toEqual(['Elma', 'Simit']);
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
