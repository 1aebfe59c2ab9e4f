import { useFocusEffect } from '@react-navigation/core';
import { startTransition, useCallback, useEffect, useOptimistic, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { isSameTitle } from '../../shared/titles.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { getLocalizedNonWaterBeverageTitle, NON_WATER_BEVERAGES } from './beverageCatalogue.ts';
import {
  type BeverageAction,
  type BeverageRow,
  buildBeverageRows,
  keepPlaces,
  mutateLocalBeverageRows,
  sortBeverageRows,
} from './beverageRules.ts';
import {
  type BeverageLists,
  changeBeverage,
  finishDrinkCalories,
  readBeverages,
  refreshBeverages,
  restoreBeverage,
  saveCustomDrink,
} from './beverageService.ts';

const warn = (error: unknown) => console.warn('Icecek kaydi guncellenemedi:', error);

type Change = { drink: BeverageRow; action: BeverageAction };

/** What the lists will be once the change is stored. */
function afterChange({ rows, hidden }: BeverageLists, { drink, action }: Change): BeverageLists {
  const changed = mutateLocalBeverageRows(rows, drink, action);
  return { rows: action === 'clear' ? changed.filter(({ id }) => id !== drink.id) : changed, hidden };
}

/** Flushes the debounced calorie total when the screen or the app is left. */
function countCaloriesOnLeaving() {
  const leaving = phone.appState.onChange((state) => state !== 'active' && void finishDrinkCalories());
  return () => {
    leaving.remove();
    void finishDrinkCalories();
  };
}

/** The drinks other than water, and what was drunk of them today. */
export function useBeverages(userId: string) {
  const { t, i18n } = useTranslation();
  const { language } = i18n;
  const sort = useCallback(
    (rows: BeverageRow[]) => sortBeverageRows(rows, (row) => getLocalizedNonWaterBeverageTitle(row, t), language),
    [t, language],
  );
  // The drinks that everybody has stand there from the first moment on, so that nothing below them jumps.
  const [stored, setStored] = useState<BeverageLists>(() => ({
    rows: sort(buildBeverageRows(NON_WATER_BEVERAGES, [])),
    hidden: [],
  }));
  const [lists, changeOnScreen] = useOptimistic(stored, afterChange);
  const isInUse = useRef(false);

  /** Puts the drinks in order. One that somebody has just put on the list stands first. */
  const arrange = useCallback(
    ({ rows, hidden }: BeverageLists, newTitle?: string) => {
      const sorted = sort(rows);
      const newest = sorted.filter(({ title }) => newTitle && isSameTitle(title, newTitle));
      startTransition(() => setStored({ rows: [...new Set([...newest, ...sorted])], hidden }));
    },
    [sort],
  );
  /** Shows new counts, but moves nothing under the finger. */
  const update = useCallback(
    (news: BeverageLists) =>
      startTransition(() => setStored(({ rows }) => ({ ...news, rows: keepPlaces(news.rows, rows) }))),
    [],
  );

  const { data } = useScreenData({ read: () => readBeverages(userId), refresh: () => refreshBeverages(userId) });
  useEffect(() => {
    if (!data) return;
    // A drink may have been counted since this was read: it would drop out again.
    if (isInUse.current) void readBeverages(userId).then(update);
    else arrange(data);
  }, [data, userId, arrange, update]);
  // Each visit sorts the list anew.
  useFocusEffect(
    useCallback(() => {
      isInUse.current = false;
    }, []),
  );
  useFocusEffect(countCaloriesOnLeaving);

  const change = useCallback(
    (drink: BeverageRow, action: BeverageAction) => {
      isInUse.current = true;
      startTransition(async () => {
        changeOnScreen({ drink, action });
        await changeBeverage(userId, drink, action).catch(warn); // then the list shows again what is stored
        update(await readBeverages(userId));
      });
    },
    [userId, changeOnScreen, update],
  );

  return {
    ...lists,
    changeBeverage: change,
    async restoreBeverage({ id, title }: BeverageRow) {
      isInUse.current = true;
      await restoreBeverage(userId, id).catch(warn);
      arrange(await readBeverages(userId), title);
    },
    /** Rejects when the phone could not store it. */
    async saveCustomDrink(drink: Parameters<typeof saveCustomDrink>[1]) {
      isInUse.current = true;
      await saveCustomDrink(userId, drink);
      arrange(await readBeverages(userId), drink.title);
    },
  };
}
