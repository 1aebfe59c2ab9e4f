import { loadAppConfig } from './browser/appConfig.ts';
import { removeOldTemporaryFiles } from './browser/files.ts';
import { receiveLink } from './browser/links.ts';

/**
 * Takes up what the page was opened with and reads the configuration. Call it before the first module that asks for
 * `getConstantsMap()` loads; only the very first start has to wait for the server.
 */
export async function startPhone(): Promise<void> {
  await Promise.all([receiveLink(), loadAppConfig()]);
  whenIdle(async () => {
    await navigator.storage?.persist?.(); // or the browser may clear the records when the phone runs full
    await removeOldTemporaryFiles();
    await Promise.all([import('./browser/linkSheet.ts')]); // emergency links may need it without a network
  });
}

function whenIdle(work: () => Promise<void>): void {
  const run = () => work().catch((error) => console.warn('[Phone] Left for the next start:', error));
  if ('requestIdleCallback' in globalThis) requestIdleCallback(run, { timeout: 5000 });
  else setTimeout(run, 2000);
}
