import { parseAmount } from '../../shared/numbers.ts';
import { comparableTitle } from '../../shared/titles.ts';
import { isOwnBeverage, type NonWaterBeverage } from './beverageCatalogue.ts';

/** A drink of the list, and how often it was logged today. */
export interface BeverageRow extends NonWaterBeverage {
  count: number;
  /** By the calories of the list, whatever the log says. */
  totalCalories: number;
}

export type BeverageAction = 'add' | 'remove' | 'clear';

const withCount = (drink: NonWaterBeverage, count: number): BeverageRow => ({
  ...drink,
  count,
  totalCalories: count * drink.calories,
});

/** One row a drink. Every logged entry of its title counts, whichever feature logged it. */
export function buildBeverageRows(drinks: NonWaterBeverage[], logged: { title: string }[]): BeverageRow[] {
  const entries = Map.groupBy(logged, ({ title }) => comparableTitle(title));
  return drinks.map((drink) => withCount(drink, entries.get(comparableTitle(drink.title))?.length ?? 0));
}

/** The rows as they will be once the action is done. */
export const mutateLocalBeverageRows = (rows: BeverageRow[], { id }: NonWaterBeverage, action: BeverageAction) =>
  rows.map((row) => {
    if (row.id !== id) return row;
    return withCount(row, { add: row.count + 1, remove: Math.max(0, row.count - 1), clear: 0 }[action]);
  });

/** What was drunk today first, then the user's own drinks, then the others; each by the title that is shown. */
export function sortBeverageRows(
  rows: BeverageRow[],
  titleOf: (row: BeverageRow) => string,
  language: string,
): BeverageRow[] {
  const rank = (row: BeverageRow) => (row.count > 0 ? 0 : isOwnBeverage(row) ? 1 : 2);
  return rows
    .map((row) => ({ row, title: titleOf(row) })) // looked up once, not at every comparison
    .sort((a, b) => rank(a.row) - rank(b.row) || a.title.localeCompare(b.title, language))
    .map(({ row }) => row);
}

/** New rows in the places of the old ones, so that nothing moves under the finger. */
export function keepPlaces(rows: BeverageRow[], before: BeverageRow[]): BeverageRow[] {
  const places = new Map(before.map(({ id }, place) => [id, place]));
  const placeOf = ({ id }: BeverageRow) => places.get(id) ?? before.length;
  return rows.toSorted((a, b) => placeOf(a) - placeOf(b));
}

/** kcal as typed, with a point or a comma; nothing typed is 0. NaN when it is no number. */
export const parseCalories = (typed: string) => (typed.trim() ? parseAmount(typed) : 0);
