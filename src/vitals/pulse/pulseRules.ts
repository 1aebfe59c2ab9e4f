import type { VelmoraPulseSample } from '../../phone/index.ts';
import type { PulseSignalSample } from './pulseEstimator.ts';

/** The warm-up is part of the run. */
export const RUN_MS = 14_000;
export const WARM_UP_MS = 900;

/** Null for a frame that is too dark or not red. */
export const toSignalSample = ({ time, avgRed, redRatio, confidence }: VelmoraPulseSample): PulseSignalSample | null =>
  avgRed < 25 || redRatio < 1 || confidence < 0.02 ? null : { time, signal: redRatio, confidence };

export const hasGoodContact = ({ avgRed, redRatio, confidence }: VelmoraPulseSample) =>
  (avgRed >= 55 && redRatio >= 1.015) || (avgRed >= 40 && redRatio >= 1.03) || confidence >= 0.12;

/** Whether a run without a result failed for lack of light rather than of stillness. */
export function isWeakSignal(samples: PulseSignalSample[]): boolean {
  const weak = samples.filter(({ confidence, signal }) => confidence < 0.08 || signal <= 1.01);
  return samples.length < 8 || weak.length > Math.max(3, samples.length / 2);
}
