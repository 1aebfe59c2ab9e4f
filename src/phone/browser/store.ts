import { clear, createStore, delMany, getMany, keys, setMany, type UseStore } from 'idb-keyval';
import type { Store } from '../contract.ts';

let database: UseStore | undefined;
const texts = () => {
  database ??= createStore('velmora', 'texts');
  return database;
};

const turns = new Map<string, Promise<unknown>>();

/** Over plain http there are no Web Locks: this tab alone takes turns then. */
function inTurnOfThisTab<T>(name: string, work: () => Promise<T>): Promise<T> {
  const before = turns.get(name) ?? Promise.resolve();
  const mine = before.then(work, work);
  turns.set(name, mine);
  const tidy = () => {
    if (turns.get(name) === mine) turns.delete(name);
  };
  mine.then(tidy, tidy);
  return mine;
}

export const store: Store = {
  get: async (key) => (await store.getMany([key]))[0] ?? null,
  set: (key, value) => store.setMany([[key, value]]),
  remove: (key) => store.removeMany([key]),
  keys: () => keys<string>(texts()),
  getMany: async (wanted) => (await getMany<string | undefined>(wanted, texts())).map((text) => text ?? null),
  setMany: (entries) => setMany(entries, texts()),
  removeMany: (names) => delMany(names, texts()),
  inTurn: <T>(name: string, work: () => Promise<T>): Promise<T> =>
    navigator.locks ? (navigator.locks.request(`velmora:${name}`, work) as Promise<T>) : inTurnOfThisTab(name, work),
};

/** For tests: an empty phone. */
export const emptyStore = () => clear(texts());
