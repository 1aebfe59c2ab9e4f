import type { Store } from './contract.ts';

/** Named locks within this page: what runs under the same name runs one after another. */
export function takeTurns(): Store['inTurn'] {
  const last = new Map<string, Promise<unknown>>();
  return (name, work) => {
    const mine = (last.get(name) ?? Promise.resolve()).then(() => work());
    const ended = mine
      .catch(() => {})
      .then(() => {
        if (last.get(name) === ended) last.delete(name);
      });
    last.set(name, ended);
    return mine;
  };
}

/** A store that lasts as long as the page: for browsers that refuse to keep anything, and for tests. */
export function memoryStore(texts = new Map<string, string>()): Store {
  const inTurn = takeTurns();
  return {
    get: async (key) => texts.get(key) ?? null,
    set: async (key, value) => void texts.set(key, value),
    remove: async (key) => void texts.delete(key),
    keys: async () => [...texts.keys()].sort(),
    getMany: async (keys) => keys.map((key) => texts.get(key) ?? null),
    async setMany(entries) {
      for (const [key, value] of entries) texts.set(key, value);
    },
    async removeMany(keys) {
      for (const key of keys) texts.delete(key);
    },
    change(keys, work) {
      return inTurn('change', async () => {
        const entries = work(await this.getMany(keys));
        if (entries.length > 0) await this.setMany(entries);
      });
    },
    inTurn,
  };
}
