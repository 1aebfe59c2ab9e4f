import { getCurrentUser } from '../core/session/session.ts';
import { updateJSON } from '../core/store/json.ts';
import { phone, type StoredKey } from '../phone/index.ts';
import { takeTurns } from '../phone/memoryStore.ts';

declare module '../phone/contract.ts' {
  interface AppEvents {
    /** The key of a safety record that this page has changed, whether or not it could be stored. */
    ve_safety_change: StoredKey;
  }
}

function parse<T>(text: string | null): T | null {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

/**
 * A stored value that is held in memory while the store fails: a full or broken store must not stop a call for help.
 * Never rejects.
 */
export function keptValue<T>(key: StoredKey) {
  let held: T | null = null;
  let isUnsaved = false;
  const inTurn = takeTurns();

  const read = () =>
    inTurn(key, async () => {
      if (!isUnsaved) held = await phone.store.get(key).then(parse<T>, () => held);
      return held;
    });

  /** Atomic over all tabs. `change` must be pure: it runs again when the write fails. */
  const update = (change: (stored: T | null) => T | null) =>
    inTurn(key, async () => {
      try {
        held = await updateJSON<T | null>(key, null, (stored) => change(isUnsaved ? held : stored));
        isUnsaved = false;
      } catch (error) {
        console.warn(`[AcilDurumTrace] ${key} is kept in memory only:`, error);
        held = change(held);
        isUnsaved = true;
        // Removing also works on a full phone, and a cancelled countdown must not come back after a reload.
        if (held === null) await phone.store.remove(key).catch(() => {});
      }
      phone.events.emit('ve_safety_change', key);
      return held;
    });

  return { read, update, write: (value: T | null) => update(() => value) };
}

/** A `keptValue` that only its owner reads. */
export function ownedValue<T extends object>(key: StoredKey) {
  const value = keptValue<T & { userId: string }>(key);
  return {
    /** `owner` is the current user by default. */
    async read(owner?: string): Promise<T | null> {
      const stored = await value.read();
      if (!stored) return null;
      const { userId, ...record } = stored;
      return userId === (owner ?? (await getCurrentUser()).id) ? (record as T) : null;
    },
    async write(record: T, owner?: string): Promise<void> {
      await value.write({ ...record, userId: owner ?? (await getCurrentUser()).id });
    },
  };
}
