import { useRef, useState } from 'react';

/** For work that a tap starts. While it runs, another tap starts nothing. */
export function useBusy() {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const run = async (work: () => Promise<unknown>): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    await work().catch((error) => console.warn('[Screen] not done:', error));
    isRunning.current = false;
    setBusy(false);
  };
  return { isBusy, run };
}
