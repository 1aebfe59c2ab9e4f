import { joined } from '../../core/i18n/format.ts';
import type { CustomBeverage } from '../../core/records/habits/customBeverages.ts';
import { toAmount } from '../../shared/numbers.ts';
import { comparableTitle } from '../../shared/titles.ts';

/** A drink other than water. */
export interface NonWaterBeverage {
  id: string;
  title: string;
  /** kcal per serving. */
  calories: number;
  /** The serving. */
  amountLabel: string;
  emoji: string;
}

type Translate = (key: string) => string;

const CATALOGUE: [id: string, title: string, calories: number, amountLabel: string, emoji: string][] = [
  ['ayran', 'Ayran', 68, '1 bardak', '🥛'],
  ['sut', 'Sut', 122, '1 bardak', '🥛'],
  ['kakao', 'Kakao', 118, '1 kupa', '🍫'],
  ['sicak-cikolata', 'Sicak Cikolata', 190, '1 kupa', '🍫'],
  ['kahve', 'Kahve', 10, '1 fincan', '☕'],
  ['turk-kahvesi', 'Turk Kahvesi', 7, '1 fincan', '☕'],
  ['filtre-kahve', 'Filtre Kahve', 5, '1 kupa', '☕'],
  ['espresso', 'Espresso', 5, '1 shot', '☕'],
  ['americano', 'Americano', 8, '1 kupa', '☕'],
  ['latte', 'Latte', 135, '1 kupa', '☕'],
  ['cappuccino', 'Cappuccino', 120, '1 kupa', '☕'],
  ['mocha', 'Mocha', 210, '1 kupa', '☕'],
  ['soguk-kahve', 'Soguk Kahve', 95, '1 bardak', '🧋'],
  ['cold-brew', 'Cold Brew', 15, '1 bardak', '🧋'],
  ['iced-latte', 'Iced Latte', 145, '1 bardak', '🧋'],
  ['cay', 'Cay', 2, '1 bardak', '🍵'],
  ['yesil-cay', 'Yesil Cay', 2, '1 bardak', '🍵'],
  ['bitki-cayi', 'Bitki Cayi', 4, '1 bardak', '🍵'],
  ['soguk-cay', 'Soguk Cay', 88, '1 sise', '🧋'],
  ['meyve-suyu', 'Meyve Suyu', 96, '1 bardak', '🧃'],
  ['koruk-suyu', 'Koruk Suyu', 55, '1 bardak', '🍇'],
  ['sebze-suyu', 'Sebze Suyu', 45, '1 bardak', '🥕'],
  ['salgam', 'Salgam', 25, '1 bardak', '🥤'],
  ['komposto', 'Komposto', 85, '1 bardak', '🍑'],
  ['hosaf', 'Hosaf', 80, '1 bardak', '🍑'],
  ['kola', 'Kola', 140, '1 kutu', '🥤'],
  ['gazoz', 'Gazoz', 150, '1 sise', '🥤'],
  ['limonata', 'Limonata', 120, '1 bardak', '🍋'],
  ['soda', 'Soda', 0, '1 sise', '🥤'],
  ['maden-suyu', 'Maden Suyu', 0, '1 sise', '🥤'],
  ['limonlu-soda', 'Limonlu Soda', 12, '1 sise', '🍋'],
  ['enerji-icecegi', 'Enerji Icecegi', 114, '1 kutu', '⚡'],
  ['kefir', 'Kefir', 60, '1 sise', '🥛'],
  ['smoothie', 'Smoothie', 180, '1 sise', '🍓'],
  ['milkshake', 'Milkshake', 320, '1 bardak', '🥤'],
  ['boza', 'Boza', 190, '1 bardak', '🥤'],
];

/** The drinks that everybody finds on the list. */
export const NON_WATER_BEVERAGES: NonWaterBeverage[] = CATALOGUE.map(([id, title, calories, amountLabel, emoji]) => ({
  id,
  title,
  calories,
  amountLabel,
  emoji,
}));

/** "soguk-cay" is told by the text "sogukCay". */
const BEVERAGE_TITLE_KEYS = new Map(
  NON_WATER_BEVERAGES.map(({ id }) => [
    id,
    `waterAnim.beverageItems.${id.replace(/-(.)/g, (_, letter) => letter.toUpperCase())}`,
  ]),
);

const BEVERAGE_AMOUNT_KEYS = new Map([
  ['1 bardak', 'waterAnim.beverageAmounts.oneGlass'],
  ['1 kupa', 'waterAnim.beverageAmounts.oneMug'],
  ['1 fincan', 'waterAnim.beverageAmounts.oneCup'],
  ['1 shot', 'waterAnim.beverageAmounts.oneShot'],
  ['1 sise', 'waterAnim.beverageAmounts.oneBottle'],
  ['1 kutu', 'waterAnim.beverageAmounts.oneCan'],
]);

/** Whatever holds one of these is a drink. */
const BEVERAGE_TITLE_FRAGMENTS = [
  ...['kahve', 'cay', 'latte', 'cappuccino', 'mocha', 'smoothie', 'milkshake', 'soda', 'maden suyu', 'gazoz', 'salgam'],
  ...['komposto', 'hosaf', 'kefir', 'ayran', 'sut', 'limonata', 'kola', 'enerji icecegi', 'cikolata', 'suyu'],
];

const slugifyBeverageTitle = (title: string) =>
  comparableTitle(title)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '') || 'ozel-sivi';

export const createCustomBeverageId = (title: string) => `custom-${slugifyBeverageTitle(title)}`;

const letters = new Intl.Segmenter();

/** The list has room for one sign, so a word or a second emoji is left out. */
const firstSign = (text = '') => [...letters.segment(text.trim())][0]?.segment;

/** Normalises a drink and drops unknown fields. */
export function normalizeNonWaterBeverage(raw: Partial<NonWaterBeverage>): NonWaterBeverage {
  const title = (raw.title ?? '').trim();
  return {
    id: raw.id || createCustomBeverageId(title),
    title,
    calories: toAmount(raw.calories),
    amountLabel: raw.amountLabel?.trim() || '1 bardak',
    emoji: firstSign(raw.emoji) ?? '🧃',
  };
}

/** The drinks of the list and the user's own by title, in Turkish order. An own drink takes the place of one of its name. */
export function mergeNonWaterBeverages(custom: Partial<CustomBeverage>[] = []): NonWaterBeverage[] {
  const drinks = [...NON_WATER_BEVERAGES, ...custom.map(normalizeNonWaterBeverage)];
  const byTitle = new Map(drinks.map((drink) => [comparableTitle(drink.title), drink]));
  return [...byTitle.values()].sort((a, b) => a.title.localeCompare(b.title, 'tr'));
}

const KNOWN_TITLES = new Set(NON_WATER_BEVERAGES.map(({ title }) => comparableTitle(title)));

/** Whether a logged food is a drink, by its title alone. @public */
export function isNonWaterBeverageTitle(title: string): boolean {
  const name = comparableTitle(title);
  return KNOWN_TITLES.has(name) || BEVERAGE_TITLE_FRAGMENTS.some((fragment) => name.includes(fragment));
}

/** Undefined for one of the user's own. */
export const beverageTitleKey = ({ id }: NonWaterBeverage) => BEVERAGE_TITLE_KEYS.get(id.trim());

/** One of the user's own, not of everybody's list. */
export const isOwnBeverage = (drink: NonWaterBeverage) => beverageTitleKey(drink) === undefined;

/** In the language of the screen. The user's own drinks keep the title that they were given. */
export function getLocalizedNonWaterBeverageTitle(drink: NonWaterBeverage, t: Translate): string {
  const key = beverageTitleKey(drink);
  return key ? t(key) : drink.title;
}

export function getLocalizedNonWaterBeverageAmountLabel(label: string, t: Translate): string {
  const key = BEVERAGE_AMOUNT_KEYS.get(comparableTitle(label));
  return key ? t(key) : joined(label);
}
