import { sharedAtOnce } from '../../../shared/async.ts';
import { asDayKey } from '../../../shared/days.ts';
import { toAmount } from '../../../shared/numbers.ts';
import { isSameTitle } from '../../../shared/titles.ts';
import { getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { declareKey } from '../../store/declarations.ts';
import { changeValues, createId, longList, readJSON, type Slot } from '../../store/json.ts';
import { type Entry, endpoint, fetchForUser, fieldsOf, sharedByUser } from '../../sync/remote.ts';
import {
  type DatedRow,
  declareRowList,
  isOwn,
  mergeRemoteRows,
  newestFirst,
  readRows,
  saveRow,
  sendingWhole,
} from '../../sync/rowList.ts';
import {
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from '../../sync/syncQueue.ts';
import { mergeDailyWellnessSummaryCache } from '../daily/dailySummary.ts';
import { getLatestHealthMetricValue, saveHealthMetricSnapshot } from '../daily/healthMetrics.ts';
import { syncCalorieBank, updateCalorieBank } from './calorieBank.ts';

/** One logged food or drink. */
export interface ConsumptionEntry extends DatedRow {
  /** Drinks are "food" too; "water" is only the row that today's glasses make. */
  kind: 'food' | 'water';
  title: string;
  /** The text of a built-in food or drink, which follows the interface language. What somebody typed has none. */
  titleKey?: string;
  /** The portion, as shown beside the title. */
  amountLabel: string;
  /** kcal */
  calories: number;
  waterGlasses: number;
  createdAt: string;
}

export type NewMeal = Omit<ConsumptionEntry, 'id' | 'createdAt' | 'dayKey' | 'syncStatus'>;

export interface ConsumptionSummary {
  entries: ConsumptionEntry[];
  totalCalories: number;
  totalWaterGlasses: number;
}

const timeOf = (entry: ConsumptionEntry) => entry.createdAt;
const dayOf = (entry: ConsumptionEntry) => getRecordDay(entry, entry.createdAt);

export const CONSUMPTION_LOG = declareRowList<ConsumptionEntry>({
  ...longList<ConsumptionEntry>('VE_CONSUMPTION_LOG'),
  cap: 250,
  time: timeOf,
  dated: timeOf,
  sending: sendingWhole('consumption', 'save'),
});

/** What was removed, the latest first: it must not come back with a reply that is older than the removal. */
const DELETED_IDS: Slot<string[]> = {
  key: declareKey({ key: 'VE_CONSUMPTION_DELETED_IDS', atAccountChange: () => [] }),
  initial: [],
};
const MOST_DELETED_IDS = 500;

const withoutEntries = (rows: ConsumptionEntry[], deleted: string[], ids: string[]): [ConsumptionEntry[], string[]] => [
  rows.filter((row) => !ids.includes(row.id)),
  [...new Set([...ids, ...deleted])].slice(0, MOST_DELETED_IDS),
];

const readLog = sharedAtOnce(async () => {
  const [rows, deleted] = await Promise.all([
    readRows(CONSUMPTION_LOG),
    readJSON(DELETED_IDS.key, DELETED_IDS.initial),
  ]);
  const gone = new Set(deleted);
  return rows.filter((row) => !gone.has(row.id));
});

/** The entries of all users on the phone, newest first. */
export const getConsumptionEntries = async () => newestFirst(await readLog(), timeOf);

/** Keeps the entry and returns the log of all users, the new entry first. */
export async function saveConsumptionEntry(entry: NewMeal): Promise<ConsumptionEntry[]> {
  const row = { ...entry, id: createId('consumption'), createdAt: new Date().toISOString() };
  const log = await saveRow(CONSUMPTION_LOG, row);
  if (entry.kind === 'water') {
    const glasses = Math.max(0, entry.waterGlasses);
    await mergeDailyWellnessSummaryCache(entry.userId, ({ water }) => ({ water: water + glasses })).catch(() => {});
  }
  return log;
}

/** What the user ate, by day, for the days of which the log still has every entry. */
export async function getEatenByDay(userId: string): Promise<Map<string, number>> {
  const log = await getConsumptionEntries();
  const oldest = log.at(-1);
  const cutDay = oldest && log.length >= CONSUMPTION_LOG.cap ? dayOf(oldest) : '';
  const eaten = new Map<string, number>();
  for (const row of log.filter(isOwn(userId))) {
    if (dayOf(row) > cutDay) eaten.set(dayOf(row), (eaten.get(dayOf(row)) ?? 0) + toAmount(row.calories));
  }
  return eaten;
}

/** The user's foods and drinks on the day of that moment. */
async function readDay(userId: string, at: Date) {
  const day = getBusinessDayKey(at);
  const entries = (await getConsumptionEntries()).filter(
    (row) => isOwn(userId)(row) && row.kind !== 'water' && dayOf(row) === day,
  );
  return { entries, totalCalories: entries.reduce((sum, { calories }) => sum + toAmount(calories), 0) };
}

/** Today's foods and drinks of the user. The water that was logged as glasses stands first, as one row. */
async function summarizeToday(userId: string, waterRow: string): Promise<ConsumptionSummary> {
  const [{ entries, totalCalories }, glasses] = await Promise.all([
    readDay(userId, new Date()),
    getLatestHealthMetricValue(userId, 'water'),
  ]);
  const totalWaterGlasses = glasses ?? 0;
  if (totalWaterGlasses > 0) {
    entries.unshift({
      id: `${waterRow}-${getBusinessDayKey()}`,
      userId: userId.trim(),
      kind: 'water',
      title: 'Su',
      amountLabel: `${totalWaterGlasses} bardak`,
      calories: 0,
      waterGlasses: totalWaterGlasses,
      createdAt: new Date().toISOString(),
      syncStatus: 'synced',
    });
  }
  return { entries, totalCalories, totalWaterGlasses };
}

/** Today's entries and their totals as the phone has them, without asking the backend. */
export const getLocalTodayConsumptionSummary = (userId: string) => summarizeToday(userId, 'derived-water-local');

export const getLocalTodayConsumptionEntries = async (userId: string) =>
  (await getLocalTodayConsumptionSummary(userId)).entries;

/** The same, while the backend's entries of today are fetched for the next reading. */
export function getTodayConsumptionSummary(userId: string): Promise<ConsumptionSummary> {
  refreshTodayConsumption(userId).catch(() => {});
  return summarizeToday(userId, 'derived-water');
}

/** @public */
export const getTodayConsumptionEntries = async (userId: string) => (await getTodayConsumptionSummary(userId)).entries;

function toEntry(entry: Entry, userId: string): ConsumptionEntry {
  const { text, count } = fieldsOf(entry);
  return {
    id: text('id') || `consumption-remote-${text('createdAt')}-${text('title')}`,
    userId: text('userId') || userId,
    kind: entry.kind === 'water' ? 'water' : 'food',
    title: text('title'),
    titleKey: text('titleKey') || undefined,
    amountLabel: text('amountLabel'),
    calories: count('calories'),
    waterGlasses: count('waterGlasses'),
    createdAt: text('createdAt') || new Date().toISOString(),
    dayKey: asDayKey(text('dayKey')),
    syncStatus: 'synced',
  };
}

/**
 * Brings the day's calories, all foods and drinks together, to everybody who shows or sends them. To be called when an
 * entry has come or gone by itself, without a new total from its screen. `at` is for one that did so just before midnight.
 */
export async function shareTodayCalories(userId: string, at = new Date()): Promise<void> {
  const { totalCalories: value } = await readDay(userId, at);
  await Promise.all([
    saveHealthMetricSnapshot({
      userId,
      metric: 'calories',
      value,
      unit: 'kcal',
      source: 'beverage_tracking',
      recordedAt: at.toISOString(),
    }),
    updateCalorieBank((bank) => syncCalorieBank(bank, Math.max(1, bank.dailyTarget || 2000), value, at).bank),
  ]);
}

/** Merges what the user's other phones have logged or removed today into the log and the day's calories. */
export const refreshTodayConsumption = sharedByUser(async (userId) => {
  const path = endpoint('consumption', 'list', { user_id: userId, day_key: getBusinessDayKey() });
  const warning = 'Remote tuketim kayitlari alinamadi:';
  const reply = await fetchForUser<{ entries?: Entry[]; removedIds?: string[] }>(userId, path, warning);
  if (!reply) return;
  const [known, deleted] = await Promise.all([
    readRows(CONSUMPTION_LOG),
    readJSON(DELETED_IDS.key, DELETED_IDS.initial),
  ]);
  const knownIds = new Set(known.map((row) => row.id));
  const removed = (reply.removedIds ?? []).filter((id) => knownIds.has(id));
  if (removed.length > 0) {
    await changeValues<[ConsumptionEntry[], string[]]>([CONSUMPTION_LOG, DELETED_IDS], (rows, ids) =>
      withoutEntries(rows, ids, removed),
    );
  }
  const remote = (reply.entries ?? [])
    .map((entry) => toEntry(entry, userId))
    .filter((row) => !deleted.includes(row.id));
  if (remote.length > 0) await mergeRemoteRows(CONSUMPTION_LOG, userId, remote);
  if (removed.length > 0 || remote.some((row) => !knownIds.has(row.id))) await shareTodayCalories(userId);
});

/** It has the dedupe key of the entry's save, and so replaces one that still waits. That one may have arrived already. */
const removalOf = ({ id, userId, createdAt, dayKey }: ConsumptionEntry): NewOperation => ({
  entity: 'consumption_removal',
  operation: 'update',
  dedupeKey: `consumption:${id}`,
  endpoint: endpoint('consumption', 'remove'),
  payload: { id, userId, createdAt, dayKey },
});

/** Takes entries of today out of the log and queues their removal, for the user's other phones. */
async function removeFromToday(
  userId: string,
  title: string,
  choose: (newestFirst: ConsumptionEntry[]) => ConsumptionEntry[],
): Promise<ConsumptionEntry[]> {
  let removed: ConsumptionEntry[] = [];
  await changeValues<[ConsumptionEntry[], string[], SyncOperation[]]>(
    [CONSUMPTION_LOG, DELETED_IDS, SYNC_QUEUE],
    (rows, deleted, queue) => {
      const isMeant = (row: ConsumptionEntry) =>
        isOwn(userId)(row) && dayOf(row) === getBusinessDayKey() && isSameTitle(row.title, title);
      removed = choose(newestFirst(rows.filter(isMeant), timeOf));
      if (removed.length === 0) return [rows, deleted, queue];
      const ids = removed.map((row) => row.id);
      return [...withoutEntries(rows, deleted, ids), withOperations(queue, removed.map(removalOf))];
    },
  );
  if (removed.length > 0) requestFlush();
  return removed;
}

export const removeAllConsumptionEntriesByTitle = (userId: string, title: string) =>
  removeFromToday(userId, title, (entries) => entries);

export const removeLatestConsumptionEntryByTitle = async (
  userId: string,
  title: string,
): Promise<ConsumptionEntry | null> =>
  (await removeFromToday(userId, title, (entries) => entries.slice(0, 1)))[0] ?? null;
