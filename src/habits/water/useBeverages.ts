import { useFocusEffect } from '@react-navigation/core';
import { startTransition, useCallback, useOptimistic, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { onDayChange } from '../../core/day/dayChange.ts';
import { phone } from '../../phone/index.ts';
import { getLocalizedNonWaterBeverageTitle, normalizeBeverageText } from './beverageCatalogue.ts';
import { type BeverageAction, type BeverageRow, mutateLocalBeverageRows, sortBeverageRows } from './beverageRules.ts';
import {
  type BeverageLists,
  changeBeverage,
  finishDrinkCalories,
  readBeverages,
  refreshBeverages,
  restoreBeverage,
  saveCustomDrink,
} from './beverageService.ts';

type Change = { drink: BeverageRow; action: BeverageAction };

/** The lists as they will be once the change is stored. Nothing moves under the finger but what is taken off the list. */
function afterChange({ rows, hidden }: BeverageLists, { drink, action }: Change): BeverageLists {
  const changed = mutateLocalBeverageRows(rows, drink, action);
  if (action !== 'clear') return { rows: changed, hidden };
  const isGone = ({ id }: BeverageRow) => id === drink.id;
  return { rows: changed.filter((row) => !isGone(row)), hidden: [...hidden, ...changed.filter(isGone)] };
}

/** The drinks other than water, and what was drunk of them today. */
export function useBeverages(userId: string) {
  const { t, i18n } = useTranslation();
  const { language } = i18n;
  const [stored, setStored] = useState<BeverageLists>({ rows: [], hidden: [] });
  const [lists, changeOnScreen] = useOptimistic(stored, afterChange);

  /** The drink that somebody has just put on the list stands first. */
  const take = useCallback(
    ({ rows, hidden }: BeverageLists, newTitle?: string) => {
      const titleOf = (row: BeverageRow) => getLocalizedNonWaterBeverageTitle(row, t);
      const isNew = ({ title }: BeverageRow) =>
        newTitle !== undefined && normalizeBeverageText(title) === normalizeBeverageText(newTitle);
      const sorted = sortBeverageRows(rows, titleOf, language);
      const news = { rows: [...sorted.filter(isNew), ...sorted.filter((row) => !isNew(row))], hidden };
      startTransition(() => setStored(news));
    },
    [t, language],
  );

  useFocusEffect(
    useCallback(() => {
      const load = async () => {
        take(await readBeverages(userId));
        take(await refreshBeverages(userId));
      };
      void load();
      const listening = [
        onDayChange(load),
        phone.appState.onChange((state) => void (state === 'active' ? load() : finishDrinkCalories())),
      ];
      return () => {
        for (const one of listening) one.remove();
        void finishDrinkCalories();
      };
    }, [userId, take]),
  );

  return {
    ...lists,
    changeBeverage: (drink: BeverageRow, action: BeverageAction) =>
      startTransition(async () => {
        changeOnScreen({ drink, action });
        try {
          await changeBeverage(userId, drink, action);
          startTransition(() => setStored((before) => afterChange(before, { drink, action })));
        } catch (error) {
          console.warn('Icecek kaydi guncellenemedi:', error); // the list shows again what is stored
        }
      }),
    async restoreBeverage({ id, title }: BeverageRow) {
      await restoreBeverage(userId, id).catch((error) => console.warn('Icecek kaydi guncellenemedi:', error));
      take(await readBeverages(userId), title);
    },
    /** Rejects when the phone could not store it. */
    async saveCustomDrink(drink: Parameters<typeof saveCustomDrink>[1]) {
      await saveCustomDrink(userId, drink);
      take(await readBeverages(userId), drink.title);
    },
  };
}
