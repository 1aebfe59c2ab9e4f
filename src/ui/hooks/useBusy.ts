import { useRef, useState } from 'react';

/** For work that a tap starts. While it runs, another tap starts nothing. `run` resolves with the work's result. */
export function useBusy() {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const run = async <Result>(work: () => Promise<Result>): Promise<Result | undefined> => {
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setBusy(true);
    try {
      return await work();
    } catch (error) {
      console.warn('[Screen] not done:', error);
      return undefined;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { isBusy, run };
}
