import { toAmount, withoutGrouping } from '../shared/numbers.ts';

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

const GRAMS_PER_UNIT: Record<string, number> = {
  g: 1,
  gr: 1,
  gram: 1,
  grams: 1,
  kg: 1000,
  ml: 1,
  cl: 10,
  l: 1000,
  lt: 1000,
};

/** The first number that has a unit, in whole grams; a millilitre counts as a gram. */
export function portionGramsOf(amount: string): number | undefined {
  for (const [, number = '', unit = ''] of amount.toLowerCase().matchAll(/(\d+(?:[.,]\d+)?)\s*(\p{L}+)/gu)) {
    const perUnit = GRAMS_PER_UNIT[unit] ?? 0;
    // "1.000 g" is a thousand, but "1.000 kg" is one.
    const plain = perUnit === 1 ? withoutGrouping(number) : number;
    const grams = Math.round(Number(plain.replace(',', '.')) * perUnit);
    if (grams > 0) return grams;
  }
  return undefined;
}

export const splitIngredients = (text: unknown): string[] => toText(text).split(/[,;]+/).map(toText).filter(Boolean);
