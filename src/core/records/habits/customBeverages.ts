import { comparableTitle, isSameTitle } from '../../../shared/titles.ts';
import { createId } from '../../store/json.ts';
import { type Entry, endpoint, fetchForUser, fieldsOf, inTime } from '../../sync/remote.ts';
import {
  declareRowList,
  isOwn,
  mergeRemoteRows,
  type OwnedRow,
  readRows,
  saveRow,
  sendingAs,
} from '../../sync/rowList.ts';
import { toSyncStatus } from '../../sync/syncStatus.ts';
import { timeAfter } from '../../sync/userRecord.ts';

/** A drink that the user has defined, to be logged again with one tap. */
export interface CustomBeverage extends OwnedRow {
  title: string;
  amountLabel: string;
  /** kcal per portion. */
  calories: number;
  emoji: string;
  createdAt: string;
  updatedAt: string;
}

export const CUSTOM_BEVERAGES = declareRowList<CustomBeverage>({
  key: 'VE_CUSTOM_BEVERAGES',
  initial: [],
  cap: 400,
  dated: null,
  identity: (drink) => comparableTitle(drink.title),
  changedAt: (drink) => drink.updatedAt,
  sending: sendingAs('custom_beverage', (drink) => ({
    operation: 'create',
    dedupeKey: `custom_beverage:${drink.userId}:${comparableTitle(drink.title)}`,
    endpoint: endpoint('custom_beverage', 'save'),
    payload: { ...drink },
  })),
});

/** Normalises a drink from the phone or from the backend. */
function toBeverage(entry: object, userId: string): CustomBeverage {
  const { text, count } = fieldsOf(entry as Entry);
  const now = new Date().toISOString();
  return {
    id: text('id') || createId('custom-beverage'),
    userId: text('userId') || userId,
    title: text('title'),
    amountLabel: text('amountLabel') || '1 bardak',
    calories: count('calories'),
    emoji: text('emoji') || '🧃',
    createdAt: text('createdAt', 'updatedAt') || now,
    updatedAt: text('updatedAt', 'createdAt') || now,
    syncStatus: toSyncStatus(text('syncStatus') || 'synced'),
  };
}

const byTitle = (a: CustomBeverage, b: CustomBeverage) => a.title.localeCompare(b.title, 'tr');

const shown = (rows: readonly CustomBeverage[], userId: string) =>
  rows
    .filter(isOwn(userId))
    .map((row) => toBeverage(row, userId))
    .filter((drink) => drink.title !== '')
    .sort(byTitle);

/** The user's drinks as the phone has them, without asking the backend. */
export const getLocalCustomBeverages = async (userId: string) => shown(await readRows(CUSTOM_BEVERAGES), userId);

async function fetchCustomBeverages(userId: string): Promise<CustomBeverage[] | null> {
  const askedAt = new Date().toISOString();
  const path = endpoint('custom_beverage', 'list', { user_id: userId });
  const reply = await fetchForUser<{ entries?: Entry[] }>(userId, path, 'Remote ozel sivi listesi alinamadi:');
  if (!reply?.entries?.length) return null;
  const remote = reply.entries.map((entry) =>
    toBeverage({ ...entry, id: entry.id || createId('custom-beverage-remote') }, userId),
  );
  return mergeRemoteRows(
    CUSTOM_BEVERAGES,
    userId,
    remote.filter((drink) => drink.title !== ''),
    askedAt,
  );
}

/** The user's drinks, the phone's and the backend's together. */
export const getCustomBeverages = async (userId: string): Promise<CustomBeverage[]> =>
  shown((await inTime(fetchCustomBeverages(userId.trim()))) ?? (await readRows(CUSTOM_BEVERAGES)), userId);

/** Keeps the drink, in place of the user's earlier one of that name, and returns the user's drinks. */
export async function saveCustomBeverage(input: {
  userId: string;
  title: string;
  amountLabel?: string;
  calories?: number;
  emoji?: string;
}): Promise<CustomBeverage[]> {
  const userId = input.userId.trim() || '0';
  if (input.title.trim() === '') return getLocalCustomBeverages(userId);
  const known = (await getLocalCustomBeverages(userId)).find((drink) => isSameTitle(drink.title, input.title));
  const updatedAt = timeAfter(known?.updatedAt);
  const createdAt = known?.createdAt ?? updatedAt;
  const drink = toBeverage({ ...input, id: known?.id, createdAt, updatedAt }, userId);
  return shown(await saveRow(CUSTOM_BEVERAGES, drink), userId);
}
