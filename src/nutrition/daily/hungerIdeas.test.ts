/*
 * Runs the real menu, pools and English catalogue through `buildHungerIdeas` and then
 * `groupIdeasByMenuSection`, with stored foods added where a case needs them. The cases cover how
 * duplicates collapse, how a food finds its section, how a section is cut off and which record
 * stands for a product. The expected totals depend on the menu and pool data, so a change to that
 * data changes them too.
 */
import { expect, test } from 'vitest';
import type { FoodRecord } from '../../core/records/nutrition/foods.ts';
import en from '../../locales/en.json' with { type: 'json' };
import { buildHungerIdeas, groupIdeasByMenuSection } from './hungerIdeas.ts';

/** Throws for a key that the catalogue lacks. */
const t = (key: string) => (key.split('.').reduce((tree, name) => Object(tree)[name], en) as unknown as string).trim();
/**
 * The name doubles as the id, and the 10 kcal default keeps the food from being dropped for having
 * no calories. Fields in `food` override both.
 */
const aFood = (name: string, food: Partial<FoodRecord> = {}) =>
  ({ id: name, barcode: '', name, amount: '', calories: 10, source: 'member', ...food }) as FoodRecord;
const sections = (foods: FoodRecord[] = []) => groupIdeasByMenuSection(buildHungerIdeas(245, foods, t), t);

test('menu and pools make 108 ideas; a food in both is there once, and one that just fits is green', () => {
  // One number for each section, in the order of `MENU_SECTION_KEYS`; together they make the 108
  // of the test's name.
  expect(sections().map(({ items }) => items.length)).toEqual([10, 18, 19, 8, 7, 13, 8, 16, 9]);
  const idea = (id: string) => buildHungerIdeas(245, [], t).find((one) => one.id === id);
  // The pools are added after the menu, so the pool's apple takes the map key of the menu's apple
  // and `menu-elma` disappears.
  expect([idea('menu-elma'), idea('gida-su')]).toEqual([undefined, undefined]);
  expect(idea('gida-elma')).toMatchObject({ title: 'Apple', menuSection: 'fruits' });
  expect(idea('menu-ayran')).toMatchObject({ menuSection: 'snacks', isDrink: true });
  expect([idea('menu-menemen')?.fits, idea('gida-kurabiye')?.fits]).toEqual([true, false]);
});

// A section stored in the amount beats the title, so the first Ayran lands in soups. An unknown
// section, or a prefix with a capital M, is ignored and the title decides. "Yulaf Kek" fits both
// the breakfast and the dessert words, and the earlier rule wins.
test.each([
  ['Yulaf Kek', '1 adet', 'breakfasts'],
  ['Ayran Buyuk', '  menu-section: soups ', 'soups'],
  ['Ayran Buyuk', 'menu-section:aperitif', 'drinks'],
  ['Sicak cikolata', '', 'desserts'],
  ['Sıcak Çikolata', '', 'desserts'],
  ['Domates Çorbası', '', 'soups'],
  ['Something', 'Menu-section:drinks', 'snacks'],
])('the stored food %s with the amount "%s" is among the %s', (name, amount, key) => {
  expect(sections([aFood(name, { amount })]).find(({ items }) => items.some(({ title }) => title === name))?.key).toBe(
    key,
  );
});

test('a section shows its 24 lightest ideas', () => {
  // The calories run down from 30 to 1, so the expected 1 to 24 needs both the sorting and the
  // cut.
  const soups = Array.from({ length: 30 }, (_, i) => aFood(`corba ${i}`, { calories: 30 - i }));
  const { items = [] } = sections(soups).find(({ key }) => key === 'soups') ?? {};
  expect(items.map(({ calories }) => calories)).toEqual(Array.from({ length: 24 }, (_, i) => i + 1));
});

test('a product has one card, with the amount that was entered last', () => {
  // Stored foods come newest first, so the first "Oat bar" and the first "Home bread" must win.
  // The bars are matched by barcode, the breads by name. An amount that merely repeats the
  // calories, such as "410 kcal", is left out.
  const shown = buildHungerIdeas(
    500,
    [
      aFood('Oat bar', { barcode: '4006381333931', amount: '2 bars', calories: 360 }),
      aFood('Oat bar', { barcode: '4006381333931', amount: '40 g', calories: 180 }),
      aFood('Home bread', { amount: '50 g', calories: 130 }),
      aFood('Home bread', { amount: '100 g', calories: 260 }),
      aFood('Pilav', { barcode: 'food-ai-pilav-410', amount: '410 kcal', calories: 410 }),
    ],
    t,
  );
  const cards = shown.filter(({ id }) => id.startsWith('food-record'));
  expect(cards.map(({ title, amount, calories }) => [title, amount, calories])).toEqual([
    ['Home bread', '50 g', 130],
    ['Oat bar', '2 bars', 360],
    ['Pilav', undefined, 410],
  ]);
});
