import { network } from './browser/network.ts';
import { MissingFile } from './MissingFile.ts';
import { noteNewVersion } from './newVersion.ts';

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 30_000;

/** The browser reports a network that is back, but not a server that is, nor a line that was silent. */
const networkMayBeBack = (pauseMs: number) =>
  new Promise<void>((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      reconnecting.remove();
      resolve();
    };
    const timer = setTimeout(goOn, pauseMs);
    const reconnecting = network.onChange((isConnected) => isConnected && goOn());
  });

function reportMissing(file: MissingFile): void {
  console.warn('[Files]', file.message, file.cause);
  if (file.isGone) noteNewVersion();
}

/**
 * Runs the work again until the files of the app that it needs have arrived. Any other failure rejects. So whatever
 * failed for want of a network is done as soon as there is one.
 */
export async function untilFetched<T>(work: () => Promise<T>, onMissing = reportMissing): Promise<T> {
  for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS)) {
    try {
      return await work();
    } catch (error) {
      if (!(error instanceof MissingFile)) throw error;
      onMissing(error);
      await networkMayBeBack(pauseMs);
    }
  }
}

/** Like `untilFetched`, for whoever must not wait for a network: resolves when the work has ended, or has to wait. */
export const endedOrWaiting = (work: () => Promise<unknown>): Promise<void> =>
  new Promise((resolve, reject) => {
    untilFetched(work, () => resolve()).then(() => resolve(), reject);
  });
