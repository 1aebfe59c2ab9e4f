import { phone } from '../../phone/index.ts';
import { isDemoId } from '../session/demoUser.ts';
import { changeValues, readJSON, readOptionalJSON, type Slot, writeJSON } from './json.ts';
import {
  changeAndQueue,
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  toOperation,
  waitingRowIds,
  withOperation,
} from './syncQueue.ts';

export interface OwnedRow {
  id: string;
  /** "0" is the demo user; empty on rows from before rows had an owner. */
  userId: string;
  syncStatus?: 'pending' | 'synced';
}

/**
 * A list that all users of the phone share, each row saying whose it is. A record family is one such description,
 * a function that builds its rows, and whatever is its own.
 */
export interface RowList<Row extends OwnedRow> extends Slot<Row[]> {
  /** The most rows kept, those of all users together. */
  cap: number;
  /** How a row is sent. Lists without it stay on the phone. */
  sending?: (row: Row) => NewOperation;
  /** What makes two of a user's rows the same one; the id unless told otherwise. */
  identity?: (row: Row) => string;
  /** For rows that change: of two copies the one changed last stays, the backend's on equal times. */
  changedAt?: (row: Row) => string;
}

const ownerOf = (row: { userId?: unknown }) => String(row.userId ?? '').trim();

export const isOwn =
  (userId: string) =>
  (row: { userId?: unknown }): boolean =>
    ownerOf(row) === userId.trim();

/** Keeps the first row of each kind. */
export const uniqueBy = <Row>(rows: Row[], identity: (row: Row) => string): Row[] =>
  [...new Map(rows.toReversed().map((row) => [identity(row), row])).values()].toReversed();

export const readRows = <Row extends OwnedRow>(list: RowList<Row>) => readJSON(list.key, list.initial);

/**
 * Puts the row first, in place of an older copy of it, and queues its sending in the same write.
 * Answers once the phone has both.
 */
export const saveRow = <Row extends OwnedRow>(list: RowList<Row>, row: Row): Promise<Row[]> => {
  const pending: Row = { ...row, syncStatus: 'pending' };
  const { identity = (one: Row) => one.id } = list;
  const isOlderCopy = (other: Row) =>
    other.id === row.id || (isOwn(row.userId)(other) && identity(other) === identity(row));
  return changeAndQueue(
    list,
    (rows) => [pending, ...rows.filter((other) => !isOlderCopy(other))].slice(0, list.cap),
    () => (list.sending ? [list.sending(pending)] : []),
  );
};

/**
 * Lays the backend's rows of one user over the stored ones: the backend's copy of a row takes the place of the
 * phone's, unless a newer write of that row still waits to be sent. Answers the user's rows.
 */
export async function mergeRemoteRows<Row extends OwnedRow>(
  list: RowList<Row>,
  userId: string,
  remote: Row[],
): Promise<Row[]> {
  const { identity = (row: Row) => row.id, changedAt } = list;
  const isMine = isOwn(userId);
  const [stored] = await changeValues<[Row[], SyncOperation[]]>([list, SYNC_QUEUE], (rows, queue) => {
    const entity = remote[0] && list.sending?.(remote[0]).entity;
    const waiting = entity ? waitingRowIds(queue, entity) : new Set();
    const mine = rows.filter(isMine);
    const unsent = changedAt ? [] : mine.filter((row) => waiting.has(row.id));
    const copies = [...unsent, ...remote.filter(isMine), ...mine];
    if (changedAt) copies.sort((a, b) => (changedAt(a) < changedAt(b) ? 1 : changedAt(a) > changedAt(b) ? -1 : 0));
    const merged = uniqueBy(copies, identity);
    return [[...merged, ...rows.filter((row) => !isMine(row))].slice(0, list.cap), queue];
  });
  return stored.filter(isMine);
}

export const findLegacyUserIds = (rows: { userId?: unknown }[], userId: string): string[] => [
  ...new Set(rows.map(ownerOf).filter((id) => id !== '' && !isDemoId(id) && id !== userId)),
];

/**
 * Rows recorded before the sign-in, or under one earlier id, become the user's own, as long as it has none in the list.
 * With two earlier ids it cannot be told whose they are, and nothing moves. Sample rows belong to nobody.
 */
export function migrateRowsToCurrentUser<Row extends OwnedRow>(
  rows: Row[],
  userId: string,
  isSample: (row: Row) => boolean = () => false,
): { rows: Row[]; migrated: number } {
  const real = rows.filter((row) => !isSample(row));
  const legacy = findLegacyUserIds(real, userId);
  if (real.some(isOwn(userId)) || legacy.length > 1) return { rows, migrated: 0 };
  const adoptable = new Set(['', '0', ...legacy]);
  const moves = new Set(real.filter((row) => adoptable.has(ownerOf(row))));
  if (moves.size === 0) return { rows, migrated: 0 };
  return {
    rows: rows.map((row) => (moves.has(row) ? { ...row, userId, syncStatus: 'pending' } : row)),
    migrated: moves.size,
  };
}

/** Adopts the rows of one list for the user and queues those that the backend does not have and that do not wait yet. */
export async function reconcileUserScopedArray<Row extends OwnedRow>(
  list: RowList<Row>,
  userId: string,
): Promise<{ migrated: number; queued: number }> {
  const samples = new Set(list.initial.map((row) => row.id));
  let migrated = 0;
  let queued = 0;
  await changeValues<[Row[], SyncOperation[]]>([list, SYNC_QUEUE], (stored, queue) => {
    const moved = migrateRowsToCurrentUser(stored, userId, (row) => samples.has(row.id));
    migrated = moved.migrated;
    const { sending } = list;
    const unsent = moved.rows.filter(
      (row) => isOwn(userId)(row) && row.syncStatus !== 'synced' && !samples.has(row.id),
    );
    if (!sending || unsent.length === 0) return [moved.rows, queue];
    const waiting = waitingRowIds(queue, sending(unsent[0] as Row).entity);
    const operations = unsent.filter((row) => !waiting.has(row.id)).map((row) => toOperation(sending(row)));
    queued = operations.length;
    return [moved.rows, operations.reduce(withOperation, queue)];
  });
  if (queued > 0) requestFlush();
  return { migrated, queued };
}

export const userKey = (prefix: string, userId: string) => `${prefix}:${userId.trim() || '0'}`;

/** Takes over the record of the only other account on the phone when the user has none. The old one stays. */
export async function migrateScopedRecordToCurrentUser<T>(
  prefix: string,
  userId: string,
  transform: (record: T) => T,
): Promise<{ migrated: boolean; value: T | null }> {
  const ownKey = userKey(prefix, userId);
  const own = await readOptionalJSON<T>(ownKey);
  if (own) return { migrated: false, value: own };
  const keys = await phone.store.keys().catch((): string[] => []);
  const others = keys.filter((key) => key.startsWith(`${prefix}:`) && key !== ownKey && !key.endsWith(':0'));
  const record = others.length === 1 ? await readOptionalJSON<T>(others[0] as string) : null;
  if (!record) return { migrated: false, value: null };
  const value = transform(record);
  await writeJSON(ownKey, value);
  return { migrated: true, value };
}
