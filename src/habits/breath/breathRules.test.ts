import { expect, test } from 'vitest';
import { BREATH_PRESETS, positionAt, routineSeconds } from './breathRules.ts';

test('the routines last 96, 80 and 98 seconds', () => {
  expect(BREATH_PRESETS.map(routineSeconds)).toEqual([96, 80, 98]);
});

test.each([
  [0, 'inhale', 1, 4],
  [4, 'hold1', 1, 4],
  [13, 'exhale', 1, 1],
  [15, 'hold2', 1, 1],
  [16, 'inhale', 2, 4],
  [95, 'hold2', 6, 1],
  [96, 'hold2', 6, 0],
])('after %i s of the calm routine: %s of cycle %i, %i s left', (elapsed, phase, cycle, secondsLeft) => {
  expect(positionAt(BREATH_PRESETS[0], elapsed)).toEqual({ phase, cycle, secondsLeft });
});
