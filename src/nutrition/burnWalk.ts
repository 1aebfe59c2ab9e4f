import type { TFunction } from 'i18next';
import type { PendingBurnEntry } from './burnRules.ts';
import { getLocalizedHungryFoodTitle } from './foodTitles.ts';

/** What the walking screen needs to walk off a food. */
export interface BurnWalkParams {
  hedefKalori: number;
  kilo: number;
  gida: string;
  walkMode: 'burn-food';
  consumptionEntryId: string;
}

export const burnWalkParams = (food: PendingBurnEntry, t: TFunction): BurnWalkParams => ({
  hedefKalori: Math.max(0, Math.round(food.remainingCalories || food.calories || 0)),
  kilo: 70,
  gida: getLocalizedHungryFoodTitle(food, t),
  walkMode: 'burn-food',
  consumptionEntryId: food.id,
});

/** The walk that balances so many kcal. */
export const walkFor = (calories: number) =>
  calories > 0
    ? { minutes: Math.max(15, Math.round((calories / 70) * 18)), km: Math.max(1, calories / 52.5) }
    : { minutes: 0, km: 0 };
