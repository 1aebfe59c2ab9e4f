import { clamp, sum } from '../../shared/numbers.ts';

/** One day's figures; 0 is none. */
export interface VieInput {
  steps: number;
  /** Hours. */
  sleep: number;
  /** Glasses. */
  water: number;
  /** bpm. */
  heart: number;
  /** Unrounded. */
  bmi: number | null;
  /** 0 to 100. */
  consistency: number;
}

export type ViePart = keyof VieInput;

export interface VieResult {
  /** 0 to 100. */
  vie: number;
  /** Each part is rounded by itself, so their sum may differ from `vie`. */
  breakdown: Record<ViePart, number>;
}

/** What earns all points of its part. */
export const FULL_MARKS = { steps: 10_000, sleep: 8, water: 10, consistency: 100 };

/** In the order of the screen. */
export const MOST_POINTS: Record<ViePart, number> = {
  steps: 25,
  sleep: 20,
  water: 15,
  heart: 15,
  bmi: 15,
  consistency: 10,
};

const POINTS_WITHOUT_READING = 8;

const isBetween = (value: number, low: number, high: number) => value >= low && value <= high;

function heartPoints(bpm: number): number {
  if (bpm <= 0) return POINTS_WITHOUT_READING;
  if (isBetween(bpm, 55, 85)) return MOST_POINTS.heart;
  return isBetween(bpm, 45, 95) ? 11 : 6;
}

function bmiPoints(bmi: number | null): number {
  if (bmi === null) return POINTS_WITHOUT_READING;
  if (isBetween(bmi, 18.5, 24.9)) return MOST_POINTS.bmi;
  return isBetween(bmi, 17, 29.9) ? 10 : 5;
}

/** 25 for each daily habit that was kept. `score` is the day's points. */
export const consistencyOf = (day: Record<'steps' | 'sleep' | 'water' | 'score', number>) =>
  25 * [day.steps >= 6000, day.sleep >= 6, day.water >= 6, day.score > 0].filter(Boolean).length;

export function calculateVie(input: VieInput): VieResult {
  const reached = (part: keyof typeof FULL_MARKS) =>
    clamp((input[part] * MOST_POINTS[part]) / FULL_MARKS[part], 0, MOST_POINTS[part]);
  const parts = {
    steps: reached('steps'),
    sleep: reached('sleep'),
    water: reached('water'),
    heart: heartPoints(input.heart),
    bmi: bmiPoints(input.bmi),
    consistency: reached('consistency'),
  };
  const rounded = Object.entries(parts).map(([part, points]) => [part, Math.round(points)]);
  return { vie: Math.round(sum(Object.values(parts))), breakdown: Object.fromEntries(rounded) };
}

export const getVieLabel = (vie: number) => (vie < 50 ? 'low' : vie < 75 ? 'medium' : 'good');
