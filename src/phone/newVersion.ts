import { events } from './browser/events.ts';
import { notifyAll } from './browser/listen.ts';
import type { Subscription } from './contract.ts';
import { MissingFile } from './MissingFile.ts';

declare module './contract.ts' {
  interface AppEvents {
    /** The user waits for a file that only the new version has. */
    ve_update_needed: { language?: string };
  }
}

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

/**
 * For the failure of something that the user has just asked for. If its file is gone, the app offers the new version,
 * after "Later" too, and this returns true.
 */
export function needsNewVersion(error: unknown, wanted: { language?: string } = {}): boolean {
  const isGone = error instanceof MissingFile && error.isGone;
  if (isGone) events.emit('ve_update_needed', wanted);
  return isGone;
}
