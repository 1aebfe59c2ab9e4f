/** Runs the work at once, then at most once in `pauseMs`: calls during a pause share one run at its end. */
export function throttle(pauseMs: number, work: () => Promise<void>) {
  let isPending = false;
  let lastRun = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function runPending(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    if (!isPending) return;
    isPending = false;
    lastRun = Date.now();
    await work();
  }

  /** Runs a pending call now. Never rejects. */
  const flush = () => runPending().catch((error) => console.warn('[Health] not stored:', error));

  /** Rejects when the work ran at once and failed. */
  async function call(): Promise<void> {
    isPending = true;
    if (Math.abs(Date.now() - lastRun) >= pauseMs) return runPending();
    timer ??= setTimeout(flush, pauseMs);
  }

  return { call, flush };
}
