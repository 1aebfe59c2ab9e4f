import type { TFunction } from 'i18next';
import { joined } from '../core/i18n/format.ts';
import type { ConsumptionEntry } from '../core/records/nutrition/consumptionLog.ts';
import { getLocalizedNonWaterBeverageAmountLabel } from '../habits/water/beverageCatalogue.ts';

type Named = Pick<ConsumptionEntry, 'title' | 'titleKey' | 'amountLabel'>;

/** A logged food's title: a built-in one in the language of the screen, one that was typed as it is. */
export const getLocalizedHungryFoodTitle = ({ title, titleKey }: Omit<Named, 'amountLabel'>, t: TFunction): string =>
  titleKey ? t(titleKey, title) : title;

export const getLocalizedHungryAmountLabel = ({ titleKey, amountLabel = '' }: Named, t: TFunction): string =>
  joined(titleKey ? getLocalizedNonWaterBeverageAmountLabel(amountLabel, t) : amountLabel);
