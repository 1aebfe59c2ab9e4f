import type { Subscription } from '../contract.ts';

/** Listens to several events at once. Outside a browser there is nothing to hear. */
export function listen(target: EventTarget | undefined, types: string[], heard: (event: Event) => void): Subscription {
  for (const type of types) target?.addEventListener(type, heard);
  return {
    remove() {
      for (const type of types) target?.removeEventListener(type, heard);
    },
  };
}

/** Calls all listeners, even if one throws. */
export function notifyAll<T>(listeners: Iterable<(item: T) => void>, item: T): void {
  for (const listener of [...listeners]) {
    try {
      listener(item);
    } catch (error) {
      reportError(error);
    }
  }
}
