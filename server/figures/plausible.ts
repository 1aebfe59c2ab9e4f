/** What a person can weigh, measure or do in a day. Owners keep whatever they record; others see only these. */
const RANGES = {
  steps: [0, 150_000],
  jumps: [0, 50_000],
  water: [0, 60],
  calories: [0, 20_000],
  sleep: [0, 24],
  heart_rate: [25, 240],
  score: [0, 100_000],
  distance_km: [0, 300],
  weightKg: [20, 400],
  heightCm: [80, 260],
  /** The water race is a game: its glasses are not drunk. */
  raceFigure: [0, 100_000],
} as const;

/** The value, or undefined when it cannot be true. */
export function plausible(figure: keyof typeof RANGES, value: number | null | undefined): number | undefined {
  const [least, most] = RANGES[figure];
  return value != null && value >= least && value <= most ? value : undefined;
}
