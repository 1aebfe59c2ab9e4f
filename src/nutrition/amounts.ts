import { toAmount } from '../shared/numbers.ts';

export const wholeKcal = (value: unknown) => Math.round(toAmount(value));

export const toText = (value: unknown) => String(value ?? '').trim();

/** Undefined for a figure that is missing, which is not the same as 0. */
export const toFigure = (value: unknown) => (toText(value) ? toAmount(value) : undefined);

/** All in grams, sodium too. */
const NUTRIENTS = ['fat', 'sugar', 'protein', 'carbohydrate', 'fiber', 'sodium', 'saturatedFat'] as const;
export type Nutrient = (typeof NUTRIENTS)[number];
/** Those that are known. */
export type Nutrients = Partial<Record<Nutrient, number>>;

export const mapNutrients = <Value>(figureOf: (name: Nutrient) => Value) =>
  Object.fromEntries(NUTRIENTS.map((name) => [name, figureOf(name)])) as Record<Nutrient, Value>;

/** The nutrients of a record or of a reply, which may spell one in snake case. */
export const readNutrients = (source: Partial<Record<Nutrient | 'saturated_fat', unknown>>): Nutrients =>
  mapNutrients((name) => toFigure(source[name] ?? (name === 'saturatedFat' ? source.saturated_fat : undefined)));

export const splitIngredients = (text: unknown): string[] => toText(text).split(/[,;]+/).map(toText).filter(Boolean);
