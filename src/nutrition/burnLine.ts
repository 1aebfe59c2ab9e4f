import type { TFunction } from 'i18next';
import { formatNumber } from '../core/i18n/format.ts';
import type { PendingBurnEntry } from './burnRules.ts';
import { getLocalizedHungryAmountLabel } from './foodTitles.ts';

/** How much of a food is left to walk off, for the line under its title. */
export function burnLine(food: PendingBurnEntry, t: TFunction): string {
  const { calories, amountLabel, burnedCalories } = food;
  const remainingCalories = formatNumber(food.remainingCalories);
  if (burnedCalories > 0) {
    return t('hungry.pendingProgress', { burnedCalories: formatNumber(burnedCalories), remainingCalories });
  }
  // Most meals have no other amount than their calories, which need not stand there twice.
  if (!amountLabel || amountLabel === `${calories} kcal`) {
    return t('walk.burnRemainingKcal', { calories: remainingCalories });
  }
  const amount = getLocalizedHungryAmountLabel(food, t);
  return t('hungry.pendingAmountRemaining', { amountLabel: amount, remainingCalories });
}
