/*
 * Plays synthetic accelerometer tracks through a fresh FallDetector and counts the falls it
 * confirms, then pins the thresholds that a mode and a sensitivity yield. The sample's index times
 * the step serves as the clock. No gyroscope sample is fed, so the detector's gyro value stays 0.
 */
import { expect, test } from 'vitest';
import { A_FALL, FALLING, IMPACT, LYING, type Stretch, samplesOf, UPRIGHT } from '../testing.ts';
import { FallDetector } from './FallDetector.ts';
import { getRuntimeSensitivityConfig, normalizeSensitivity } from './thresholds.ts';

function fallsIn(stretches: Stretch[], stepMs = 16): number {
  const config = getRuntimeSensitivityConfig('manual', 60);
  const detector = new FallDetector();
  // Each sample must be added before evaluate, which judges the last one added. Rejected and
  // timed-out candidates count as no fall.
  return samplesOf(stretches, stepMs).filter((sample, i) => {
    detector.addAccelerometer(sample, i * stepMs, config);
    return detector.evaluate(i * stepMs, config)?.name === 'fall_confirmed';
  }).length;
}

const dropping: Stretch[] = [
  [2000, UPRIGHT],
  [300, FALLING],
];
const hit: Stretch[] = [...dropping, [80, IMPACT]];
/**
 * 7.9 is 1.91 below gravity, more than the 1.7 allowed for stillness, so no rest builds up
 * meanwhile.
 */
const moving = { x: 0, y: 0, z: 7.9 };

// The shock filter takes in 1 - exp(-16/45), about 30 %, of a single 16 ms jolt, but about 83 % of
// one lasting 80 ms. In the stumble case the hard impact comes 50 + 2800 + 300 = 3150 ms after the
// stumble, so 3200 ms counted from there would run out before the rest is long enough.
test.each<{ why: string; motion: Stretch[]; falls: number }>([
  { why: 'drop, impact, lying still', motion: A_FALL, falls: 1 },
  { why: 'a jump lands upright', motion: [...dropping, [80, { x: 0, y: 40, z: 0 }], [2000, UPRIGHT]], falls: 0 },
  { why: 'lying down has no impact', motion: [...dropping, [80, { x: 0, y: 6, z: 11 }], [2000, LYING]], falls: 0 },
  { why: 'one sharp sample is a knock', motion: [...dropping, [16, { x: 0, y: 10, z: 14 }], [2000, LYING]], falls: 0 },
  { why: 'moving on for 3 s', motion: [...hit, [3000, moving], [2000, LYING]], falls: 0 },
  { why: 'coming to rest after 2 s', motion: [...hit, [2000, moving], [1000, LYING]], falls: 1 },
  {
    why: 'the timeout counts from the hardest impact, not from a stumble before it',
    motion: [
      ...dropping,
      [50, { x: 0, y: 14, z: 0 }],
      [2800, { x: 0, y: 7.9, z: 0 }],
      [300, FALLING],
      [80, IMPACT],
      [1500, LYING],
    ],
    falls: 1,
  },
  { why: 'a broken sample before it', motion: [[16, { x: Number.NaN, y: 0, z: 0 }], ...A_FALL], falls: 1 },
])('$falls falls: $why', ({ motion, falls }) => {
  expect(fallsIn(motion)).toBe(falls);
});

test.each([5, 40])('a fall is found with a sample every %i ms too', (stepMs) => {
  expect(fallsIn(A_FALL, stepMs)).toBe(1);
});

// Each row follows the field order of the config object, so reordering or adding a field breaks
// it.
test.each([
  { mode: 'manual', given: null, row: [6.21, 11.74, 13.74, 2.35, 2.06, 1152, 644] },
  { mode: 'activity', given: 'abc', row: [6.39, 12.09, 14.19, 2.47, 2.2, 1112, 734] },
  { mode: 'manual', given: 'low', row: [6.93, 12.64, 14.78, 2.84, 2.46, 1019, 758] },
  { mode: 'activity', given: '-3', row: [7.53, 13.5, 15.85, 3.22, 2.84, 900, 910] },
  { mode: 'manual', given: 250, row: [5.45, 10.7, 12.7, 1.75, 1.7, 1280, 500] },
  { mode: 'jump', given: 100, row: [8.15, 14.25, 16.5, 3.45, 3.1, 780, 920] },
] as const)('thresholds in mode $mode at sensitivity $given', ({ mode, given, row }) => {
  expect(Object.values(getRuntimeSensitivityConfig(mode, normalizeSensitivity(given)))).toEqual(row);
});
