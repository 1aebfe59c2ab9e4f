import { loadAppConfig } from './browser/appConfig.ts';
import { removeOldTemporaryFiles } from './browser/files.ts';
import { keep } from './browser/kept.ts';
import { receiveLink } from './browser/links.ts';
import { hasMotionSensor, motion } from './browser/motion.ts';
import { listenToWorker } from './browser/worker.ts';
import type { Phone } from './contract.ts';

const FIRST_SCREEN_MS = 1500; // what can wait leaves it the processor

/** Reads the configuration and takes up what the page was opened with; all that can wait runs beside the app. */
export async function start(phone: Phone): Promise<void> {
  listenToWorker(); // at once, or the notice that started the app would be missed
  void lookForSensor(phone);
  setTimeout(
    () => finish(phone).catch((error) => console.warn('[Phone] Left for the next start:', error)),
    FIRST_SCREEN_MS,
  );
  await Promise.all([receiveLink(), loadAppConfig()]);
}

async function finish(phone: Phone): Promise<void> {
  // Alarms first, and links for an emergency: their code must be there before the network may go.
  if (phone.MedicationVoiceAlarm?.onlyWhileOpen) (await import('./browser/alarms.ts')).startAlarms();
  await import('./browser/linkSheet.ts');
  await removeOldTemporaryFiles();
  await navigator.storage?.persist?.(); // or the browser may clear the records when the phone runs full
}

/** Only a sensor tells whether it is there. The answer is kept, so that the next start knows it from the first moment. */
async function lookForSensor(phone: Phone): Promise<void> {
  if ('motion' in (globalThis.velmoraPhone ?? {})) return; // a native shell knows better
  const found = await hasMotionSensor();
  keep('motion', found ? null : 'none');
  phone.motion = found ? motion : undefined;
}
