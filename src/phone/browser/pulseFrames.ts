import type { VelmoraPulseSample } from '../contract.ts';

/** The mean colours of one camera frame, 0 to 255. */
export interface PulseFrame {
  time: number;
  red: number;
  green: number;
  blue: number;
}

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

/** One sample for each frame: averaging frames would hide a fast pulse. */
export function toPulseSample({ time, red, green, blue }: PulseFrame): VelmoraPulseSample {
  const colourRatio = red / Math.max(1, (green + blue) / 2);
  // Zero without a finger: the sensor noise of any still picture would pass for a pulse.
  const contact = red < DARKEST_RED ? 0 : (colourRatio - NO_FINGER_RATIO) / (FINGER_RATIO - NO_FINGER_RATIO);
  return {
    time,
    avgRed: red,
    // All colours: red alone is often saturated under the torch.
    redRatio: (red + green + blue) / DARKEST_RED,
    confidence: Math.min(1, Math.max(0, contact)),
  };
}
