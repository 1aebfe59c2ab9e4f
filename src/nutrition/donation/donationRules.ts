import { BAGIS_KURUMLARI, getVarsayilanBagisKurumu } from '../../shared/charities.ts';
import { clamp, sum } from '../../shared/numbers.ts';
import type { FoodPrediction } from '../estimate/prediction.ts';

export type Meal = Pick<FoodPrediction, 'food' | 'calories' | 'estimatedPortionGrams'>;

/** A meal whose price is given instead. */
export interface Donation {
  food: string;
  calories: number;
  /** Turkish lira. */
  amount: number;
  /** The walk that would burn the meal. */
  estimatedMinutes: number;
  charityName?: string;
  note?: string;
}

/** Lira by kind of food. Each counts once when one of its words occurs in the name. */
const ADJUSTMENTS: [words: RegExp, lira: number][] = [
  [/burger|pizza|doner|döner|kebap|et|steak|lahmacun|pide/, 35],
  [/tatli|tatlı|dessert|cake|pasta|baklava/, 20],
  [/kahve|coffee|icecek|içecek|drink/, -15],
  [/salata|salad|corba|çorba|meyve|fruit/, -10],
];

export const yuvarlaBesTl = (amount: number) => Math.round(amount / 5) * 5;

/** Roughly what the meal costs, as a donation to the default charity. */
export function hesaplaYemekBagisi({ food, calories, estimatedPortionGrams = 0 }: Meal) {
  const base = 55 + calories * 0.18 + estimatedPortionGrams * 0.12;
  const adjustment = sum(ADJUSTMENTS.map(([words, lira]) => (words.test(food.toLowerCase()) ? lira : 0)));
  const charityName: string = getVarsayilanBagisKurumu().name;
  return { amount: clamp(yuvarlaBesTl(base + adjustment), 40, 450), charityName };
}

/** A charity's name in the interface language; the server gets the name as it is. */
export function charityLabel(charityName: string | undefined, t: (key: string) => string): string {
  const charity = BAGIS_KURUMLARI.find(({ name }) => name === charityName) ?? getVarsayilanBagisKurumu();
  return t(`app.nutrition.charities.${charity.id}`);
}
