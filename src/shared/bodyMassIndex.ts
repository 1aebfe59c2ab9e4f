/** Null when the weight or the height is missing. */
export const bodyMassIndex = (kg: number, cm: number) => (kg > 0 && cm > 0 ? kg / (cm / 100) ** 2 : null);

type Measure = number | string | null | undefined;

/** The body mass index as a text with one decimal; the number 0 when the weight (kg) or the height (cm) is missing. */
export const hesaplaBMI = (kilo: Measure, boy: Measure): string | 0 =>
  bodyMassIndex(Number(kilo), Number(boy))?.toFixed(1) ?? 0;

/** Height in cm, weights in kg. 0 or nothing is unknown. */
export interface BodyFigures {
  height: number;
  current: number;
  /** The weight when the target was set. */
  start?: number;
  target?: number;
  /** The least that was weighed in the last year. */
  lowest?: number;
  /** The time of the last weighing, when the target was saved too. */
  weighedAt?: string;
  /** Some tell only in the calorie survey what they weigh, or that they want to gain. A lower target set later replaces it. */
  survey?: { heightCm: number; weightKg: number; goalMode: string; updatedAt: string } | null;
}

/** Below (-1), within (0) or above (1) the healthy range, by the index as it is shown. Within it when unknown. */
function rangeOf(kg: number, cm: number): number {
  const bmi = Number(hesaplaBMI(kg, cm)) || 18.5;
  if (bmi < 18.5) return -1;
  return bmi < 25 ? 0 : 1;
}

/**
 * Whether it does this person good to lose weight. Only then may the app praise, reward or advise losing weight, eating
 * less or burning off what was eaten. It does no good to who wants to gain, is too thin, was so lately or has such a
 * target; whoever is above the healthy range has weight to lose all the same.
 */
export function isLosingAnAim(figures: BodyFigures): boolean {
  const { height, current, start, target = 0, lowest = 0, weighedAt = '' } = figures;
  const from = start || current;
  const hasLowerTarget = target > 0 && target < from;
  const survey = hasLowerTarget && weighedAt > (figures.survey?.updatedAt ?? '') ? null : figures.survey;
  if ((from > 0 && target > from) || survey?.goalMode === 'gain') return false;
  const range = (kg: number) => rangeOf(kg, height || (survey?.heightCm ?? 0));
  return range(current) > 0 || [current, from, target, lowest, survey?.weightKg ?? 0].every((kg) => range(kg) >= 0);
}
