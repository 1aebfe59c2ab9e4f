/** Null when the weight or the height is missing. */
export const bodyMassIndex = (kg: number, cm: number) => (kg > 0 && cm > 0 ? kg / (cm / 100) ** 2 : null);

type Measure = number | string | null | undefined;

/** The body mass index as a text with one decimal; the number 0 when the weight (kg) or the height (cm) is missing. */
export const hesaplaBMI = (kilo: Measure, boy: Measure): string | 0 =>
  bodyMassIndex(Number(kilo), Number(boy))?.toFixed(1) ?? 0;
