import type { PulseFrame } from '../../phone/browser/pulseFrames.ts';

/** How full of blood the fingertip is, -1 to 1: each beat with its smaller second wave. */
export function bloodAt(seconds: number, bpm: number): number {
  const angle = (2 * Math.PI * seconds * bpm) / 60;
  return 0.75 * Math.sin(angle) + 0.25 * Math.sin(2 * angle + 1);
}

/** 14 seconds of a finger on the lens, at 30 frames a second. The picture slowly gets darker. */
export const fingerFrames = (bpm: number): PulseFrame[] =>
  Array.from({ length: 14 * 30 }, (_, i) => ({
    time: (i * 1000) / 30,
    red: 230 - i / 60 - 2 * bloodAt(i / 30, bpm),
    green: 30,
    blue: 20,
  }));
