import type { fakeMotion } from '../phone/testing.ts';
import type { Vector } from './detection/FallDetector.ts';

/** An acceleration that lasts for a while. */
export type Stretch = [ms: number, acceleration: Vector];

export const UPRIGHT = { x: 0, y: 9.81, z: 0 };
export const LYING = { x: 0, y: 0, z: 9.81 };
export const FALLING = { x: 0, y: 1, z: 0 };
export const IMPACT = { x: 0, y: 0, z: 40 };
export const A_FALL: Stretch[] = [
  [2000, UPRIGHT],
  [300, FALLING],
  [80, IMPACT],
  [1500, LYING],
];

export const samplesOf = (stretches: Stretch[], stepMs: number) =>
  stretches.flatMap(([ms, sample]) => Array.from({ length: Math.round(ms / stepMs) }, () => sample));

/** Plays motion at 50 samples a second. `advance` moves the test's clock. */
export async function playMotion(
  motion: ReturnType<typeof fakeMotion>,
  advance: (ms: number) => Promise<unknown>,
  stretches = A_FALL,
): Promise<void> {
  for (const sample of samplesOf(stretches, 20)) {
    await advance(20);
    motion.move('accelerometer', sample);
  }
}
