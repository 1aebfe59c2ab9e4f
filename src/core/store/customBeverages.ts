import { createId } from './json.ts';
import { endpoint, fetchForUser } from './remote.ts';
import { isOwn, mergeRemoteRows, type OwnedRow, type RowList, readRows, saveRow } from './rowList.ts';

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

/** Two drinks are the same when their names are equal in Turkish lower case. */
const nameOf = (title: string) => title.trim().toLocaleLowerCase('tr');

const BEVERAGES: RowList<CustomBeverage> = {
  key: 'VE_CUSTOM_BEVERAGES',
  initial: [],
  cap: 400,
  identity: (drink) => nameOf(drink.title),
  changedAt: (drink) => drink.updatedAt,
  sending: (drink) => ({
    entity: 'custom_beverage',
    operation: 'create',
    dedupeKey: `custom_beverage:${drink.userId}:${nameOf(drink.title)}`,
    endpoint: endpoint('custom_beverage', 'save'),
    payload: { ...drink },
  }),
};

type Entry = Record<string, unknown>;
const text = (...values: unknown[]) => String(values.find(Boolean) ?? '').trim();

/** A drink in its proper form, whether it comes from the phone or the backend. */
function toBeverage(entry: Entry, userId: string): CustomBeverage {
  const now = new Date().toISOString();
  const createdAt = text(entry.createdAt, entry.created_at, entry.updatedAt, entry.updated_at, now);
  return {
    id: text(entry.id) || createId('custom-beverage'),
    userId: text(entry.userId, entry.user_id, userId),
    title: text(entry.title),
    amountLabel: text(entry.amountLabel, entry.amount_label) || '1 bardak',
    calories: Math.max(0, Number(entry.calories) || 0),
    emoji: text(entry.emoji) || '🧃',
    createdAt,
    updatedAt: text(entry.updatedAt, entry.updated_at, createdAt),
    syncStatus: entry.syncStatus === 'pending' ? 'pending' : 'synced',
  };
}

const byTitle = (a: CustomBeverage, b: CustomBeverage) => a.title.localeCompare(b.title, 'tr');

const shown = (rows: CustomBeverage[], userId: string) =>
  rows
    .filter((row) => isOwn(userId)(row) && text(row.title) !== '')
    .map((row) => toBeverage({ ...row }, userId))
    .sort(byTitle);

/** The user's drinks as the phone has them, without asking the backend. */
export const getLocalCustomBeverages = async (userId: string) => shown(await readRows(BEVERAGES), userId);

/** The user's drinks, the phone's and the backend's together. */
export async function getCustomBeverages(userId: string): Promise<CustomBeverage[]> {
  const path = endpoint('custom_beverage', 'list', { user_id: userId });
  const reply = await fetchForUser<{ entries?: Entry[] }>(userId, path, 'Remote ozel sivi listesi alinamadi:');
  if (!reply?.entries?.length) return getLocalCustomBeverages(userId);
  const remote = reply.entries.map((entry) => toBeverage(entry, userId)).filter((drink) => drink.title !== '');
  return shown(await mergeRemoteRows(BEVERAGES, userId, remote), userId);
}

/** Keeps the drink, in place of the user's earlier one of that name, and answers the user's drinks. */
export async function saveCustomBeverage(input: {
  userId: string;
  title: string;
  amountLabel?: string;
  calories?: number;
  emoji?: string;
}): Promise<CustomBeverage[]> {
  const userId = input.userId.trim() || '0';
  if (input.title.trim() === '') return getLocalCustomBeverages(userId);
  const now = new Date().toISOString();
  const known = (await getLocalCustomBeverages(userId)).find((drink) => nameOf(drink.title) === nameOf(input.title));
  const drink = toBeverage({ ...input, id: known?.id, createdAt: known?.createdAt ?? now, updatedAt: now }, userId);
  return shown(await saveRow(BEVERAGES, drink), userId);
}
