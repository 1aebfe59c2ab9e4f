import { phone, type StoredKey } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { isAccountId, isDemoId } from '../../shared/demoUser.ts';
import { type Declared, keyOfUser, type ListRule, loadDeclarations } from '../store/declarations.ts';
import { changeValues, damagedKey, plainText, readOptionalJSON, type Slot, updateJSON } from '../store/json.ts';
import { everybodysRows, isOwn, withOwner } from '../store/owners.ts';
import {
  getSyncQueue,
  ownerOf,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from '../sync/syncQueue.ts';
import { CLEANUP_MARKER, DEMO_GOAL_COPIES, VALUES_OWNER } from './purge.ts';

// What each record's declaration says of a change of user (see `store/declarations.ts`). Runs under the session lock.

type Row = { id?: unknown; userId?: unknown; syncStatus?: string };
type ByUser<T> = Record<string, T>;

/** The values of a key that are set aside for users who are not signed in. No screen reads them. */
export const asideOf = <T>(key: string): Slot<ByUser<T>> => ({ key: `VE_SET_ASIDE:${key}`, initial: {} });

const slotOf = (key: StoredKey): Slot<unknown> => ({ key, initial: null });

/** Hands the "setAside" values from one user to the next, who keeps them if it takes over everything. */
export async function swapValues(from: string, to: string, takesOver: boolean): Promise<void> {
  const keys = (await loadDeclarations()).filter((one) => one.atAccountChange === 'setAside').map(({ key }) => key);
  const asText = (key: StoredKey): Slot<string | null> => ({ key, initial: null, format: plainText });
  const [, , ...texts] = await changeValues<
    [string | null, ByUser<Record<string, string | null>>, ...(string | null)[]]
  >([asText(VALUES_OWNER), asideOf('values'), ...keys.map(asText)], (_, { [to]: waiting, ...others }, ...current) => {
    const left = Object.fromEntries(keys.map((key, i) => [key, current[i] ?? null]));
    const next = keys.map((key) => (takesOver && left[key]) || waiting?.[key]);
    // A transaction cannot remove a key: an empty text counts as absent.
    const texts = next.map((text, i) => text ?? (current[i] ? '' : null));
    return [to, takesOver ? others : { ...others, [from]: left }, ...texts];
  });
  await phone.store.removeMany(keys.filter((_, i) => texts[i] === ''));
}

/** Gives a user's value to the next one, and queues its sending in the same write. */
const takeOverValue = (record: Declared, from: string, to: string) =>
  changeValues<[unknown, unknown, SyncOperation[]]>(
    [slotOf(keyOfUser(record, from)), slotOf(keyOfUser(record, to)), SYNC_QUEUE],
    (value, own, queue) => {
      if (value === null) return [value, own, queue];
      const taken = withOwner(value, from, to);
      return [null, taken, withOperations(queue, record.sendAdopted?.(taken as never, to) ?? [])];
    },
  );

/** The same for a shared list, or a single record that names its owner. */
const takeOverRows = ({ key, sendAdopted }: Declared, from: string, to: string) =>
  changeValues<[unknown, SyncOperation[]]>([slotOf(key), SYNC_QUEUE], (stored, queue) => {
    if (!Array.isArray(stored)) return [withOwner(stored, from, to), queue];
    const taken: Row[] = [];
    const rows = stored.map((row: Row) => {
      const own = withOwner(row, from, to) as Row;
      if (own === row) return row;
      taken.unshift({ ...own, syncStatus: 'pending' });
      return taken[0];
    });
    const operations = taken.flatMap((row) => sendAdopted?.(row as never, to) ?? []);
    return taken.length > 0 ? [rows, withOperations(queue, operations)] : [stored, queue];
  });

/** Gives all that one user has recorded on this phone to another. May be repeated; rejects at the first failure. */
export async function takeOverRecords(from: string, to: string): Promise<void> {
  const stored = await phone.store.keys();
  for (const record of await loadDeclarations()) {
    const { key, perUser, atAccountChange: rule, adoptsDemo } = record;
    if (!stored.includes(perUser ? key + from : key) || key === SYNC_QUEUE.key) continue;
    if (adoptsDemo === false && isDemoId(from)) continue;
    if (perUser) await takeOverValue(record, from, to);
    else if (typeof rule === 'function' || rule === 'removeForeign') await takeOverRows(record, from, to);
  }
  await phone.store.removeMany([...DEMO_GOAL_COPIES]); // the goal itself has been given away, or replaced
  requestFlush();
}

/** Whether a person has entered anything that a new account would take over from this user. */
export async function hasEnteredRecords(userId: string): Promise<boolean> {
  const stored = await phone.store.keys();
  const found = (await loadDeclarations()).map(async (record) => {
    const { key, perUser, atAccountChange: rule, adoptsDemo, sentAs, isEntered = () => true } = record;
    // A per-user value that is not sent is a setting, or what the app remembers.
    if (adoptsDemo === false || !(perUser ? sentAs : typeof rule === 'function')) return false;
    const place = perUser ? keyOfUser(record, userId) : key;
    const value = stored.includes(place) ? await readOptionalJSON(place) : null;
    const isOwned = (row: unknown) => withOwner(row, userId, '') !== row;
    return Array.isArray(value)
      ? value.some((row) => isOwned(row) && isEntered(row as never))
      : value !== null && isEntered(value as never);
  });
  return (await Promise.all(found)).includes(true);
}

/** Whether the phone has records of the account that the backend lacks: writes that wait, or rows that it never gets. */
export async function hasUnsentRecords(userId: string): Promise<boolean> {
  const aside = await readOptionalJSON(asideOf<SyncOperation[]>(SYNC_QUEUE.key).key);
  const writes = [...(await getSyncQueue()), ...(aside?.[userId] ?? [])];
  if (writes.some(({ payload }) => ownerOf(payload) === userId)) return true;
  const keptHere = (await loadDeclarations()).filter((one) => one.atAccountChange === everybodysRows);
  const lists = await Promise.all(keptHere.map(({ key }) => readOptionalJSON<Row[]>(key)));
  return lists.some((rows) => Array.isArray(rows) && rows.some(isOwn(userId)));
}

/** Whether the user has used this phone before, whoever did since. */
export async function hasBeenHere(userId: string): Promise<boolean> {
  const left = await readOptionalJSON(asideOf('values').key);
  return (await phone.store.get(VALUES_OWNER)) === userId || left?.[userId] !== undefined;
}

/** Counts them as having been here from now on. */
export const noteIsHere = (userId: string) =>
  updateJSON<ByUser<object>>(asideOf<object>('values').key, {}, (left) => ({ [userId]: {}, ...left }));

/**
 * The account of the same address that used this phone last, if it was another one: an address has one account, so the
 * backend has deleted that one, and this phone has its only records.
 */
export async function accountBefore(userId: string, email: string): Promise<string | undefined> {
  const last = await readOptionalJSON<{ userId: string; email: string }>(CLEANUP_MARKER);
  return last?.email === email && last.userId !== userId ? last.userId : undefined;
}

/** The account for which a row waits on the phone: the backend lacks it, so it must not be purged. */
function waitsFor(record: Declared, row: Row, previousId: string | null): string | null {
  if (record.waitsFor) return record.waitsFor(row as never, previousId);
  const isLacking = record.sentAs && (row.syncStatus === 'pending' || row.syncStatus === 'refused');
  return isLacking ? String(row.userId ?? '').trim() : null;
}

/** What a shared key holds, as rows. */
export const toRows = ({ isSingle }: Declared, stored: unknown): Row[] =>
  isSingle ? [stored as Row].filter(Boolean) : Array.isArray(stored) ? stored : [];
/** And back. Of two single records the account's own follows the demo user's. */
export const fromRows = ({ isSingle }: Declared, rows: unknown[]) => (isSingle ? (rows.at(-1) ?? null) : rows);

/** Filters a shared list, sets aside other accounts' unsent rows, and brings back this account's. */
const changeList = (record: Declared, rule: ListRule, userId: string, previousId: string | null) =>
  changeValues<[unknown, ByUser<Row[]>]>(
    [slotOf(record.key), asideOf(record.key)],
    (stored, { [userId]: returning = [], ...aside }) => {
      const staying: Row[] = [];
      const leaving: ByUser<Row[]> = {};
      for (const row of toRows(record, stored)) {
        const owner = waitsFor(record, row, previousId) ?? '';
        if (isAccountId(owner) && owner !== userId) leaving[owner] = [...(leaving[owner] ?? []), row];
        else staying.push(row);
      }
      for (const [owner, rows] of Object.entries(leaving)) aside[owner] = [...rows, ...(aside[owner] ?? [])];
      const isEmpty = Object.keys(aside).length === 0 && returning.length === 0;
      // Null leaves the key unwritten.
      const rows = fromRows(record, [...rule(staying as never[], userId), ...returning]);
      return [rows, (isEmpty ? null : aside) as ByUser<Row[]>];
    },
  );

/** The stored keys of the record that hold another account's value. */
async function foreignKeys({ key, perUser }: Declared, stored: string[], userId: string): Promise<string[]> {
  const isForeign = (owner: unknown) => isAccountId(owner) && String(owner).trim() !== userId;
  if (perUser) return stored.filter((one) => one.startsWith(key) && isForeign(one.slice(key.length)));
  const value = stored.includes(key) ? await readOptionalJSON<Row>(key) : null;
  return value && (value.userId === undefined || isForeign(value.userId)) ? [key] : [];
}

/**
 * Makes the phone this account's and returns the keys to remove. `previousId` is the account that was here before, if
 * any. A step that fails is skipped.
 */
export async function changeAccount(userId: string, previousId: string | null): Promise<string[]> {
  const stored = await phone.store.keys().catch((): string[] => []);
  const gone = stored.filter((key) => key.startsWith(damagedKey('')));
  for (const record of await loadDeclarations()) {
    const { key, atAccountChange: rule } = record;
    if (rule === 'removeForeign') gone.push(...(await foreignKeys(record, stored, userId)));
    if (typeof rule !== 'function' || !(stored.includes(key) || stored.includes(asideOf(key).key))) continue;
    await logErrors(`[Session] ${key} not handed over:`, changeList(record, rule, userId, previousId));
    gone.push(damagedKey(key));
  }
  requestFlush();
  return gone;
}
