/**
 * Runs the work at once, and again only after a pause: whoever asks during the pause is answered at once, and one run
 * at its end serves them all.
 */
export function atMostEvery(pauseMs: number, work: () => Promise<void>) {
  let isAsked = false;
  let lastRun = 0;
  let later: ReturnType<typeof setTimeout> | undefined;

  /** Runs what waits for the end of the pause now. */
  async function catchUp(): Promise<void> {
    clearTimeout(later);
    later = undefined;
    if (!isAsked) return;
    isAsked = false;
    lastRun = Date.now();
    await work();
  }

  async function ask(): Promise<void> {
    isAsked = true;
    if (Math.abs(Date.now() - lastRun) >= pauseMs) return catchUp();
    later ??= setTimeout(() => catchUp().catch((error) => console.warn('[Device] not stored:', error)), pauseMs);
  }

  return { ask, catchUp };
}
