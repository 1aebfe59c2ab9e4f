/*
 * Checks against the browser's own IndexedDB that no save is lost and no confirmed write is sent
 * again when tabs race, a page closes midway, or network or storage fails. `beforeEach` empties
 * the storage and reports the phone as offline, so a save only queues its sending and a test sends
 * by calling `flushPendingSyncOperations`. The `fetch` that a test puts in place decides what the
 * backend answers.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { keyInTest } from '../../phone/testing.ts';
import { type OwnedRow, type RowList, saveRow, sendingAs } from '../sync/rowList.ts';
import { SYNC_PROGRESS_EVENT } from '../sync/syncProgress.ts';
import {
  flushPendingSyncOperations,
  type NewOperation,
  SYNC_QUEUE,
  type SyncOperation,
  toOperation,
} from '../sync/syncQueue.ts';
import { declareKey } from './declarations.ts';
import { readJSON, updateJSON, writeJSON } from './json.ts';

interface Walk extends OwnedRow {
  km: number;
}
/**
 * The id is in the endpoint too, so a faked `fetch` can tell from the URL which walk is sent.
 */
const WALKS: RowList<Walk> = {
  key: keyInTest('VE_WALK_HISTORY'),
  initial: [],
  cap: 400,
  dated: null,
  sending: sendingAs('walk_history', (walk) => ({
    operation: 'create',
    dedupeKey: `walk_history:${walk.id}`,
    endpoint: `/save?id=${walk.id}`,
    payload: { ...walk },
  })),
};
const LIST = declareKey({ key: 'LIST', atAccountChange: 'setAside' });
const aWalk = (id: string): Walk => ({ id, userId: '7', km: 2 });
const storedWalks = () => readJSON<Walk[]>(WALKS.key, []);
const waiting = () => readJSON<SyncOperation[]>(SYNC_QUEUE.key, []);
const idsOf = (rows: { id?: unknown }[]) => rows.map((row) => row.id).sort();

/** Another tab of the app: the same modules loaded a second time over the same storage. */
async function openTab(script: string) {
  // The frame has module instances of its own, so the two sides share the storage but no cache.
  // The script must call `parent.tabStarted()`, or this waits until the test times out.
  const frame = document.createElement('iframe');
  const modules = import.meta.url.replace(/[^/]*$/, '');
  frame.srcdoc = `<script type="module">
    import * as json from '${modules}json.ts';
    import * as rows from '${modules}../sync/rowList.ts';
    ${script}
  </script>`;
  const started = new Promise((resolve) => {
    (window as unknown as { tabStarted: unknown }).tabStarted = resolve;
  });
  document.body.append(frame);
  await started;
  return { close: () => frame.remove() };
}

beforeEach(async () => {
  vi.spyOn(phone.network, 'isConnected').mockResolvedValue(false); // only the tests themselves flush the queue
  vi.unstubAllGlobals();
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 503 }));
  await phone.store.removeMany(await phone.store.keys());
});

test('a hundred saves at once from two tabs are all kept, while their list grows long', async () => {
  // Runs in the frame as source text. Its entries start with b, those of this page with a: 50 + 50
  // different texts. An update lost to the other tab would leave fewer than 100.
  const add =
    'Array.from({ length: 50 }, (_, i) => json.updateJSON("LIST", [], (all) => [...all, ("b" + i).padEnd(1000)]))';
  const done = new Promise((resolve) => {
    (window as unknown as { otherDone: unknown }).otherDone = resolve;
  });
  const tab = await openTab(`parent.tabStarted(); Promise.all(${add}).then(() => parent.otherDone());`);
  await Promise.all(
    Array.from({ length: 50 }, (_, i) => updateJSON<string[]>(LIST, [], (all) => [...all, `a${i}`.padEnd(1000)])),
  );
  await done;
  tab.close();
  expect(new Set(await readJSON<string[]>(LIST, [])).size).toBe(100);
});

test('a page closed in the middle of its saves loses neither a row nor its sending', async () => {
  const answered: string[] = [];
  // Each round starts a hundred saves and removes the frame once the first 1, 4 or 15 are
  // answered. Those 20 rows must be there; the later ones may or may not be.
  for (const closeAfter of [1, 4, 15]) {
    const tab = await openTab(`
      const list = { key: 'VE_WALK_HISTORY', initial: [], cap: 400, sending: (row) => (
        { entity: 'walk_history', operation: 'create', endpoint: '/save', payload: row }) };
      const saves = Array.from({ length: 100 }, (_, i) => rows.saveRow(list, { id: 'w${closeAfter}-' + i, userId: '7' }));
      await Promise.all(saves.slice(0, ${closeAfter}));
      parent.tabStarted();
    `);
    tab.close();
    answered.push(...Array.from({ length: closeAfter }, (_, i) => `w${closeAfter}-${i}`));
  }
  const [rows, queue] = [idsOf(await storedWalks()), await waiting()];
  expect(rows).toEqual(expect.arrayContaining(answered));
  expect(rows.length).toBeLessThan(300); // or no save was cut off
  // Holds for unanswered saves too: a row and its operation go into one write, so neither may be
  // found without the other.
  expect(idsOf(queue.map(({ payload }) => payload))).toEqual(rows);
});

test('under random faults every save reaches the backend, one at a time, and none is sent again once confirmed', async () => {
  const confirmed = new Map<string, number>();
  let open = 0;
  let random = 42;
  const next = () => {
    random = (random * 1_103_515_245 + 12_345) % 2_147_483_648;
    return random / 2_147_483_648;
  };
  let faulty = true;
  vi.stubGlobal('fetch', async (url: string) => {
    expect(open).toBe(0);
    open += 1;
    await new Promise((resolve) => setTimeout(resolve, next() * 3));
    open -= 1;
    // A draw below 0.15 is a lost connection, one from there up to 0.4 an HTTP 500, and the rest
    // succeed. Once `faulty` is off, 1 passes both limits. Failures leave before `confirmed`
    // counts them.
    const dice = faulty ? next() : 1;
    if (dice < 0.15) throw new TypeError('Failed to fetch');
    if (dice < 0.4) return new Response('', { status: 500 });
    if (url.endsWith('/app-config.json')) return new Response('{}');
    const id = new URL(url).searchParams.get('id') as string;
    confirmed.set(id, (confirmed.get(id) ?? 0) + 1);
    return new Response('{"success":true}');
  });

  const ids = Array.from({ length: 60 }, (_, i) => `walk-${i}`);
  await Promise.all(
    ids.map(async (id) => {
      await new Promise((resolve) => setTimeout(resolve, next() * 200));
      await saveRow(WALKS, aWalk(id));
    }),
  );
  for (let i = 0; i < 5; i += 1) await flushPendingSyncOperations(location.origin);
  faulty = false;
  await flushPendingSyncOperations(location.origin);

  expect([...confirmed.keys()].sort()).toEqual([...ids].sort());
  expect(Math.max(...confirmed.values())).toBe(1);
  expect(await waiting()).toEqual([]);
  expect((await storedWalks()).every((walk) => walk.syncStatus === 'synced')).toBe(true);
});

test('a refused write waits with its reason; a newer write of the row keeps it unsent', async () => {
  await saveRow(WALKS, aWalk('a'));
  await saveRow(WALKS, aWalk('b'));
  await saveRow(WALKS, aWalk('c'));
  await flushPendingSyncOperations('').catch(() => {});
  const phases: string[] = [];
  const heard = phone.events.on(SYNC_PROGRESS_EVENT, (event) => phases.push(event.phase));
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.includes('id=b')) return new Response('', { status: 500 });
    // While the first walk is on its way, the user changes it.
    if (url.includes('id=a') && (await waiting()).length === 3) await saveRow(WALKS, { ...aWalk('a'), km: 5 });
    return new Response('{}');
  });
  const result = await flushPendingSyncOperations(location.origin);
  heard.remove();

  expect(result).toEqual({ flushed: 2, failed: 1 });
  expect(phases).toEqual(['syncing', 'syncing', 'syncing', 'syncing', 'error']);
  const queue = await waiting();
  // The first a was sent and has left the queue. This one is the 5 km write made meanwhile, not
  // tried yet and so without an error. With c sent as well, `flushed` is 2.
  expect(queue.map(({ payload, lastError }) => [payload.id, lastError])).toEqual([
    ['a', undefined],
    ['b', 'HTTP 500'],
  ]);
  const status = Object.fromEntries((await storedWalks()).map((walk) => [walk.id, walk.syncStatus]));
  // The backend confirmed a with 2 km, not with 5, so that answer must not mark the stored row as
  // synced.
  expect(status).toEqual({ a: 'pending', b: 'pending', c: 'synced' });
});

test('a write that never gets through keeps the others back for a few tries only, a server that is gone all of them', async () => {
  const queued = (id: string) => toOperation(WALKS.sending?.(aWalk(id)) as NewOperation);
  const flushWithout = async (part: string) => {
    vi.stubGlobal('fetch', async (url: string) => {
      if (url.includes(part)) throw new TypeError('Failed to fetch');
      return new Response('{}');
    });
    await flushPendingSyncOperations(location.origin);
    return (await waiting()).map(({ payload, retryCount }) => `${payload.id}${retryCount}`);
  };
  // The newest comes first in the queue and the oldest is sent first, so a stands in the way of b
  // and c.
  await writeJSON(SYNC_QUEUE.key, ['c', 'b', 'a'].map(queued));
  expect(await flushWithout('id=a')).toEqual(['c0', 'b0', 'a1']);
  // Every request fails here: the tries of a rise from 2 to 5, while b and c stay at 0.
  for (let tries = 2; tries <= 5; tries += 1) {
    expect(await flushWithout(location.origin)).toEqual(['c0', 'b0', `a${tries}`]);
  }
  // With five failed tries behind it, a fails once more but no longer holds up b and c, which
  // leave the queue.
  expect(await flushWithout('id=a')).toEqual(['a6']);
});

test('a damaged text is set aside before a write takes its place, and a failed read writes nothing', async () => {
  await phone.store.set(LIST, '[1, 2');
  // `readJSON` answers the fallback without storing it, so the damaged text is still there for the
  // next write to set aside.
  expect(await readJSON(LIST, [0])).toEqual([0]);
  expect(await phone.store.get(LIST)).toBe('[1, 2');
  await updateJSON<number[]>(LIST, [], (all) => [...all, 3]);
  expect(await phone.store.getMany([LIST, 'damaged:LIST'])).toEqual(['[3]', '[1, 2']);

  const failWith = (error: Error) => () => {
    throw error;
  };
  const read = vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(failWith(new Error('no read')));
  await expect(updateJSON<number[]>(LIST, [], () => [])).rejects.toThrow('no read');
  // Must come before the check: `readJSON` catches a failed read and would answer [] instead of
  // [3].
  read.mockRestore();
  expect(await readJSON(LIST, [])).toEqual([3]);

  const write = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(failWith(new Error('full')));
  await expect(writeJSON(LIST, [4])).rejects.toThrow('full');
  write.mockRestore();
  expect(await readJSON(LIST, [])).toEqual([3]);
});
