/**
 * Runs the work at once, and again only after a pause: a call during the pause returns at once, and one run
 * at its end serves them all.
 */
export function atMostEvery(pauseMs: number, work: () => Promise<void>) {
  let isAsked = false;
  let lastRun = 0;
  let later: ReturnType<typeof setTimeout> | undefined;

  async function run(): Promise<void> {
    clearTimeout(later);
    later = undefined;
    if (!isAsked) return;
    isAsked = false;
    lastRun = Date.now();
    await work();
  }

  /** Does now what waits for the end of the pause. Never fails. */
  const catchUp = () => run().catch((error) => console.warn('[Health] not stored:', error));

  /** Rejects when the work was done at once and failed. */
  async function ask(): Promise<void> {
    isAsked = true;
    if (Math.abs(Date.now() - lastRun) >= pauseMs) return run();
    later ??= setTimeout(catchUp, pauseMs);
  }

  return { ask, catchUp };
}
