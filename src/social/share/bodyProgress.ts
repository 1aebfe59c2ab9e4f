import { type BodyMetricsState, lastOfEachDay, type Weighing } from '../../core/records/body/bodyMetrics.ts';
import { parseDecimal, roundTo } from '../../shared/numbers.ts';
import { calculateBmi } from '../../vitals/weight/weightRules.ts';

/** The history, oldest first, ending at the current weight. */
function normalizeWeightHistory(history: Weighing[], weight: number, now: Date): Weighing[] {
  const last = history.at(-1);
  const isMissing = weight > 0 && (!last || Math.abs(last.weight - weight) > 0.05);
  return isMissing ? [...history, { recordedAt: now.toISOString(), weight }] : history;
}

/** Weight and BMI are 0 when unknown. `lostKg` is 0 after a gain, and for who should not lose. */
export function bodyProgress(body: BodyMetricsState, isLosing: boolean, now: Date) {
  const weight = parseDecimal(body.currentWeight) ?? 0;
  const history = normalizeWeightHistory(lastOfEachDay(body.history), weight, now);
  const reference = parseDecimal(body.startWeight) || history[0]?.weight || weight;
  const lostKg = weight > 0 && isLosing ? Math.max(0, roundTo(reference - weight, 1)) : 0;
  return { weight, bmi: calculateBmi(weight, parseDecimal(body.heightCm) ?? 0), lostKg, history };
}

export const CHART = { width: 260, height: 88, margin: 7 };
const MOST_POINTS = 6;
/** Keeps a change of a few grams from filling the chart. */
const LEAST_RANGE_KG = 0.6;

export type ShareWeightChart = NonNullable<ReturnType<typeof buildWeightChart>>;

/** The last weighings as points of the chart; null with fewer than two. */
export function buildWeightChart(history: Weighing[]) {
  const shown = history.slice(-MOST_POINTS);
  if (shown.length < 2) return null;
  const weights = shown.map(({ weight }) => weight);
  const [min, max] = [Math.min(...weights), Math.max(...weights)];
  const range = Math.max(LEAST_RANGE_KG, max - min);
  const { width, height, margin } = CHART;
  const points = weights.map((weight, i) => ({
    x: (i * width) / (shown.length - 1),
    y: height - margin - ((weight - min) / range) * (height - 2 * margin),
  }));
  return { points, min, max, dates: shown.map(({ recordedAt }) => recordedAt) };
}
