import type { PulseFrame } from '../../phone/browser/pulseFrames.ts';

/** How full of blood the fingertip is, -1 to 1: each beat with its smaller second wave. */
export function bloodAt(seconds: number, bpm: number): number {
  const angle = (2 * Math.PI * seconds * bpm) / 60;
  return 0.75 * Math.sin(angle) + 0.25 * Math.sin(2 * angle + 1);
}

/** 14 seconds of a red picture that slowly gets darker. `change` is what each moment adds to it. */
export const redFrames = (change: (seconds: number) => number, framesPerSecond = 30): PulseFrame[] =>
  Array.from({ length: 14 * framesPerSecond }, (_, i) => {
    const seconds = i / framesPerSecond;
    return { time: seconds * 1000, red: 230 - seconds / 2 + change(seconds), green: 30, blue: 20 };
  });

/** A finger on the lens. */
export const fingerFrames = (bpm: number, framesPerSecond?: number) =>
  redFrames((seconds) => -2 * bloodAt(seconds, bpm), framesPerSecond);
