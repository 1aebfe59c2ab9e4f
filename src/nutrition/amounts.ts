import { toAmount } from '../shared/numbers.ts';

export const wholeKcal = (value: unknown) => Math.round(toAmount(value));

export const toText = (value: unknown) => String(value ?? '').trim();

/** All in grams, sodium too. */
const NUTRIENTS = ['fat', 'sugar', 'protein', 'carbohydrate', 'fiber', 'sodium', 'saturatedFat'] as const;
export type Nutrient = (typeof NUTRIENTS)[number];
export type Nutrients = Record<Nutrient, number>;

export const mapNutrients = <Value>(figureOf: (name: Nutrient) => Value) =>
  Object.fromEntries(NUTRIENTS.map((name) => [name, figureOf(name)])) as Record<Nutrient, Value>;

/** The nutrients of a record or of a reply, which may spell one in snake case. */
export const readNutrients = (source: Partial<Record<Nutrient | 'saturated_fat', unknown>>): Nutrients =>
  mapNutrients((name) => toAmount(source[name] ?? (name === 'saturatedFat' ? source.saturated_fat : 0)));

export const splitIngredients = (text: unknown): string[] => toText(text).split(/[,;]+/).map(toText).filter(Boolean);
