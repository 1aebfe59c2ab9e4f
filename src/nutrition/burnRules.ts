import { isSameBusinessDay } from '../core/day/businessDay.ts';
import type { WalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import type { ConsumptionEntry } from '../core/records/nutrition/consumptionLog.ts';
import type { FoodRecord } from '../core/records/nutrition/foods.ts';
import { newestFirst } from '../core/sync/rowList.ts';
import { normalizeHungryText } from './foodTitles.ts';

/** A food eaten, as the burn lists keep it. */
export type FoodRow = Pick<
  ConsumptionEntry,
  'id' | 'userId' | 'kind' | 'title' | 'amountLabel' | 'calories' | 'waterGlasses' | 'createdAt' | 'syncStatus'
>;

/** How much of a food has been walked off, in whole kcal. */
export interface BurnProgress {
  burnedCalories: number;
  remainingCalories: number;
  burnCompleted: boolean;
}

export type PendingBurnEntry = FoodRow & BurnProgress;

const kcal = (value: unknown) => Math.max(0, Math.round(Number(value) || 0));
const idOf = (row: { id?: unknown }) => String(row.id ?? '').trim();

export const isFoodWithCalories = (row: FoodRow | null | undefined): row is FoodRow =>
  row?.kind === 'food' && Number(row.calories) > 0;

export const isFoodOfToday = (row: FoodRow | null | undefined): row is FoodRow =>
  isFoodWithCalories(row) && isSameBusinessDay(row.createdAt);

/** Rows from before users had ids of their own count as the current user's. */
export const isFoodOf = (userId: string) => (row: { userId?: unknown }) =>
  [userId, '0', ''].includes(String(row.userId ?? '').trim());

/** Keeps the first row of each id; rows without one go. */
export const firstOfEachId = (rows: FoodRow[]): FoodRow[] => {
  const seen = new Set(['']);
  return rows.filter((row) => !seen.has(idOf(row)) && seen.add(idOf(row)));
};

export const normalizePendingBurnQueue = (rows: FoodRow[]): FoodRow[] => firstOfEachId(rows.filter(isFoodWithCalories));

const timeOf = (row: FoodRow) => row.createdAt ?? '';

const EATEN_ROWS = 50;
export const normalizeEatenFoods = (rows: FoodRow[]): FoodRow[] =>
  newestFirst(rows.filter(isFoodWithCalories), timeOf).slice(0, EATEN_ROWS);

export const mergeTodayFoodEntries = (...lists: FoodRow[][]): FoodRow[] =>
  newestFirst(firstOfEachId(lists.flat().filter((row) => isFoodWithCalories(row) && row.createdAt?.trim())), timeOf);

/** Rows that stand for a meal until its own entry is there, or for a food that the user has saved. */
export const isSyntheticFoodEntry = (row: FoodRow) => /^(pending-visual|food-record)-/.test(idOf(row));

export const buildFoodEntrySignature = ({ title, calories, createdAt }: FoodRow) =>
  [normalizeHungryText(title), kcal(calories), (createdAt ?? '').trim().slice(0, 10)].join('|');

/** A meal is listed once: its stand-in goes when its own entry is there. */
export function collapseSyntheticFoodDuplicates(rows: FoodRow[]): FoodRow[] {
  const isFood = (row: FoodRow) => row.kind === 'food';
  const real = new Set(rows.filter((row) => isFood(row) && !isSyntheticFoodEntry(row)).map(buildFoodEntrySignature));
  return rows.filter((row) => !(isFood(row) && isSyntheticFoodEntry(row) && real.has(buildFoodEntrySignature(row))));
}

export const foodRecordRow = (food: FoodRecord, userId: string): FoodRow => ({
  id: `food-record-${food.id}`,
  userId,
  kind: 'food',
  title: food.name || 'Yemek',
  amountLabel: food.amount || `${kcal(food.calories)} kcal`,
  calories: kcal(food.calories),
  waterGlasses: 0,
  createdAt: food.createdAt,
  syncStatus: 'synced',
});

/** Walks from before they named their meal are matched by its title and calories. */
export const buildLegacyBurnKey = (title: unknown, calories: unknown) =>
  `${normalizeHungryText(title)}|${kcal(calories)}`;

/** What the user's walks have burnt of each food. A walk without a meal's id serves the first food that matches it. */
export function buildBurnProgressMap(rows: FoodRow[], walks: WalkHistoryEntry[]): Map<string, BurnProgress> {
  const burnt = new Map<string, number>();
  for (const walk of walks.filter(({ walkMode }) => walkMode === 'burn-food')) {
    const entryId = String(walk.consumptionEntryId ?? '').trim();
    const key = entryId ? `id:${entryId}` : buildLegacyBurnKey(walk.gida, walk.hedefKalori);
    burnt.set(key, (burnt.get(key) ?? 0) + kcal(walk.yakilanKalori));
  }
  const take = (row: FoodRow) => {
    const own = burnt.get(`id:${idOf(row)}`);
    if (own) return own;
    const legacyKey = buildLegacyBurnKey(row.title, row.calories);
    const legacy = burnt.get(legacyKey) ?? 0;
    burnt.delete(legacyKey);
    return legacy;
  };
  const foods = rows.filter((row) => isFoodWithCalories(row) && idOf(row) !== '');
  return new Map(
    foods.map((row) => {
      const burnedCalories = Math.min(kcal(row.calories), take(row));
      const remainingCalories = kcal(row.calories) - burnedCalories;
      return [row.id, { burnedCalories, remainingCalories, burnCompleted: remainingCalories === 0 }];
    }),
  );
}

/** The foods that still have calories to walk off, with what is left of each. */
export function pendingBurns(rows: FoodRow[], walks: WalkHistoryEntry[]): PendingBurnEntry[] {
  const listed = collapseSyntheticFoodDuplicates(rows);
  const progress = buildBurnProgressMap(listed, walks);
  return listed.flatMap((row) => {
    const done = progress.get(row.id);
    return done && !done.burnCompleted ? [{ ...row, ...done }] : [];
  });
}
