import type { OtherTabs } from '../contract.ts';
import { listen } from './listen.ts';

let opened: BroadcastChannel | undefined;

function channel(): BroadcastChannel {
  opened ??= new BroadcastChannel('velmora-tabs');
  return opened;
}

const lockOf = (name: string) => `velmora-tab:${name}`;

/** Over plain http there are no Web Locks: there each tab goes its own way. */
export const otherTabs: OtherTabs = {
  tell: () => channel().postMessage(null),
  onTold: (listener) => listen(channel(), ['message'], listener),
  claim: (name) =>
    new Promise((resolve, reject) => {
      if (!navigator.locks) return resolve(() => {});
      const hold = (lock: Lock | null) =>
        new Promise<void>((release) => {
          resolve(lock && release);
          if (!lock) release();
        });
      navigator.locks.request(lockOf(name), { ifAvailable: true }, hold).catch(reject);
    }),
  async isClaimed(name) {
    const locks = await navigator.locks?.query();
    return locks?.held?.some((lock) => lock.name === lockOf(name)) ?? false;
  },
};
