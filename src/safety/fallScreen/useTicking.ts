import { useSyncExternalStore } from 'react';

const TICK_MS = 250;

function onTick(listener: () => void): () => void {
  const timer = setInterval(listener, TICK_MS);
  return () => clearInterval(timer);
}

/** A number or text that changes with the time. Renders only when it has changed. */
export const useTicking = <T extends number | string>(read: (now: number) => T): T =>
  useSyncExternalStore(onTick, () => read(Date.now()));
