/** Stand-ins for unit tests. Put one on the phone before the code under test runs: `phone.motion = fakeMotion()`. */
import type { Motion, Store, StoredKey } from './contract.ts';
import { memoryStore } from './memoryStore.ts';

export { memoryStore };

/** A stored key by its name, for tests that look at what lies on the phone. */
export const keyInTest = (name: string) => name as StoredKey;

/** What a write on a full phone rejects with. */
export const phoneIsFull = () => new DOMException('The phone is full.', 'QuotaExceededError');

/** A store whose reads and writes fail whenever `fault` answers an error. `keys()` reads no single key. */
export function faultyStore(
  fault: (operation: 'read' | 'write', keys: string[]) => Error | undefined,
  texts?: Map<string, string>,
): Store {
  const store = memoryStore(texts);
  const meet = (operation: 'read' | 'write', keys: string[]) => {
    const error = fault(operation, keys);
    if (error) throw error;
  };
  const faulty: Store = {
    ...store,
    async keys() {
      meet('read', []);
      return store.keys();
    },
    async getMany(keys) {
      meet('read', keys);
      return store.getMany(keys);
    },
    async setMany(entries) {
      const keys = entries.map(([key]) => key);
      meet('write', keys);
      return store.setMany(entries);
    },
    async removeMany(keys) {
      meet('write', keys);
      return store.removeMany(keys);
    },
    get: async (key) => (await faulty.getMany([key]))[0] ?? null,
    set: (key, value) => faulty.setMany([[key, value]]),
    remove: (key) => faulty.removeMany([key]),
  };
  return faulty;
}

/** `move('accelerometer', { x, y, z })` gives every subscriber of that sensor a sample. */
export function fakeMotion() {
  type Subscriber = { sensor: string; intervalMs: number; onSample: Parameters<Motion['subscribe']>[2] };
  const subscribers = new Set<Subscriber>();
  const motion: Motion = {
    subscribe(sensor, intervalMs, onSample) {
      const subscriber = { sensor, intervalMs, onSample };
      subscribers.add(subscriber);
      return { remove: () => void subscribers.delete(subscriber) };
    },
  };
  const move = (sensor: 'accelerometer' | 'gyroscope', sample: { x: number; y: number; z: number }) => {
    for (const subscriber of [...subscribers]) if (subscriber.sensor === sensor) subscriber.onSample(sample);
  };
  return Object.assign(motion, { subscribers, move });
}
