/*
 * Checks the rules behind the drinks list, which work on plain arrays: counting the log into rows,
 * changing a count, ordering the rows and reading typed calories.
 */
import { expect, test } from 'vitest';
import { normalizeNonWaterBeverage } from './beverageCatalogue.ts';
import {
  type BeverageRow,
  buildBeverageRows,
  keepPlaces,
  mutateLocalBeverageRows,
  parseCalories,
  sortBeverageRows,
} from './beverageRules.ts';

test('every entry of today counts for the drink of its title, whoever logged it and whatever its calories', () => {
  const drinks = [
    { id: 'ayran', title: 'Ayran', calories: 68 },
    { title: 'Ihlamur', calories: 2 },
  ].map(normalizeNonWaterBeverage);
  // Both spellings of ayran fold to one title, giving 2 × 68 = 136 kcal; Pilav matches no drink
  // and adds no row.
  const rows = buildBeverageRows(drinks, [{ title: 'AYRAN ' }, { title: 'ayran' }, { title: 'Pilav' }]);
  expect(rows.map(({ count, totalCalories }) => [count, totalCalories])).toEqual([
    [2, 136],
    [0, 0],
  ]);
  const [ayran] = rows as [BeverageRow];
  // Each action starts from the rows that the one before it left.
  const countAfter = (...actions: ('add' | 'remove' | 'clear')[]) =>
    actions.reduce((all, action) => mutateLocalBeverageRows(all, ayran, action), rows)[0]?.totalCalories;
  // Starting at 2, one more makes 3 × 68 = 204, and three removals stop at 0 instead of going to
  // -1.
  expect([countAfter('add'), countAfter('remove', 'remove', 'remove'), countAfter('clear')]).toEqual([204, 0, 0]);
});

test('what was drunk today stands first, then the user’s own drinks, then the others by the title that is shown', () => {
  const drinks = ['cay', 'sut', 'mine', 'ayran'].map((id) => normalizeNonWaterBeverage({ id, title: id }));
  const shown: Record<string, string> = { cay: 'Tea', sut: 'Milk' };
  // The id "mine" is not in the catalogue, so it ranks as an own drink; Milk then comes before Tea
  // by the titles shown.
  const rows = sortBeverageRows(buildBeverageRows(drinks, [{ title: 'ayran' }]), ({ id }) => shown[id] ?? id, 'en');
  expect(rows.map(({ id }) => id)).toEqual(['ayran', 'mine', 'sut', 'cay']);
  // The last row has no former place, so it goes to the end.
  expect(keepPlaces(rows.toReversed(), rows.slice(0, 3))).toEqual(rows);
});

test.each([
  ['', 0],
  ['1,5', 1.5],
  ['45.', 45],
  ['1.250', 1250],
  ['1.2.3', null],
  ['.', null],
])('calories typed as "%s" are %s', (typed, calories) => {
  expect(parseCalories(typed)).toBe(calories);
});
