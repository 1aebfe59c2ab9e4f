import type { WakeLock } from '../contract.ts';
import { listen } from './listen.ts';

const holders = new Set<symbol>();
let lock: WakeLockSentinel | undefined;
let settling = false;

const wanted = () => holders.size > 0 && document.visibilityState === 'visible';
const held = () => lock !== undefined && !lock.released; // hiding the page drops it

async function settle(): Promise<void> {
  if (settling || !navigator.wakeLock) return;
  settling = true;
  try {
    while (wanted() !== held()) {
      if (wanted()) lock = await navigator.wakeLock.request('screen');
      else await lock?.release();
    }
  } catch {
    // refused, for instance with a low battery: the screen goes dark as usual
  } finally {
    settling = false;
  }
}

listen(globalThis.document, ['visibilitychange'], settle);

export const wakeLock: WakeLock = {
  hold() {
    const holder = Symbol();
    holders.add(holder);
    void settle();
    return () => {
      holders.delete(holder);
      void settle();
    };
  },
};
