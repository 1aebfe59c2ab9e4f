/*
 * Follows two saved meals on fake time, from a backend that answers 502 to one that works, without
 * the test ever starting a flush.
 */
import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { saveConsumptionEntry } from './consumptionLog.ts';
import { getSyncQueue } from './syncQueue.ts';
import { aMeal, startBackend } from './testing.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

test('while only a proxy answers for the server, writes wait as without a network, and then go by themselves', async () => {
  vi.useFakeTimers();
  phone.store = memoryStore();
  startBackend({ '/': 502 });
  for (const title of ['Elma', 'Simit']) await saveConsumptionEntry(aMeal({ title }));
  await vi.advanceTimersByTimeAsync(150_000);
  // Newest first: Elma, saved first, stands last and carries the error of its try, while Simit
  // behind it has none.
  expect((await getSyncQueue()).map(({ lastError }) => lastError)).toEqual([undefined, 'HTTP 502']);

  const sent = startBackend();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(sent.map(({ body }) => body.title)).toEqual(['Elma', 'Simit']);
  expect(await getSyncQueue()).toEqual([]);
});
