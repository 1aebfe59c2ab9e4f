import { getBusinessDayKey, isSameBusinessDay } from '../../core/day/businessDay.ts';
import {
  getCustomBeverages,
  getLocalCustomBeverages,
  saveCustomBeverage,
} from '../../core/records/habits/customBeverages.ts';
import {
  getLocalTodayConsumptionEntries,
  refreshTodayConsumption,
  removeAllConsumptionEntriesByTitle,
  removeLatestConsumptionEntryByTitle,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../../core/records/nutrition/consumptionLog.ts';
import { readOptionalJSON, updateJSON } from '../../core/store/json.ts';
import { refreshDailyWellnessReminders } from '../../device/reminders/refreshDailyWellnessReminders.ts';
import type { DayKey } from '../../shared/days.ts';
import { isSameTitle } from '../../shared/titles.ts';
import { beverageTitleKey, mergeNonWaterBeverages, type NonWaterBeverage } from './beverageCatalogue.ts';
import { type BeverageAction, type BeverageRow, buildBeverageRows } from './beverageRules.ts';

/** The drinks that a user has taken off the list for a day. */
interface HiddenBeverages {
  userId: string;
  dayKey: DayKey;
  ids: string[];
}
const HIDDEN = 'waterHiddenBeverages:day';

const hiddenToday = (stored: HiddenBeverages | null, userId: string): string[] =>
  stored?.dayKey === getBusinessDayKey() && stored.userId === userId ? stored.ids : [];

const changeHidden = (userId: string, change: (ids: string[]) => string[]) =>
  updateJSON<HiddenBeverages | null>(HIDDEN, null, (stored) => ({
    userId,
    dayKey: getBusinessDayKey(),
    ids: change(hiddenToday(stored, userId)),
  }));

/** The drinks on the list, and those that are hidden today. */
export interface BeverageLists {
  rows: BeverageRow[];
  hidden: BeverageRow[];
}

/** What the phone knows at once. */
export async function readBeverages(userId: string): Promise<BeverageLists> {
  const [logged, custom, stored] = await Promise.all([
    getLocalTodayConsumptionEntries(userId).catch(() => []),
    getLocalCustomBeverages(userId).catch(() => []),
    readOptionalJSON<HiddenBeverages>(HIDDEN),
  ]);
  const hiddenIds = hiddenToday(stored, userId);
  const all = buildBeverageRows(mergeNonWaterBeverages(custom), logged);
  return {
    rows: all.filter(({ id }) => !hiddenIds.includes(id)),
    hidden: all.filter(({ id }) => hiddenIds.includes(id)),
  };
}

/** The same with what the user's other phones have logged. */
export async function refreshBeverages(userId: string): Promise<BeverageLists> {
  await Promise.allSettled([refreshTodayConsumption(userId), getCustomBeverages(userId)]);
  return readBeverages(userId);
}

/** Logs a drink, takes back the last one of it, or all of today's and the drink itself off the list for today. */
export async function changeBeverage(userId: string, drink: NonWaterBeverage, action: BeverageAction): Promise<void> {
  const { id, title, amountLabel, calories } = drink;
  const titleKey = beverageTitleKey(drink);
  const changedAt = new Date();
  if (action === 'add') {
    await saveConsumptionEntry({ userId, kind: 'food', title, titleKey, amountLabel, calories, waterGlasses: 0 });
  } else if (action === 'remove') {
    await removeLatestConsumptionEntryByTitle(userId, title);
  } else {
    await removeAllConsumptionEntriesByTitle(userId, title);
    await changeHidden(userId, (ids) => [...new Set([...ids, id])]);
  }
  scheduleDrinkCalorieRefresh(userId, changedAt);
}

export const restoreBeverage = (userId: string, id: string) =>
  changeHidden(userId, (ids) => ids.filter((other) => other !== id));

/** An added drink shows on the list, also when one of that name was taken off it today. */
export async function saveCustomDrink(
  userId: string,
  drink: { title: string; amountLabel: string; calories: number; emoji: string },
): Promise<void> {
  const own = await saveCustomBeverage({ userId, ...drink });
  const added = own.find(({ title }) => isSameTitle(title, drink.title));
  if (added) await restoreBeverage(userId, added.id);
}

const CALORIES_AFTER_MS = 900;
let waiting: { userId: string; changedAt: Date; timer: ReturnType<typeof setTimeout> } | null = null;

/** Several drinks in a row are counted up once, unless midnight lies between them. */
function scheduleDrinkCalorieRefresh(userId: string, changedAt: Date): void {
  if (waiting && !isSameBusinessDay(waiting.changedAt, changedAt)) void finishDrinkCalories();
  clearTimeout(waiting?.timer);
  waiting = { userId, changedAt, timer: setTimeout(finishDrinkCalories, CALORIES_AFTER_MS) };
}

/** Counts now what the debounce still holds; called when the screen is left. */
export async function finishDrinkCalories(): Promise<void> {
  if (!waiting) return;
  const { userId, changedAt, timer } = waiting;
  clearTimeout(timer);
  waiting = null;
  const at = isSameBusinessDay(changedAt) ? new Date() : changedAt;
  await shareTodayCalories(userId, at).catch((error) => console.warn('[Water] calories not counted:', error));
  await refreshDailyWellnessReminders(userId);
}
