import type { WalkPoint } from '../core/walk/walkSession.ts';

const METRES_PER_DEGREE = (6_371_000 * Math.PI) / 180;

/** A fix so many metres north of the tests' starting point. */
export const north = (metres: number, more: Partial<WalkPoint> = {}): WalkPoint => ({
  latitude: 41 + metres / METRES_PER_DEGREE,
  longitude: 29,
  accuracy: 5,
  capturedAt: 1000,
  ...more,
});
