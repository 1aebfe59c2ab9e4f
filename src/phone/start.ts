import { loadAppConfig } from './browser/appConfig.ts';
import { receiveLink } from './browser/links.ts';
import { readSetting, writeSetting } from './browser/localSettings.ts';
import { listenToWorker } from './browser/worker.ts';
import type { Phone } from './contract.ts';

const FIRST_SCREEN_MS = 1500;

/** Reads the configuration and handles the launch link; all that can wait leaves the first screen alone. */
export async function start(phone: Phone): Promise<void> {
  listenToWorker(); // at once, or the notice that started the app would be missed
  const later = () => finish(phone).catch((error) => console.warn('[Phone] Left for the next start:', error));
  setTimeout(later, FIRST_SCREEN_MS);
  await Promise.all([receiveLink(), loadAppConfig()]);
}

async function finish(phone: Phone): Promise<void> {
  if (phone.MedicationVoiceAlarm?.onlyWhileOpen) (await import('./browser/alarms.ts')).startAlarms();
  // An emergency may come without a network, so what it needs is fetched now.
  await Promise.all([
    import('./browser/linkSheet.ts'),
    import('./browser/location.ts'),
    import('./browser/sounds.ts'), // the alarm
  ]);
  await detectMotionSensor(phone);
  const { removeOldTemporaryFiles } = await import('./browser/files.ts');
  await removeOldTemporaryFiles();
  await navigator.storage?.persist?.(); // or the browser may clear the records when the phone runs full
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
