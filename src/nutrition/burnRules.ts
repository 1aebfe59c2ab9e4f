import { getBusinessDayKey, getRecordDay } from '../core/day/businessDay.ts';
import type { WalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import type { ConsumptionEntry } from '../core/records/nutrition/consumptionLog.ts';
import { newestFirst } from '../core/sync/rowList.ts';
import { comparableTitle } from '../shared/titles.ts';
import { wholeKcal } from './amounts.ts';

/** A food eaten, as the burn lists keep it. */
export type FoodRow = Pick<
  ConsumptionEntry,
  | 'id'
  | 'userId'
  | 'kind'
  | 'title'
  | 'titleKey'
  | 'amountLabel'
  | 'calories'
  | 'waterGlasses'
  | 'createdAt'
  | 'dayKey'
  | 'syncStatus'
>;

/** How much of a food has been walked off, in whole kcal. */
export interface BurnProgress {
  burnedCalories: number;
  remainingCalories: number;
  burnCompleted: boolean;
}

export type PendingBurnEntry = FoodRow & BurnProgress;

const idOf = (row: { id?: unknown }) => String(row.id ?? '').trim();

export const isFoodWithCalories = (row: FoodRow | null | undefined): row is FoodRow =>
  row?.kind === 'food' && Number(row.calories) > 0;

export const isFoodOfToday = (row: FoodRow | null | undefined): row is FoodRow =>
  isFoodWithCalories(row) && getRecordDay(row, row.createdAt) === getBusinessDayKey();

/** Keeps the first row of each id; rows without one go. */
const firstOfEachId = (rows: FoodRow[]): FoodRow[] => {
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

/** Walks from before they named their meal are matched by its title and calories. */
export const buildLegacyBurnKey = (title: unknown, calories: unknown) =>
  `${comparableTitle(title)}|${wholeKcal(calories)}`;

/** What the user's walks have burnt of each food. A walk without a meal's id serves the first food that matches it. */
export function buildBurnProgressMap(rows: FoodRow[], walks: WalkHistoryEntry[]): Map<string, BurnProgress> {
  const burnt = new Map<string, number>();
  for (const walk of walks.filter(({ walkMode }) => walkMode === 'burn-food')) {
    const entryId = String(walk.consumptionEntryId ?? '').trim();
    const key = entryId ? `id:${entryId}` : buildLegacyBurnKey(walk.gida, walk.hedefKalori);
    burnt.set(key, (burnt.get(key) ?? 0) + wholeKcal(walk.yakilanKalori));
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
      const burnedCalories = Math.min(wholeKcal(row.calories), take(row));
      const remainingCalories = wholeKcal(row.calories) - burnedCalories;
      return [row.id, { burnedCalories, remainingCalories, burnCompleted: remainingCalories === 0 }];
    }),
  );
}

/** The foods with calories, each with what the walks have burnt of it. */
export function withBurnProgress(rows: FoodRow[], walks: WalkHistoryEntry[]): PendingBurnEntry[] {
  const progress = buildBurnProgressMap(rows, walks);
  return rows.flatMap((row) => {
    const done = progress.get(row.id);
    return done ? [{ ...row, ...done }] : [];
  });
}
