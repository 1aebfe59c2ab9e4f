import { expect, test, vi } from 'vitest';
import { getLocalTodayConsumptionEntries, saveConsumptionEntry } from '../../core/records/nutrition/consumptionLog.ts';
import { aMeal, startBackend } from '../../core/records/testing.ts';
import { syncPendingIfConfigured } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { reportStorageProblems } from './storageProblems.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

test('a full account is told once, and its records stay on the phone and go on waiting', async () => {
  phone.store = memoryStore();
  const alert = vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  startBackend({ 'action=save': 507 });
  reportStorageProblems();
  for (const title of ['Elma', 'Simit']) await saveConsumptionEntry(aMeal({ title }));
  await syncPendingIfConfigured();
  expect(await syncPendingIfConfigured()).toEqual({ flushed: 0, failed: 2 });
  await expect
    .poll(() => alert.mock.calls)
    .toEqual([["Your account's storage on the server is full. New records stay on your phone."]]);
  expect(await getLocalTodayConsumptionEntries('7')).toHaveLength(2);
});
