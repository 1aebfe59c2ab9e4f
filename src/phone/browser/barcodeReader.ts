import READER from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { fetchFile } from '../fetchFile.ts';
import { untilInstalled } from './installation.ts';

export { READER };

/** Too large to come before the app works offline, so it is fetched right after that. The service worker keeps it. */
export async function keepBarcodeReader(): Promise<void> {
  if (!navigator.serviceWorker) return;
  await untilInstalled();
  if (await caches.match(READER)) return;
  await fetchFile(READER);
}
