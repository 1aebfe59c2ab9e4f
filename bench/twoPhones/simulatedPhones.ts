import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';
import type { startServer } from '../../server/testing/testServer.ts';
import { syncPendingIfConfigured } from '../../src/core/sync/syncQueue.ts';
import { phone } from '../../src/phone/index.ts';
import { memoryStore } from '../../src/phone/memoryStore.ts';

type Member = { id: string; token: string };

export interface SimulatedPhone {
  store: ReturnType<typeof memoryStore>;
  isOnline: boolean;
  /** How far its clock is ahead. */
  aheadMs: number;
}

/**
 * Phones of one person beside the real server, under a clock and in time zones of the test's own. For one test a file,
 * which stubs `location` with the origin https://velmora.test before the app's modules load.
 */
export function simulatePhones(server: Awaited<ReturnType<typeof startServer>>, { id, token }: Member) {
  // The server runs in this process. It is told from a phone by the context, which the request's socket does not pass on.
  const inUse = new AsyncLocalStorage<SimulatedPhone>();
  const RealDate = Date;
  let now = RealDate.now();
  const nowHere = () => now + (inUse.getStore()?.aheadMs ?? 0);
  vi.stubGlobal(
    'Date',
    class extends RealDate {
      constructor(...given: [number]) {
        super(...(given.length > 0 ? given : ([nowHere()] as [number])));
      }
      static override now = nowHere;
    },
  );
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (!inUse.getStore()?.isOnline) throw new TypeError('offline');
    return fetch(address.replace('https://velmora.test', server.url), init);
  });
  phone.network = { ...phone.network, isConnected: async () => inUse.getStore()?.isOnline ?? false };

  return {
    async newPhone(): Promise<SimulatedPhone> {
      const store = memoryStore();
      const email = 'deniz@example.com';
      await store.setMany([
        ['user-info', JSON.stringify({ id, email, name: 'Deniz' })],
        ['user-token', token],
        ['userId', id],
        ['userEmail', email],
        ['userName', 'Deniz'],
      ]);
      return { store, isOnline: true, aheadMs: 0 };
    },
    /** Uses a phone at a moment in a zone, and waits until it has sent what it can. */
    async use(used: SimulatedPhone, at: number, zone: string, act: () => Promise<unknown>): Promise<void> {
      now = at;
      process.env.TZ = zone;
      phone.store = used.store;
      await inUse.run(used, async () => {
        await act();
        if (used.isOnline) await syncPendingIfConfigured();
        await new Promise((resolve) => setTimeout(resolve)); // the flush that each save has asked for
        if (used.isOnline) await syncPendingIfConfigured();
      });
    },
  };
}
