import { notifyAll } from './browser/listen.ts';
import type { Subscription } from './contract.ts';

const listeners = new Set<() => void>();
let isKnown = false;

/** The service worker has a new version, or the server has lost a file of this one. */
export function noteNewVersion(): void {
  if (isKnown) return;
  isKnown = true;
  notifyAll(listeners, undefined);
}

/** Told once; at once if it is known already. */
export function onNewVersion(listener: () => void): Subscription {
  listeners.add(listener);
  if (isKnown) listener();
  return { remove: () => void listeners.delete(listener) };
}
