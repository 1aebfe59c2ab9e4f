import { sameUserSince } from '../../core/session/signOuts.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { followGait, SAMPLE_EVERY_MS, STANDING } from './stepRules.ts';

/** Whether the app can count steps itself, with the phone's accelerometer. */
export const hasSensorStepSource = () => phone.os === 'android' && phone.motion !== undefined;

interface Options {
  initialSteps?: number;
  /** Told the new total after every step. */
  onStepCount?(total: number): void;
}

// One detector for all counters, so that a walk and the day, or two screens, count the very same steps.
const counters = new Set<() => void>();
let subscription: Subscription | undefined;

function startDetector(): void {
  let gait = STANDING;
  subscription = phone.motion?.subscribe(
    'accelerometer',
    SAMPLE_EVERY_MS,
    (sample) => {
      const now = performance.now();
      gait = followGait(gait, sample, now);
      if (gait.lastStepAt === now) for (const count of [...counters]) count();
    },
    (error) => {
      console.warn('Sensor adim takibi baslatilamadi:', error);
      counters.clear();
      stopDetector();
    },
  );
}

function stopDetector(): void {
  subscription?.remove();
  subscription = undefined;
}

/**
 * Counts steps until the function that it answers is called, or the user signs out. Each caller has a count of its
 * own: a walk goes on counting while another screen starts and stops.
 */
export function startSensorStepTracking({ initialSteps = 0, onStepCount }: Options = {}): () => void {
  if (!hasSensorStepSource()) return () => {};
  const isSameUser = sameUserSince();
  let total = Math.max(0, Math.round(initialSteps) || 0);
  const stop = () => {
    if (counters.delete(count) && counters.size === 0) stopDetector();
  };
  function count() {
    if (!isSameUser()) return stop();
    total += 1;
    onStepCount?.(total);
  }
  counters.add(count);
  if (!subscription) startDetector();
  return stop;
}
