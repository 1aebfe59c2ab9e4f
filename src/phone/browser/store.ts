import { sharedAtOnce } from '../../shared/async.ts';
import type { Store, StoredKey } from '../contract.ts';
import { memoryStore, takeTurns } from '../memoryStore.ts';
import { hasSetting, readSetting, writeSetting } from './localSettings.ts';
import { readKeys, readTexts, removeTexts, writeTexts } from './storedTexts.ts';
import { openTextTable } from './textTable.ts';

const table = openTextTable();
const inTurnOfThisPage = takeTurns();

const wanted = new Set<StoredKey>();

/** One transaction for the keys asked for in the same tick: a screen that sums up the day asks for dozens. */
const readWanted = sharedAtOnce(async () => {
  const keys = [...wanted];
  wanted.clear();
  const texts = await inDatabase.getMany(keys);
  return new Map(keys.map((key, i) => [key, texts[i]]));
});

const inDatabase: Store = {
  async get(key) {
    wanted.add(key);
    return (await readWanted()).get(key) ?? null;
  },
  set: (key, value) => inDatabase.setMany([[key, value]]),
  remove: (key) => inDatabase.removeMany([key]),
  keys: () => table.read(readKeys),
  getMany: (keys) => table.read((rows) => readTexts(rows, keys)),
  setMany: (entries) => table.write((rows) => writeTexts(rows, entries)),
  removeMany: (keys) => table.write((rows) => removeTexts(rows, keys)),
  change: (keys, work) => table.write(async (rows) => writeTexts(rows, work(await readTexts(rows, keys)))),
  inTurn: inTurnOfAllTabs,
};

/** Over plain http, and where the browser refuses to store anything, there are no Web Locks: the lock holds within this page only. */
async function inTurnOfAllTabs<T>(name: string, work: () => Promise<T>): Promise<T> {
  const { locks } = navigator;
  if (!locks) return inTurnOfThisPage(name, work);
  let begun = false;
  try {
    return (await locks.request(`velmora:${name}`, () => {
      begun = true;
      return work();
    })) as T;
  } catch (error) {
    if (begun) throw error;
    return inTurnOfThisPage(name, work);
  }
}

type Problem = Awaited<ReturnType<NonNullable<Store['problem']>>>;
let chosen: Promise<{ store: Store; problem: Problem }> | undefined;

/**
 * A browser that refuses its database gets a store that lasts as long as the page, so that the app can still be used.
 * But never where records were kept before: an empty store in their place would look as if they were lost, and what
 * is saved over them would be. There every read and write fails until the database opens again.
 */
function choose() {
  chosen ??= table.open().then(
    () => {
      writeSetting('has-records', 'yes');
      return { store: inDatabase, problem: undefined };
    },
    (error) => {
      console.warn('[Store] The browser refuses its database:', error);
      if (!readSetting('has-records')) return { store: memoryStore(), problem: 'refused' as const };
      chosen = undefined; // the next call tries again
      return { store: inDatabase, problem: 'unreadable' as const };
    },
  );
  return chosen;
}

const browserStore: Store = {
  get: async (key) => (await choose()).store.get(key),
  set: (key, value) => browserStore.setMany([[key, value]]),
  remove: async (key) => (await choose()).store.remove(key),
  keys: async () => (await choose()).store.keys(),
  getMany: async (keys) => (await choose()).store.getMany(keys),
  setMany: async (entries) => (await choose()).store.setMany(entries),
  removeMany: async (keys) => (await choose()).store.removeMany(keys),
  change: async (keys, work) => (await choose()).store.change(keys, work),
  inTurn: inTurnOfAllTabs,
  problem: async () => (await choose()).problem,
  isNew: () => !hasSetting('has-records'),
};

export const store: Store = globalThis.window ? browserStore : memoryStore();
if (globalThis.window && !store.isNew?.()) void choose(); // the database opens while the rest of the app is read
