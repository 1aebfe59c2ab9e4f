import { readOptionalJSON, writeJSON } from '../core/store/json.ts';
import { type FoodRow, isFoodWithCalories, normalizeEatenFoods, normalizePendingBurnQueue } from './burnRules.ts';

const PENDING = '@ve_pending_burn_entries';
const EATEN = '@ve_today_eaten_foods';
const LAST = '@ve_last_pending_burn_entry';

const readFoods = async (key: string): Promise<FoodRow[]> => {
  const rows = await readOptionalJSON<FoodRow[]>(key);
  return Array.isArray(rows) ? rows : [];
};

/** Foods that wait to be walked off, the last one added first. */
export const readPendingBurnQueue = () => readFoods(PENDING);
/** What was eaten lately. */
export const readTodayEatenFoods = () => readFoods(EATEN);
/** The food put on the queue last. */
export async function readLastPendingBurnEntry(): Promise<FoodRow | null> {
  const row = await readOptionalJSON<FoodRow>(LAST);
  return isFoodWithCalories(row) ? row : null;
}

export const writePendingBurnQueue = (rows: FoodRow[]) =>
  writeJSON(PENDING, normalizePendingBurnQueue(rows)).catch(() => {});
export const writeTodayEatenFoods = (rows: FoodRow[]) => writeJSON(EATEN, normalizeEatenFoods(rows)).catch(() => {});
