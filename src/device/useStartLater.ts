import { useEffect } from 'react';

/**
 * Starts a service once the first screen has had its time, and ends it with the component. `load` fetches the code and
 * answers the function that starts it, which answers the one that ends it. Give one that never changes. The time runs
 * from the moment when `isWanted`.
 */
export function useStartLater(afterMs: number, load: () => Promise<() => () => void>, isWanted = true): void {
  useEffect(() => {
    if (!isWanted) return;
    let isEnded = false;
    let end: (() => void) | undefined;
    const begin = async () => {
      const start = await load();
      if (!isEnded) end = start();
    };
    const timer = setTimeout(() => begin().catch((error) => console.warn('[Device] not started:', error)), afterMs);
    return () => {
      isEnded = true;
      clearTimeout(timer);
      end?.();
    };
  }, [afterMs, load, isWanted]);
}
