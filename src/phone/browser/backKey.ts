/*
 * Keeps a stack of Back handlers. `press` runs the newest but leaves it in place until its own
 * release is called; listeners hear when the stack starts or stops being empty.
 */
import type { BackKey } from '../contract.ts';

const holders: { onBack: () => void }[] = [];
const listeners = new Set<(held: boolean) => void>();
const tell = () => {
  for (const listener of listeners) listener(holders.length > 0);
};

export const backKey: BackKey = {
  hold(onBack) {
    const holder = { onBack };
    if (holders.push(holder) === 1) tell();
    return () => {
      const place = holders.indexOf(holder);
      // On a second release the index is -1, and `splice` would remove someone else's holder.
      if (place < 0) return;
      holders.splice(place, 1);
      if (holders.length === 0) tell();
    };
  },
  press() {
    const top = holders.at(-1);
    top?.onBack();
    return top !== undefined;
  },
  onChange(listener) {
    listeners.add(listener);
    return { remove: () => void listeners.delete(listener) };
  },
};
