import { getWalkHistoryEntries } from '../core/records/activity/walkHistory.ts';
import { getConsumptionEntries, getLocalTodayConsumptionSummary } from '../core/records/nutrition/consumptionLog.ts';
import { getFoodRecords } from '../core/records/nutrition/foods.ts';
import { isOwn } from '../core/sync/rowList.ts';
import { readLastPendingBurnEntry, readPendingBurnQueue, readTodayEatenFoods } from '../nutrition/burnQueue.ts';
import {
  type FoodRow,
  firstOfEachId,
  foodRecordRow,
  isFoodOf,
  isFoodOfToday,
  type PendingBurnEntry,
  pendingBurns,
} from '../nutrition/burnRules.ts';

const softly = <T>(rows: Promise<T[]>): Promise<T[]> => rows.catch(() => []);

/** The foods of today that still have calories to walk off. */
export async function readPendingBurns(userId: string): Promise<PendingBurnEntry[]> {
  const [eaten, queued, summary, last, logged, foods, walks] = await Promise.all([
    readTodayEatenFoods(),
    readPendingBurnQueue(),
    softly(getLocalTodayConsumptionSummary(userId).then(({ entries }) => entries)),
    readLastPendingBurnEntry(),
    softly(getConsumptionEntries()),
    softly(getFoodRecords()),
    softly(getWalkHistoryEntries()),
  ]);
  const isMine = isFoodOf(userId);
  const own = (rows: FoodRow[]) => rows.filter((row) => isFoodOfToday(row) && isMine(row));
  const saved = foods.filter((food) => food.source === 'member' && isMine(food));
  const rows = [
    ...own(eaten),
    ...own(queued),
    ...summary,
    ...own(last ? [last] : []),
    ...own(logged),
    ...own(saved.map((food) => foodRecordRow(food, userId))),
  ];
  return pendingBurns(firstOfEachId(rows), walks.filter(isOwn(userId)));
}
