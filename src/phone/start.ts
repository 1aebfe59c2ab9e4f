import { logErrors } from '../shared/async.ts';
import { loadAppConfig } from './browser/appConfig.ts';
import { keepBarcodeReader } from './browser/barcodeReader.ts';
import { startInstallation } from './browser/installation.ts';
import { receiveLink } from './browser/links.ts';
import { readSetting, writeSetting } from './browser/localSettings.ts';
import { followTyping } from './browser/unfinishedWork.ts';
import { listenToWorker, subscriptionChanges } from './browser/worker.ts';
import type { Phone } from './contract.ts';
import { untilFetched } from './untilFetched.ts';

const FIRST_SCREEN_MS = 1500;

/**
 * Reads the configuration and handles the launch link; all that can wait leaves the first screen alone. `onConfig` is
 * called again when the first configuration comes late.
 */
export async function start(phone: Phone, onConfig: () => void): Promise<void> {
  listenToWorker(); // at once, or the notice that started the app would be missed
  followTyping();
  setTimeout(() => finish(phone), FIRST_SCREEN_MS);
  const takeUpLateConfig = () => {
    onConfig();
    subscriptionChanges.put(true); // it holds the key for pushes
  };
  await Promise.all([receiveLink(), loadAppConfig(takeUpLateConfig)]);
  onConfig();
}

/** One that fails leaves out no other, and one whose code has not arrived follows with the network. */
function finish(phone: Phone): void {
  const run = (what: string, work: () => Promise<unknown>) =>
    void logErrors(`[Phone] ${what} left for the next start:`, untilFetched(work));

  run('medicine alarms', async () => {
    if (phone.MedicationVoiceAlarm?.onlyWhileOpen) (await import('./browser/alarms.ts')).startAlarms();
  });
  // An emergency may come without a network, so what it needs is fetched now.
  run('emergency calls', () => import('./browser/linkSheet.ts'));
  run('position', () => import('./browser/location.ts'));
  run('alarm sound', () => import('./browser/sounds.ts'));
  run('motion sensor', () => detectMotionSensor(phone));
  run('installation', startInstallation);
  run('barcode reader', keepBarcodeReader);
  run('temporary files', async () => (await import('./browser/files.ts')).removeOldTemporaryFiles());
  run('lasting storage', async () => navigator.storage?.persist?.()); // or the browser may clear the records when full
}

/**
 * Whether there is a motion sensor shows only when it is read. The answer is stored, so that the next start has it at
 * once.
 */
async function detectMotionSensor(phone: Phone): Promise<void> {
  if ('motion' in (globalThis.velmoraPhone ?? {})) return; // a native shell knows better
  const { hasMotionSensor, motion } = await import('./browser/motion.ts');
  const found = await hasMotionSensor();
  if (found && readSetting('motion')) phone.motion = motion;
  if (!found) phone.motion = undefined;
  writeSetting('motion', found ? null : 'none');
}
