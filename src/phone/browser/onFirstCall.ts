import type { Subscription } from '../contract.ts';

/**
 * Methods whose module is loaded at the first call: the first screen needs none of them, and their callers await them
 * anyway.
 */
export function onFirstCall<T, Name extends keyof T>(load: () => Promise<T>, ...names: Name[]): Pick<T, Name> {
  const call =
    (name: Name) =>
    async (...values: unknown[]) => {
      const module = await load();
      return (module[name] as (...values: unknown[]) => unknown)(...values);
    };
  return Object.fromEntries(names.map((name) => [name, call(name)])) as Pick<T, Name>;
}

/** A `Subscription` for one that is still being made. */
export const whenSubscribed = (subscribed: Promise<Subscription | undefined>): Subscription => ({
  remove: () =>
    void subscribed.then(
      (subscription) => subscription?.remove(),
      () => {},
    ),
});
