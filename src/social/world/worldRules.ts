const FIGURES = [
  'avg_vie',
  'avg_steps',
  'avg_sleep_min',
  'avg_water',
  'avg_jump',
  'avg_calories',
  'avg_weight',
  'avg_height',
  'users',
] as const;

type WorldFigure = (typeof FIGURES)[number];

/** A country's daily averages. A figure that none of its members has is missing, and ranks as 0. */
export type WorldCountryStats = { country_code: string } & Partial<Record<WorldFigure, number | null>>;

export interface WorldMetric {
  key: string;
  field: WorldFigure;
  /** The text that puts the unit to a value. */
  unitKey?: string;
}

export const WORLD_METRICS: WorldMetric[] = [
  { key: 'score', field: 'avg_vie' },
  { key: 'steps', field: 'avg_steps' },
  { key: 'sleep', field: 'avg_sleep_min', unitKey: 'app.social.units.minutes' },
  { key: 'water', field: 'avg_water', unitKey: 'awardsScreen.values.glasses' },
  { key: 'jump', field: 'avg_jump' },
  { key: 'calories', field: 'avg_calories', unitKey: 'awardsScreen.values.kcal' },
  { key: 'weight', field: 'avg_weight', unitKey: 'app.social.units.kg' },
  { key: 'height', field: 'avg_height', unitKey: 'app.social.units.cm' },
];

/** In the order of `FIGURES`. */
const SAMPLE = {
  JP: [94, 11840, 456, 11, 128, 2140, 62, 171, 182],
  SE: [92, 11220, 448, 10, 116, 2210, 69, 175, 147],
  TR: [89, 10490, 431, 9, 121, 2280, 74, 173, 264],
  IT: [86, 9820, 425, 8, 102, 2360, 72, 174, 138],
  DE: [84, 9540, 419, 8, 94, 2410, 77, 176, 171],
  GB: [81, 9010, 410, 8, 88, 2470, 79, 175, 159],
  FR: [79, 8740, 405, 7, 85, 2440, 76, 174, 144],
  US: [75, 8120, 392, 7, 79, 2620, 83, 177, 305],
  IN: [73, 7860, 387, 7, 82, 2330, 68, 169, 289],
};

export const WORLD_HEALTH_SAMPLE: WorldCountryStats[] = Object.entries(SAMPLE).map(([country_code, values]) => ({
  country_code,
  ...Object.fromEntries(FIGURES.map((name, i) => [name, values[i]])),
}));

/** Largest first; ties keep their order. */
export const rankBy = <Row extends WorldCountryStats>(rows: Row[], field: WorldFigure) =>
  rows.toSorted((a, b) => (b[field] ?? 0) - (a[field] ?? 0));

/** By score, then by steps. */
export const rankCountries = <Row extends WorldCountryStats>(rows: Row[]) =>
  rankBy(rankBy(rows, 'avg_steps'), 'avg_vie');

export const PAGE_SIZE = 3;

export const lowestCountries = <Row extends WorldCountryStats>(ranked: Row[]) =>
  ranked.toSorted((a, b) => (a.avg_vie ?? 0) - (b.avg_vie ?? 0)).slice(0, PAGE_SIZE);

/** The offset of the next page, or of the first after the last. */
export const advanceMetricPage = (offset: number, count: number) =>
  offset + PAGE_SIZE >= count ? 0 : offset + PAGE_SIZE;

export const getCountryRank = (ranked: WorldCountryStats[], country: WorldCountryStats, field: WorldFigure) =>
  rankBy(ranked, field).indexOf(country) + 1;
