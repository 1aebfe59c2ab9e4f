/*
 * Pins down the drinks catalogue: merging own drinks into the list, bringing raw input into shape,
 * deriving ids, telling drinks from other food by title, and choosing between translated and given
 * text. The functions are called directly, with neither storage nor mocks.
 */
import { expect, test } from 'vitest';
import {
  getLocalizedNonWaterBeverageAmountLabel,
  getLocalizedNonWaterBeverageTitle,
  isNonWaterBeverageTitle,
  mergeNonWaterBeverages,
  type NonWaterBeverage,
  normalizeNonWaterBeverage,
} from './beverageCatalogue.ts';

/**
 * A title is enough, since normalising adds an id made from it, one glass as the serving and the 🧃
 * sign.
 */
const aDrink = (drink: Partial<NonWaterBeverage> = {}) => normalizeNonWaterBeverage({ title: 'Ihlamur', ...drink });
const titlesOf = (drinks: NonWaterBeverage[]) => drinks.map(({ title }) => title);
/** Shows which text would be looked up. */
const t = (key: string) => `<${key}>`;

test('the list has 36 drinks in Turkish order; an own drink takes the place of one of its name', () => {
  const drinks = mergeNonWaterBeverages();
  expect(drinks).toHaveLength(36);
  expect(titlesOf(drinks).slice(0, 3)).toEqual(['Americano', 'Ayran', 'Bitki Cayi']);
  // Spaces and case differ from the list's Ayran, yet both titles fold to the same key. Own drinks
  // go into the Map after the list, so the later one wins.
  const own = aDrink({ id: 'mine', title: ' ayran ', calories: 40, emoji: '🫙' });
  const merged = mergeNonWaterBeverages([own]);
  expect(merged).toHaveLength(36);
  expect(merged.filter(({ title }) => /ayran/i.test(title))).toEqual([own]);
});

test('a drink comes into its proper form', () => {
  const raw = { title: ' Limon Suyu ', calories: -5, amountLabel: '', emoji: ' ', userId: '7' };
  // The userId has to be gone, as toEqual fails on an extra field. The blank emoji and serving
  // count as missing and get their defaults.
  expect(normalizeNonWaterBeverage(raw)).toEqual({
    id: 'custom-limon-suyu',
    title: 'Limon Suyu',
    calories: 0,
    amountLabel: '1 bardak',
    emoji: '🧃',
  });
  // One sign is one grapheme: the farmer is several code points joined together and must not be
  // cut apart, while a word leaves its first letter.
  expect(['🍓🍌', ' 👩‍🌾 tea', 'tea'].map((emoji) => aDrink({ emoji }).emoji)).toEqual(['🍓', '👩‍🌾', 't']);
});

test.each([
  ['Şalgam Suyu', 'custom-salgam-suyu'],
  ['Işık', 'custom-s-k'], // the dotless ı has no plain letter under it
  ['!', 'custom-ozel-sivi'],
])('"%s" gets the id %s', (title, id) => {
  // Ş splits into S and a mark that is dropped, so it survives as s; a title without any usable
  // letter gets a fixed word instead.
  expect(aDrink({ title }).id).toBe(id);
});

test.each([
  ['Portakal Suyu', true],
  ['Türk Kahvesi', true],
  ['Enerji Icecegi', true],
  ['ENERJI ICECEGI', false], // I is the capital of ı
  ['Kolay salata', true], // holds "kola"
  ['Çay', false],
  ['Su', false],
  ['Bubble Tea', false],
])('"%s" is taken for a drink: %s', (title, isDrink) => {
  // Folding keeps the ç, so "çay" does not contain the fragment "cay".
  expect(isNonWaterBeverageTitle(title)).toBe(isDrink);
});

test('the drinks and servings of the list speak the language of the screen, the user’s own do not', () => {
  const [coffee] = mergeNonWaterBeverages().filter(({ id }) => id === 'soguk-kahve');
  expect(getLocalizedNonWaterBeverageTitle(coffee as NonWaterBeverage, t)).toBe('<waterAnim.beverageItems.sogukKahve>');
  expect(getLocalizedNonWaterBeverageTitle(aDrink(), t)).toBe('Ihlamur');
  expect(getLocalizedNonWaterBeverageAmountLabel(' 1 Kupa', t)).toBe('<waterAnim.beverageAmounts.oneMug>');
  // Only the servings in the table have a text, so two mugs stay as written.
  expect(getLocalizedNonWaterBeverageAmountLabel('2 kupa', t)).toBe('2 kupa');
});
