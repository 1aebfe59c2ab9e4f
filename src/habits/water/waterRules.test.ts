import { expect, test } from 'vitest';
import { cupsToLiters, followTilt, litersToCups, milestonesBetween, readTarget, TARGET_CUPS } from './waterRules.ts';

test.each([
  { liters: 3, cups: 15, why: 'the default target' },
  { liters: 2.3, cups: 12, why: 'half a glass rounds up, also where 2.3 × 1000 is a little less than 2300' },
  { liters: 0, cups: 1, why: 'never less than one glass' },
])('$liters l make $cups glasses: $why', ({ liters, cups }) => {
  expect(litersToCups(liters)).toBe(cups);
});

test.each([
  { stored: null, glasses: 15, why: 'nothing was chosen yet' },
  { stored: 0, glasses: 15, why: 'nobody aims at nothing' },
  { stored: 'two', glasses: 15, why: 'no number' },
  { stored: '3.1', glasses: 16, why: 'a target is whole glasses' },
  { stored: 0.5, glasses: 3, why: 'one below what can be chosen is kept' },
])('a stored target of $stored is $glasses glasses: $why', ({ stored, glasses }) => {
  expect(readTarget(stored)).toBe(glasses);
});

test('every target that can be chosen comes back from its litres', () => {
  expect(TARGET_CUPS.map(cupsToLiters).map(readTarget)).toEqual(TARGET_CUPS);
  expect([TARGET_CUPS[0], TARGET_CUPS.at(-1)].map((cups) => cupsToLiters(cups ?? 0))).toEqual([1, 5]);
});

test.each([
  { from: 0, to: 1, target: 15, reached: ['onGoalStarted'], why: 'the first glass' },
  { from: 7, to: 8, target: 15, reached: ['onHalfCompleted'], why: 'half a glass more counts as half' },
  { from: 11, to: 12, target: 15, reached: ['onThreeQuarterCompleted'], why: 'three quarters' },
  { from: 14, to: 15, target: 15, reached: ['onGoalCompleted'], why: 'the last one' },
  { from: 15, to: 16, target: 15, reached: [], why: 'more than the target is no milestone' },
  { from: 8, to: 7, target: 15, reached: [], why: 'taking back reaches nothing' },
  { from: 2, to: 3, target: 3, reached: ['onThreeQuarterCompleted', 'onGoalCompleted'], why: 'a small target' },
])('from $from to $to of $target: $why', ({ from, to, target, reached }) => {
  expect(milestonesBetween(from, to, target)).toEqual(reached);
});

const UPRIGHT = { x: 1, y: 9.7, z: 1 };
const SIDE = { x: -9.6, y: 1, z: 2 };
const FLAT = { x: 0.2, y: 0.3, z: 9.8 };
const SLANTED = { x: 6, y: 6, z: 4 };

test.each([
  { why: 'from upright to the side', held: [UPRIGHT, SIDE], glasses: 1 },
  { why: 'on its side from the beginning', held: [SIDE, SIDE], glasses: 0 },
  { why: 'held on its side', held: [UPRIGHT, SIDE, SIDE, SIDE, SIDE, SIDE, SIDE, SIDE], glasses: 1 },
  { why: 'again at once', held: [UPRIGHT, SIDE, UPRIGHT, SIDE], glasses: 1 },
  { why: 'again, and held until the pause is over', held: [UPRIGHT, SIDE, UPRIGHT, SIDE, SIDE, SIDE], glasses: 2 },
  { why: 'lying flat or slanted in between changes nothing', held: [UPRIGHT, FLAT, SLANTED, SIDE], glasses: 1 },
])('a phone pours $glasses: $why', ({ held, glasses }) => {
  let tilt = { isArmed: false, pouredAt: 0 };
  const pours = held.filter((sample, i) => {
    const before = tilt.pouredAt;
    tilt = followTilt(tilt, sample, 10_000 + i * 360);
    return tilt.pouredAt !== before;
  });
  expect(pours).toHaveLength(glasses);
});
