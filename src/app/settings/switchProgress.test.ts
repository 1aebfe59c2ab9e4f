/*
 * Checks the simulated progress, stage and remaining seconds at chosen moments of a language
 * switch.
 */
import { expect, test } from 'vitest';
import { getSecondsLeft, getSimulatedProgress, getSwitchStage } from './switchProgress.ts';

// At 3800 ms, half of the last stretch has passed: 80 + 15 / 2 = 87.5.
test.each([
  { ms: 0, percent: 10, stage: 0, seconds: 6 },
  { ms: 900, percent: 45, stage: 0, seconds: 5 },
  { ms: 1650, percent: 62.5, stage: 1, seconds: 4 },
  { ms: 3800, percent: 87.5, stage: 2, seconds: 2 },
  { ms: 8000, percent: 95, stage: 2, seconds: 1 },
])('after $ms ms the bar stands at $percent %', ({ ms, percent, stage, seconds }) => {
  expect([getSimulatedProgress(ms), getSwitchStage(ms), getSecondsLeft(ms)]).toEqual([percent, stage, seconds]);
});
