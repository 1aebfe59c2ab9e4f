import { joined } from '../core/i18n/format.ts';
import { comparableTitle } from '../shared/titles.ts';
import { ALISVERIS_OYUNU_GIDA_HAVUZU, type FoodPoolItem } from './foodPools.ts';
import { HUNGRY_MENU_ITEMS } from './menuItems.ts';

type Translate = (key: string) => string;

/** Finds the food of a title that was logged in Turkish. Of equal titles the later one counts. */
const HUNGRY_FOOD_TITLE_IDS = new Map([
  ...ALISVERIS_OYUNU_GIDA_HAVUZU.map(({ id, ad }) => [comparableTitle(ad), id] as const),
  ...HUNGRY_MENU_ITEMS.map(({ id, title }) => [comparableTitle(title), id] as const),
  ['balik', 'menu-balik-izgara'],
  ['somon', 'menu-somon-tabak'],
  ['cay', 'menu-soguk-cay'],
]);

/** A logged meal's title in the language of the screen; a title of the user's own stays as it is. */
export function getLocalizedHungryFoodTitle(title: string, t: Translate): string {
  const id = HUNGRY_FOOD_TITLE_IDS.get(comparableTitle(title));
  return id ? t(`hungry.foods.${id}`) : title;
}

export const getLocalizedHungryAmountLabel = (label: string | undefined, t: Translate): string =>
  joined((label ?? '').trim().replace(/\bbardak\b/gi, () => t('world.units.glass')));

/** A pool food that is on the menu too shares the menu's text. */
export const getPoolFoodTitle = ({ id, ad }: FoodPoolItem, t: Translate): string =>
  t(`hungry.foods.${HUNGRY_MENU_ITEMS.find(({ title }) => title === ad)?.id ?? id}`);
