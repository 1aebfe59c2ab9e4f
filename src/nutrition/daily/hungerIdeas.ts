import { type FoodRecord, foodTextKeys } from '../../core/records/nutrition/foods.ts';
import { withoutBlanks } from '../../shared/foodCodes.ts';
import { comparableTitle } from '../../shared/titles.ts';
import { wholeKcal } from '../amounts.ts';
import { ALISVERIS_OYUNU_GIDA_HAVUZU, getPoolFoodKey } from '../foodPools.ts';
import {
  FOOD_CATEGORY_LABEL_KEYS,
  type FoodCategory,
  HUNGRY_MENU_ITEMS,
  MENU_SECTION_KEYS,
  MENU_SECTION_PREFIX,
  type MenuSection,
  resolveStoredMenuSectionKey,
} from '../menuItems.ts';

/** Something to eat or drink, from the menu, the pools or the stored foods. */
export interface HungerIdea {
  id: string;
  /** Shown and logged. */
  title: string;
  /** The catalogue's key of the title, unless somebody typed it. */
  titleKey?: string;
  calories: number;
  /** Of a stored food, as it was entered. */
  amount?: string;
  emoji: string;
  category: string;
  isDrink: boolean;
  menuSection: MenuSection;
  /** Within what remains of today's target. */
  fits: boolean;
}

type Translate = (key: string) => string;

const MAX_IDEAS_PER_SECTION = 24;

/** The first rule counts whose category fits, or one of whose words occurs in the title, in plain letters. */
const SECTION_RULES: [MenuSection, words: RegExp, ...FoodCategory[]][] = [
  ['breakfasts', /kahvalti|omlet|menemen|yumurta|gozleme|pankek|yulaf/],
  ['salads', /salata|gavurdagi|sezar/],
  ['drinks', /ayran|kahve|smoothie|meyve suyu|limonata|(?<!ci)kola|gazoz|milkshake|enerji icecegi|soguk cay/, 'icecek'],
  ['fruits', /elma|muz|portakal|cilek|uzum|avokado/, 'meyve'],
  ['nuts', /kuruyemis|badem|ceviz|findik|fistik/, 'kuruyemis'],
  ['desserts', /tatli|baklava|sutlac|donut|dondurma|cikolata|kurabiye|kek/, 'tatli'],
  ['soups', /corba|mercimek|ezogelin|yayla|sehriye/],
  ['mainCourses', /kebap|pizza|patates kizartmasi|balik|tavuk|hot dog|burger|somon/, 'fast_food', 'protein'],
];

export function resolveMenuSectionKey(category: FoodCategory | undefined, title: string): MenuSection {
  const plain = comparableTitle(title).normalize('NFD').replace(/\p{M}/gu, '').replaceAll('ı', 'i');
  const rule = SECTION_RULES.find(
    ([, words, ...categories]) => words.test(plain) || categories.some((one) => one === category),
  );
  return rule?.[0] ?? 'snacks';
}

/** The newest record of each product. One without a barcode is known by its name. */
const newestOfEach = (foods: FoodRecord[]) =>
  new Map(foods.toReversed().map((food) => [withoutBlanks(food.barcode) || comparableTitle(food.name), food])).values();

/** The lightest first. Of foods with the same stored title and calories, the one added last stays. */
export function buildHungerIdeas(remaining: number, foods: FoodRecord[], t: Translate): HungerIdea[] {
  const ideas = new Map<string, HungerIdea>();
  const add = (storedTitle: string, idea: Omit<HungerIdea, 'title' | 'isDrink' | 'fits'>, category?: FoodCategory) => {
    const title = idea.titleKey ? t(idea.titleKey) : storedTitle.trim();
    if (idea.calories <= 0 || !title) return;
    ideas.set(`${comparableTitle(storedTitle)}|${idea.calories}`, {
      ...idea,
      title,
      isDrink: category === 'icecek' || idea.menuSection === 'drinks',
      fits: idea.calories <= remaining,
    });
  };

  for (const { title, categoryKey, ...item } of HUNGRY_MENU_ITEMS) {
    const texts = { titleKey: `hungry.foods.${item.id}`, category: t(FOOD_CATEGORY_LABEL_KEYS[categoryKey]) };
    add(title, { ...item, ...texts }, categoryKey);
  }
  for (const food of ALISVERIS_OYUNU_GIDA_HAVUZU) {
    const { id, ad, kalori: calories, gorsel: emoji, kategori } = food;
    const texts = { titleKey: getPoolFoodKey(food), category: t(FOOD_CATEGORY_LABEL_KEYS[kategori]) };
    add(ad, { id, calories, emoji, menuSection: resolveMenuSectionKey(kategori, ad), ...texts }, kategori);
  }
  for (const { id, name, calories, amount, source } of newestOfEach(foods)) {
    const keys = foodTextKeys(id);
    const ownAmount = amount.startsWith(MENU_SECTION_PREFIX) || amount.endsWith(' kcal') ? undefined : amount;
    add(name, {
      id: `food-record-${id}`,
      titleKey: keys?.name,
      calories: wholeKcal(calories),
      amount: keys?.amount ? t(keys.amount) : ownAmount,
      emoji: '🍽️',
      category: t(source === 'member' ? 'hungry.categories.savedFood' : 'hungry.categories.foodPool'),
      menuSection: resolveStoredMenuSectionKey(amount) ?? resolveMenuSectionKey(undefined, name),
    });
  }
  return [...ideas.values()]
    .sort((a, b) => a.calories - b.calories)
    .slice(0, MAX_IDEAS_PER_SECTION * MENU_SECTION_KEYS.length);
}

/** The sections that have ideas, in the menu's order. */
export const groupIdeasByMenuSection = (ideas: HungerIdea[], t: Translate) =>
  MENU_SECTION_KEYS.map((key) => ({
    key,
    title: t(`hungry.menuSections.${key}`),
    items: ideas.filter((idea) => idea.menuSection === key).slice(0, MAX_IDEAS_PER_SECTION),
  })).filter(({ items }) => items.length > 0);
