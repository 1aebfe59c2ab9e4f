import type { Push } from '../contract.ts';
import { notifyAll } from './listen.ts';

export type PushMessage = Parameters<Parameters<Push['onMessage']>[0]>[0];

/** What the service worker tells a page. `serviceWorker/pushWorker.ts` sends it. */
export interface FromWorker {
  opened?: Record<string, string>; // the data of a notice that the user tapped, or of an alarm that the worker rang
  push?: PushMessage; // arrived while this page is on the screen
  subscriptionChanged?: true;
}

/**
 * Keeps what comes before the first listener: the notice that started the app arrives before the app is there. Later,
 * when nobody listens, the user has signed out.
 */
function inbox<T>() {
  let waiting: T[] | undefined = [];
  const listeners = new Set<(item: T) => void>();
  return {
    put(item: T) {
      waiting?.push(item);
      notifyAll(listeners, item);
    },
    listen(listener: (item: T) => void) {
      listeners.add(listener);
      const missed = waiting ?? [];
      waiting = undefined;
      for (const item of missed) notifyAll([listener], item);
      return { remove: () => void listeners.delete(listener) };
    },
  };
}

export const openedNotices = inbox<Record<string, string>>();
export const pushMessages = inbox<PushMessage>();
export const subscriptionChanges = inbox<true>();

export function listenToWorker(): void {
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent<FromWorker>) => {
    if (data.opened) openedNotices.put(data.opened);
    if (data.push) pushMessages.put(data.push);
    if (data.subscriptionChanged) subscriptionChanges.put(true);
  });
}

/** Does not wait for a worker that is still being installed: for taking away what only an installed one can have left. */
export const findRegistration = async () => navigator.serviceWorker?.getRegistration();

/** The running service worker. There is none over plain http and during development. */
export const workerRegistration = async () => ((await findRegistration()) ? navigator.serviceWorker.ready : undefined);
