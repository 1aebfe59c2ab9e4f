import type { VelmoraPulseSample } from '../contract.ts';

/** The mean colours of one camera frame, 0 to 255. */
export interface PulseFrame {
  time: number;
  red: number;
  green: number;
  blue: number;
}

/** The estimator's filters count in samples. At 30 a second they pass the second wave of each beat and double the pulse. */
const SAMPLE_EVERY_MS = 1000 / 9;

/** Light that has passed through a finger is at least three times as red as it is green and blue; skin or wood are not. */
const NO_FINGER_RATIO = 2;
const FINGER_RATIO = 4;
const DARKEST_RED = 25;

export function meanColours(rgba: Uint8ClampedArray): Omit<PulseFrame, 'time'> {
  const mean = (channel: number) => {
    let total = 0;
    for (let i = channel; i < rgba.length; i += 4) total += rgba[i] as number;
    return total / (rgba.length / 4);
  };
  return { red: mean(0), green: mean(1), blue: mean(2) };
}

function toSample(frames: PulseFrame[]): VelmoraPulseSample {
  const mean = (field: keyof PulseFrame) => frames.reduce((total, frame) => total + frame[field], 0) / frames.length;
  const avgRed = mean('red');
  // Red alone is often saturated under the torch.
  const redRatio = avgRed / Math.max(1, (mean('green') + mean('blue')) / 2);
  // Zero without a finger: the sensor noise of any still picture would pass for a pulse.
  const contact = avgRed < DARKEST_RED ? 0 : (redRatio - NO_FINGER_RATIO) / (FINGER_RATIO - NO_FINGER_RATIO);
  return { time: mean('time'), avgRed, redRatio, confidence: Math.min(1, Math.max(0, contact)) };
}

/** Returns the function that takes each frame. Frames are averaged into nine samples a second. */
export function createPulseSampler(onSample: (sample: VelmoraPulseSample) => void): (frame: PulseFrame) => void {
  let frames: PulseFrame[] = [];
  let dueAt: number | undefined;
  return (frame) => {
    dueAt ??= frame.time + SAMPLE_EVERY_MS;
    if (frame.time >= dueAt) {
      onSample(toSample(frames));
      frames = [];
      dueAt += SAMPLE_EVERY_MS * (Math.floor((frame.time - dueAt) / SAMPLE_EVERY_MS) + 1);
    }
    frames.push(frame);
  };
}
