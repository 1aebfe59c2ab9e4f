import { getWalkHistoryEntries, WALK_HISTORY } from '../core/records/activity/walkHistory.ts';
import { BODY_RECORDS, isLosingAnAimNow } from '../core/records/body/bodyFigures.ts';
import { CONSUMPTION_LOG, getConsumptionEntries } from '../core/records/nutrition/consumptionLog.ts';
import { EATEN_FOODS_KEY, LAST_BURN_KEY, PENDING_BURNS_KEY } from '../core/records/nutrition/keys.ts';
import { changeValues, readOptionalJSON } from '../core/store/json.ts';
import { isOwn } from '../core/sync/rowList.ts';
import {
  type FoodRow,
  isFoodOfToday,
  isFoodWithCalories,
  mergeTodayFoodEntries,
  normalizeEatenFoods,
  normalizePendingBurnQueue,
  type PendingBurnEntry,
  withBurnProgress,
} from './burnRules.ts';

/** What a screen with a burn list watches. */
export const BURN_RECORDS = [CONSUMPTION_LOG, WALK_HISTORY, ...BODY_RECORDS];

const asList = (stored: unknown): FoodRow[] => (Array.isArray(stored) ? stored : []);

/** Foods that wait to be walked off, the last one added first. */
export const readPendingBurnQueue = async () => asList(await readOptionalJSON(PENDING_BURNS_KEY));
/** What was eaten lately. */
export const readTodayEatenFoods = async () => asList(await readOptionalJSON(EATEN_FOODS_KEY));
/** The food put on the queue last. */
export async function readLastPendingBurnEntry(): Promise<FoodRow | null> {
  const row = await readOptionalJSON<FoodRow>(LAST_BURN_KEY);
  return isFoodWithCalories(row) ? row : null;
}

/** Puts a saved meal on the queue, all three keys in one write. Earlier days leave the queue. */
export async function addToBurnQueue({ syncStatus: _, ...meal }: FoodRow): Promise<void> {
  await changeValues<[FoodRow[], FoodRow[], FoodRow | null]>(
    [
      { key: PENDING_BURNS_KEY, initial: [] },
      { key: EATEN_FOODS_KEY, initial: [] },
      { key: LAST_BURN_KEY, initial: null },
    ],
    (queue, eaten) => [
      normalizePendingBurnQueue([meal, ...asList(queue).filter(isFoodOfToday)]),
      normalizeEatenFoods([meal, ...asList(eaten)]),
      meal,
    ],
  );
}

/** What the user has eaten, newest first, each with how much of it is walked off. Reads the phone alone. */
async function readBurns(userId: string, isWanted: (food: FoodRow) => boolean): Promise<PendingBurnEntry[]> {
  const [logged, eaten, queued, last, walks] = await Promise.all([
    getConsumptionEntries().catch(() => []),
    readTodayEatenFoods(),
    readPendingBurnQueue(),
    readLastPendingBurnEntry(),
    getWalkHistoryEntries().catch(() => []),
  ]);
  const rows = [...logged, ...eaten, ...queued, last].filter(isFoodWithCalories).filter(isOwn(userId));
  return withBurnProgress(mergeTodayFoodEntries(rows.filter(isWanted)), walks.filter(isOwn(userId)));
}

export const readTodayBurns = (userId: string) => readBurns(userId, isFoodOfToday);

/** One food, of whichever day: a walk may end after midnight. */
export const readBurn = async (userId: string, foodId: string) =>
  (await readBurns(userId, ({ id }) => id === foodId))[0];

/** The foods of today that still have calories to walk off. Null where losing weight is no aim: then nothing has to go. */
export async function readPendingBurns(userId: string): Promise<PendingBurnEntry[] | null> {
  const [isLosing, foods] = await Promise.all([isLosingAnAimNow(), readTodayBurns(userId)]);
  return isLosing ? foods.filter((food) => !food.burnCompleted) : null;
}
