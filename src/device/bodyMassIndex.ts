type Measure = number | string | null | undefined;

/** The body mass index as a text with one decimal; the number 0 when the weight (kg) or the height (cm) is missing. */
export function hesaplaBMI(kilo: Measure, boy: Measure): string | 0 {
  const [weight, metres] = [Number(kilo), Number(boy) / 100];
  return weight && metres ? (weight / metres ** 2).toFixed(1) : 0;
}
