import { expect, test } from 'vitest';
import { buildWalkBadges } from './walkBadges.ts';

test.each([
  { goalKm: 3, due: [0.36, 0.75, 1.35, 1.95, 2.55, 3], why: 'shares of the goal' },
  { goalKm: 1, due: [0.25, 0.45, 0.9, 1.4, 1.9, 2.2], why: 'no badge before its least distance' },
])('the badges of a walk of $goalKm km: $why', ({ goalKm, due }) => {
  expect(buildWalkBadges(goalKm).map(({ minKm }) => minKm)).toEqual(due);
});
