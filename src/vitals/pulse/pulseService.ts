import { saveHeartRates } from '../../core/records/body/heartRates.ts';
import { phone } from '../../phone/index.ts';
import { logErrors, sleep } from '../../shared/async.ts';
import { estimatePulseFromSamples, type PulseSignalSample } from './pulseEstimator.ts';
import { hasGoodContact, isWeakSignal, RUN_MS, toSignalSample, WARM_UP_MS } from './pulseRules.ts';

const PROGRESS_EVERY_MS = 180;

export interface PulseProgress {
  /** 0 to 1. */
  share: number;
  sampleCount: number;
  contact: 'warmingUp' | 'good' | 'poor';
  /** The sampler's own words, such as that it has no torch. */
  warning?: string;
}

export type PulseOutcome =
  | { kind: 'measured'; bpm: number; confidence: number }
  | { kind: 'weakSignal' | 'failed' | 'unavailable' | 'cancelled' };

const getSampler = () => (phone.os === 'android' ? phone.VelmoraPulseMeasure : undefined);

export async function startNativePulseMeasurement(): Promise<boolean> {
  const started = getSampler()
    ?.startMeasurement()
    .then(() => true);
  return (await logErrors('Telefonla native nabiz olcumu baslatilamadi:', started)) ?? false;
}

export const stopNativePulseMeasurement = () =>
  logErrors('Telefonla native nabiz olcumu durdurulamadi:', getSampler()?.stopMeasurement());

/** Asks when that is still open. Without a camera there is nothing to allow, and the run says so. */
export async function hasCameraPermission(): Promise<boolean> {
  const { camera } = phone;
  if (!camera || (await camera.permission()) === 'granted' || !(await camera.hasBackCamera())) return true;
  return (await camera.requestPermission()) === 'granted';
}

/** Known before anybody puts a finger on it. */
export const lacksCamera = async () => !(await phone.camera?.hasBackCamera());

/** One run of 14 seconds. Aborting it switches camera and torch off at once. */
export async function runMeasurement(
  signal: AbortSignal,
  onProgress: (progress: PulseProgress) => void,
): Promise<PulseOutcome> {
  const samples: PulseSignalSample[] = [];
  const progress: PulseProgress = { share: 0, sampleCount: 0, contact: 'warmingUp' };
  const listeners = [
    phone.events.on('VelmoraPulseSample', (event) => {
      const sample = toSignalSample(event);
      if (sample) progress.sampleCount = samples.push(sample);
      progress.contact = sample && hasGoodContact(event) ? 'good' : 'poor';
    }),
    phone.events.on('VelmoraPulseStatus', ({ status, message }) => {
      if (status === 'error' && message) progress.warning = message;
    }),
  ];
  signal.addEventListener('abort', stopNativePulseMeasurement);
  try {
    if (!(await startNativePulseMeasurement())) return { kind: signal.aborted ? 'cancelled' : 'unavailable' };
    const startedAt = Date.now();
    for (let elapsed = 0; elapsed < RUN_MS && !signal.aborted; elapsed = Date.now() - startedAt) {
      onProgress({ ...progress, share: elapsed < WARM_UP_MS ? 0 : elapsed / RUN_MS });
      await sleep(PROGRESS_EVERY_MS);
    }
    if (signal.aborted) return { kind: 'cancelled' };
    await stopNativePulseMeasurement();
  } finally {
    signal.removeEventListener('abort', stopNativePulseMeasurement);
    for (const listener of listeners) listener.remove();
  }
  onProgress({ ...progress, share: 1 });
  const estimate = estimatePulseFromSamples(samples);
  if (!estimate) return { kind: isWeakSignal(samples) ? 'weakSignal' : 'failed' };
  return { kind: 'measured', bpm: estimate.bpm, confidence: estimate.confidence };
}

export const saveMeasurement = (userId: string, bpm: number) =>
  saveHeartRates(userId, [{ time: Date.now(), bpm, source: 'phone_camera' }]);
