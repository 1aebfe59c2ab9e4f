import type { StoredKey } from '../../phone/contract.ts';
import { declareKey, declareUserKey, keyOfUser } from '../store/declarations.ts';
import { changeValues, readOptionalJSON, type Slot } from '../store/json.ts';
import { fetchForUser } from './remote.ts';
import type { Sending } from './rowList.ts';
import { type NewOperation, requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from './syncQueue.ts';
import { isUnsent, type SyncStatus } from './syncStatus.ts';

/** A record that each user has once, under a key with the user's id. */
export interface UserRecord<T> {
  prefix: string;
  /** Normalises the stored value; null when there is no record in it. */
  toRecord: (stored: unknown, userId: string) => T | null;
  sending: Sending<[record: T, userId: string]>;
  /** The record has `syncStatus` and `updatedAt`, and is marked once that version is sent. */
  hasSyncStatus?: true;
  /** False: a new account does not take over the demo user's record. */
  adoptsDemo?: false;
  /** Whether a person has entered the record, not the phone by itself. Without it: yes. */
  isEntered?: (record: T) => boolean;
  /** The writes that send a record that was taken over, where `sending` does not carry all of it. */
  sendAdopted?: (record: T, userId: string) => NewOperation[];
}

export interface DeclaredRecord<T> extends UserRecord<T> {
  /** Followed by the user's id. */
  key: string;
  /** Where a record that has no `syncStatus` field keeps whether the backend has it. */
  statusKey: (userId: string) => StoredKey;
}

/** Declares a per-user record. It waits for its owner's return; an unsent one is reconciled. */
export function declareUserRecord<T>(family: UserRecord<T>): DeclaredRecord<T> {
  const statusKey = declareUserKey(`VE_SYNC_STATUS:${family.prefix}:`);
  const key: string = declareKey({
    key: `${family.prefix}:`,
    perUser: true,
    atAccountChange: 'keep',
    adoptsDemo: family.adoptsDemo,
    isEntered: family.isEntered,
    sendAdopted(stored, userId) {
      const record = family.toRecord(stored, userId);
      return record ? (family.sendAdopted?.(record, userId) ?? [family.sending(record, userId)]) : [];
    },
    sentAs: { entity: family.sending.entity, statusKey: family.hasSyncStatus ? undefined : statusKey },
    reconcile: (userId) => reconcileUserRecord(record, userId),
  });
  const record = { ...family, key, statusKey };
  return record;
}

export const recordSlot = <T>(family: DeclaredRecord<T>, userId: string): Slot<T | null> => ({
  key: keyOfUser(family, userId.trim() || '0'),
  initial: null,
});

export const readUserRecord = async <T>(family: DeclaredRecord<T>, userId: string): Promise<T | null> =>
  family.toRecord(await readOptionalJSON(recordSlot(family, userId).key), userId);

/** Changes the record and queues its sending in the same write. Returns once the phone has both. */
export async function saveUserRecord<T>(
  family: DeclaredRecord<T>,
  userId: string,
  change: (stored: T | null) => T,
  sending: (record: T, userId: string) => NewOperation = family.sending,
): Promise<T> {
  const [saved] = await changeWithStatus(family, userId, (stored, _, queue) => {
    const record = change(family.toRecord(stored, userId));
    return [record, 'pending', withOperations(queue, [sending(record, userId)])];
  });
  requestFlush();
  return saved as T;
}

type WithStatus<T> = [stored: T | null, status: SyncStatus | null, queue: SyncOperation[]];

/** Changes the record, its separate sync status and the queue in one write. */
const changeWithStatus = <T>(
  family: DeclaredRecord<T>,
  userId: string,
  change: (...now: WithStatus<T>) => WithStatus<T>,
) =>
  changeValues<WithStatus<T>>(
    [recordSlot(family, userId), { key: family.statusKey(userId), initial: null }, SYNC_QUEUE],
    (...now) => {
      const [record, status, queue] = change(...now);
      return [record, family.hasSyncStatus ? null : status, queue];
    },
  );

/**
 * Merges the backend's reply into the user's record. Returns the result, also when the phone has no room to store it, and
 * null when the backend could not be asked. `isNewer` says that the reply does not know the phone's record yet: a change
 * of it came in meanwhile or waits to be sent.
 */
export async function refreshUserRecord<T, Reply>(
  family: DeclaredRecord<T>,
  userId: string,
  source: { path: string; warning: string },
  merge: (stored: T | null, reply: Reply, isNewer: boolean) => T | null,
): Promise<T | null> {
  const slot = recordSlot(family, userId);
  const before = JSON.stringify(await readOptionalJSON(slot.key));
  const reply = await fetchForUser<Reply>(userId, source.path, source.warning);
  if (reply === null) return null;
  let merged: T | null = null;
  await changeWithStatus(family, userId, (stored, status, queue) => {
    const record = family.toRecord(stored, userId);
    const isChanged = () => JSON.stringify(stored) !== before || waits(queue, family.sending(record as T, userId));
    const isNewer = record !== null && isChanged();
    merged = merge(record, reply, isNewer);
    return [merged, isNewer || merged === record ? status : 'synced', queue];
  }).catch((error) => console.warn(source.warning, error));
  return merged;
}

/**
 * Queues the record if the backend has not seen it and no change of it waits, and returns how many were queued. What the
 * backend has is never sent again: from a clock that runs ahead it would pass for newer than another phone's change.
 */
export async function reconcileUserRecord<T>(family: DeclaredRecord<T>, userId: string): Promise<number> {
  if (!(await readUserRecord(family, userId))) return 0;
  let queued = 0;
  await changeWithStatus(family, userId, (stored, status, queue) => {
    const record = family.toRecord(stored, userId);
    if (!record || !isUnsent(family.hasSyncStatus ? record : { syncStatus: status ?? 'pending' }))
      return [stored, status, queue];
    const sending = family.sending(record, userId);
    if (waits(queue, sending)) return [stored, status, queue];
    queued = 1;
    return [stored, status, withOperations(queue, [sending])];
  });
  if (queued > 0) requestFlush();
  return queued;
}

const waits = (queue: SyncOperation[], { entity, payload }: NewOperation) =>
  queue.some((operation) => operation.entity === entity && operation.payload.userId === payload.userId);

/** The time of a change: later than the one before it, also on a phone whose clock is slow, for the newest one wins. */
export const timeAfter = (earlier = '') => new Date(Math.max(Date.now(), (Date.parse(earlier) || 0) + 1)).toISOString();

/** Stores the demo user's record under each key where a screen looks for it, all at once. */
export async function writeCopies(copies: [key: StoredKey, copy: unknown][]): Promise<void> {
  const slots = copies.map(([key]) => ({ key, initial: null as unknown }));
  await changeValues<unknown[]>(slots, () => copies.map(([, copy]) => copy));
}
