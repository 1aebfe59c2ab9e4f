import type { NamedKeys, StoredKey } from '../../phone/contract.ts';
import type { NewOperation } from '../sync/syncQueue.ts';

/** Returns the rows of a shared list that stay when this account signs in. */
export type ListRule = (rows: never[], userId: string) => unknown[];

/**
 * All that the purge, the sync queue and the reconciliation know of a stored record. Make one with `declareRowList`,
 * `declareUserRecord`, `declareUserKey` or `declareKey`, in a file of `core/records/<area>/`.
 */
export interface Declaration {
  key: string;
  /** The key is a prefix, followed by the owner's id. */
  perUser?: true;
  /**
   * What happens when another account signs in:
   * - "keep": nothing. It is the phone's, or it waits under its owner's id for their return.
   * - "removeForeign": another account's is removed, by its key or by its `userId` field.
   * - "setAside": it names no owner, and always holds the current user's value. Another user's, the demo user's too, is
   *   set aside until they return.
   * - a function: returns the rows of a shared list that stay. With `sentAs`, the unsent rows of other accounts are set
   *   aside until they return.
   */
  atAccountChange: 'keep' | 'removeForeign' | 'setAside' | ListRule;
  /** A function's key holds one record that names its owner, in place of a list of them. */
  isSingle?: true;
  /** An account that is new on the backend takes over what the demo user has, unless this is false. */
  adoptsDemo?: false;
  /**
   * Whether a person has entered this row or record, not the phone by itself. Without it: yes. Only then does a new account
   * ask whose it is.
   */
  isEntered?: (entry: never) => boolean;
  /** The writes that send a row or value that was taken over. They are queued in the same transaction. */
  sendAdopted?: (adopted: never, userId: string) => NewOperation[];
  /** The account that a row is set aside for, where `userId` and `syncStatus` do not tell. */
  waitsFor?: (row: never, previousUserId: string | null) => string | null;
  /**
   * Operations of this entity set `syncStatus` once they are answered; in a list, on the row that these payload fields
   * name. A per-user record without that field has its status under `statusKey`.
   */
  sentAs?: { entity: string; rowIdFields?: string[]; statusKey?: (userId: string) => StoredKey };
  /** Queues what the backend may lack, and returns how many writes that were. */
  reconcile?: (userId: string) => Promise<number>;
}

/** Any other key with "keep" would be left to the next user of the phone. */
type MayKeep = { perUser: true } | { key: keyof NamedKeys };
type Checked = Declaration & (MayKeep | { atAccountChange: Exclude<Declaration['atAccountChange'], 'keep'> });

export type Declared = Declaration & { key: StoredKey };
const declared = new Map<string, Declared>();

/** Declares a record and returns its key; of a per-user one the prefix, which is no key yet. */
export function declareKey(declaration: Checked & { perUser: true }): string;
export function declareKey(declaration: Checked): StoredKey;
export function declareKey(declaration: Checked): string {
  const record = declaration as Declared;
  const isTaken = declared.has(record.key) || (record.sentAs && declarationOf(record.sentAs.entity));
  // Hot reload runs a changed module again.
  if (isTaken && !import.meta.hot) throw new Error(`Declared twice: ${record.key}`);
  declared.set(record.key, record);
  return record.key;
}

/** The key of this user's copy of a per-user record. */
export const keyOfUser = ({ key }: { key: string }, userId: string) => `${key}${userId}` as StoredKey;

/**
 * Declares a value that each user has under `<prefix><userId>`. Returns the function that builds the key. It waits for its
 * owner's return, unless it tells what is in a list that is purged: then it has to go with the list, by "removeForeign".
 */
export function declareUserKey(
  prefix: string,
  rules: { atAccountChange?: 'removeForeign' } & Pick<Declaration, 'adoptsDemo' | 'sendAdopted'> = {},
) {
  const key = declareKey({ key: prefix, perUser: true, atAccountChange: 'keep', ...rules });
  return Object.assign((userId: string) => keyOfUser({ key }, userId.trim() || '0'), { key });
}

/** For an entity whose module is loaded, which is so wherever its records are in hand. */
export const declarationOf = (entity: string) => [...declared.values()].find(({ sentAs }) => sentAs?.entity === entity);

/** Every declaration. The record modules are loaded on demand, because the first screen needs none of them. */
export async function loadDeclarations(): Promise<Declared[]> {
  await import('../records/allRecords.ts');
  return [...declared.values()];
}
