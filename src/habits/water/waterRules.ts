import { DEFAULT_WATER_TARGET } from '../../core/records/daily/dailySummary.ts';

/** One glass, in ml. */
export const GLASS_ML = 200;

/** What the target can be set to, in glasses: 1 to 5 litres. */
export const TARGET_CUPS = Array.from({ length: 21 }, (_, i) => i + 5);

/** A target stands for whole glasses, at least one. */
export const litersToCups = (liters: number) => Math.max(1, Math.round(Math.round(liters * 1000) / GLASS_ML));

export const cupsToLiters = (glasses: number) => Math.round((glasses * GLASS_ML) / 100) / 10;

/** The target in glasses, from the litres as they are stored. */
export const readTarget = (liters: unknown) => (Number(liters) ? litersToCups(Number(liters)) : DEFAULT_WATER_TARGET);

export const formatHourLabel = (hour: number) => `${String(hour).padStart(2, '0')}:00`;

/** Named like the words that the coach has for it. */
export type Milestone = 'onGoalStarted' | 'onHalfCompleted' | 'onThreeQuarterCompleted' | 'onGoalCompleted';

/** What the day has reached on the way from one count to the next, in order. */
export function milestonesBetween(before: number, after: number, targetGlasses: number): Milestone[] {
  const milestones: [Milestone, number][] = [
    ['onGoalStarted', 1],
    ['onHalfCompleted', Math.ceil(targetGlasses * 0.5)],
    ['onThreeQuarterCompleted', Math.ceil(targetGlasses * 0.75)],
    ['onGoalCompleted', targetGlasses],
  ];
  return milestones.filter(([, glasses]) => before < glasses && glasses <= after).map(([name]) => name);
}

/** How the phone has been held. */
export interface Tilt {
  /** It has stood upright since the last glass. */
  isArmed: boolean;
  /** Time of the last glass, in ms. */
  pouredAt: number;
}

const BETWEEN_GLASSES_MS = 1400;

/** Follows the phone from upright to its side, as if filling a glass: then `pouredAt` is now. */
export function followTilt(tilt: Tilt, sample: { x: number; y: number; z: number }, now: number): Tilt {
  const [x, y, z] = [sample.x, sample.y, sample.z].map(Math.abs) as [number, number, number];
  if (y > 1.08 * x && y > 1.08 * z) return { ...tilt, isArmed: true };
  const isOnItsSide = x > 1.08 * y && x > 1.15 * z;
  const isPoured = tilt.isArmed && isOnItsSide && now - tilt.pouredAt >= BETWEEN_GLASSES_MS;
  return isPoured ? { isArmed: false, pouredAt: now } : tilt;
}
