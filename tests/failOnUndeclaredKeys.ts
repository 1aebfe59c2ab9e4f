import { beforeAll } from 'vitest';
import type { Store } from '../src/phone/contract.ts';

/** A stored key that is not declared would be left to the next user of the phone; here writing one fails the test. */
beforeAll(async () => {
  const { phone } = await import('../src/phone/index.ts');
  const { isDeclared, loadDeclarations } = await import('../src/core/store/declarations.ts');

  await import('../src/core/records/account/phoneKeys.ts'); // keys that no record module declares

  /** Calls `write`, without a delay where the keys' modules are loaded. */
  function checked(keys: string[], write: () => Promise<void>): Promise<void> {
    if (keys.every(isDeclared)) return write();
    return loadDeclarations().then(() => {
      const undeclared = keys.filter((key) => !isDeclared(key));
      if (undeclared.length > 0) throw new Error(`Declare in core/records/<area>/: ${undeclared.join(', ')}`);
      return write();
    });
  }

  const guarded = (store: Store): Store => ({
    ...store,
    set: (key, value) => checked([key], () => store.set(key, value)),
    setMany: (entries) =>
      checked(
        entries.map(([key]) => key),
        () => store.setMany(entries),
      ),
    change(keys, work) {
      return checked(keys, () => store.change.call(this, keys, work));
    },
  });

  let store = guarded(phone.store);
  Object.defineProperty(phone, 'store', {
    get: () => store,
    set: (next: Store) => {
      store = guarded(next);
    },
  });
});
