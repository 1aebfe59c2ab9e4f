import { declareKey } from '../store/declarations.ts';
import { changeValues, readOptionalJSON, type Slot } from '../store/json.ts';
import { fetchForUser } from './remote.ts';
import { type Sending, userKey } from './rowList.ts';
import {
  changeAndQueue,
  type NewOperation,
  requestFlush,
  SYNC_QUEUE,
  type SyncOperation,
  withOperations,
} from './syncQueue.ts';
import { isUnsent } from './syncStatus.ts';

/**
 * A record of which every user has one, under a key of their own. A record family is one such description, a function
 * that builds its record, and whatever is its own.
 */
export interface UserRecord<T> {
  prefix: string;
  /** Brings what is stored into its proper form; null when it says nothing. */
  toRecord: (stored: unknown, userId: string) => T | null;
  sending: Sending<[record: T, userId: string]>;
  /** The record has `syncStatus` and `updatedAt`, and is marked once that version is sent. */
  hasSyncStatus?: true;
}

/** Declares a per-user record: another account's is removed at a sign-in, and an unsent one is reconciled. */
export function declareUserRecord<T>(family: UserRecord<T>): UserRecord<T> & { key: string } {
  const key = declareKey({
    key: `${family.prefix}:`,
    perUser: true,
    atAccountChange: 'removeForeign',
    sentAs: family.hasSyncStatus && { entity: family.sending.entity },
    reconcile: async (userId) => ({ migrated: 0, queued: await reconcileUserRecord(family, userId) }),
  });
  return { ...family, key };
}

export const recordSlot = <T>({ prefix }: UserRecord<T>, userId: string): Slot<T | null> => ({
  key: userKey(prefix, userId),
  initial: null,
});

export const readUserRecord = async <T>(family: UserRecord<T>, userId: string): Promise<T | null> =>
  family.toRecord(await readOptionalJSON(recordSlot(family, userId).key), userId);

/** Changes the record and queues its sending in the same write. Answers once the phone has both. */
export async function saveUserRecord<T>(
  family: UserRecord<T>,
  userId: string,
  change: (stored: T | null) => T,
  sending: (record: T, userId: string) => NewOperation = family.sending,
): Promise<T> {
  const saved = await changeAndQueue(
    recordSlot(family, userId),
    (stored) => change(family.toRecord(stored, userId)),
    (record) => [sending(record as T, userId)],
  );
  return saved as T;
}

/**
 * Lays the backend's reply over the user's record. Answers the result, also when the phone has no room to store it, and
 * null when the backend could not be asked. `isNewer` says that the reply does not know the phone's record yet: a change
 * of it came in meanwhile or waits to be sent.
 */
export async function refreshUserRecord<T, Reply>(
  family: UserRecord<T>,
  userId: string,
  source: { path: string; warning: string },
  merge: (stored: T | null, reply: Reply, isNewer: boolean) => T | null,
): Promise<T | null> {
  const slot = recordSlot(family, userId);
  const before = JSON.stringify(await readOptionalJSON(slot.key));
  const reply = await fetchForUser<Reply>(userId, source.path, source.warning);
  if (reply === null) return null;
  let merged: T | null = null;
  await changeValues<[T | null, SyncOperation[]]>([slot, SYNC_QUEUE], (stored, queue) => {
    const record = family.toRecord(stored, userId);
    const isChanged = () => JSON.stringify(stored) !== before || waits(queue, family.sending(record as T, userId));
    merged = merge(record, reply, record !== null && isChanged());
    return [merged, queue];
  }).catch((error) => console.warn(source.warning, error));
  return merged;
}

/**
 * Queues the record unless a change of it waits already, and answers how many were queued. The backend keeps the newest of
 * each record, so one that it has already does mostly no harm. Where the phone knows that it was taken, it is not sent
 * again: with a clock that runs ahead it would pass for newer than another phone's change.
 */
export async function reconcileUserRecord<T>(family: UserRecord<T>, userId: string): Promise<number> {
  let queued = 0;
  await changeValues<[T | null, SyncOperation[]]>([recordSlot(family, userId), SYNC_QUEUE], (stored, queue) => {
    const record = family.toRecord(stored, userId);
    if (!record || !isUnsent(record)) return [stored, queue];
    const sending = family.sending(record, userId);
    if (waits(queue, sending)) return [stored, queue];
    queued = 1;
    return [stored, withOperations(queue, [sending])];
  });
  if (queued > 0) requestFlush();
  return queued;
}

const waits = (queue: SyncOperation[], { entity, payload }: NewOperation) =>
  queue.some((operation) => operation.entity === entity && operation.payload.userId === payload.userId);

/** The time of a change: later than the one before it, also on a phone whose clock is slow, for the newest one wins. */
export const timeAfter = (earlier = '') => new Date(Math.max(Date.now(), (Date.parse(earlier) || 0) + 1)).toISOString();

/** Stores the demo user's record under each key where a screen looks for it, all at once. */
export async function writeCopies(copies: Record<string, unknown>): Promise<void> {
  const slots = Object.keys(copies).map((key) => ({ key, initial: null as unknown }));
  await changeValues<unknown[]>(slots, () => Object.values(copies));
}
