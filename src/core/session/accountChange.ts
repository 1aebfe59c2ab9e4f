import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { DEMO_LOCAL_STORAGE_USER_ID, isAccountId, isDemoId } from '../../shared/demoUser.ts';
import { type Declaration, type ListRule, loadDeclarations } from '../store/declarations.ts';
import { changeValues, damagedKey, plainText, readOptionalJSON, type Slot } from '../store/json.ts';
import { isOwn, withOwner } from '../store/owners.ts';
import { requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from '../sync/syncQueue.ts';

// Applies each record's `atAccountChange` (see `store/declarations.ts`). Runs under the session lock.

type Row = { id?: unknown; userId?: unknown; syncStatus?: string };
type ByUser<T> = Record<string, T>;

/** The values of a key that are set aside for users who are not signed in. No screen reads them. */
export const asideOf = <T>(key: string): Slot<ByUser<T>> => ({ key: `VE_SET_ASIDE:${key}`, initial: {} });

const slotOf = (key: string): Slot<unknown> => ({ key, initial: null });

/** Hands the "setAside" values from one user to the next, and records the new one under `ownerKey` in the same write. */
export async function swapValues(from: string, to: string, ownerKey: string): Promise<void> {
  const keys = (await loadDeclarations()).filter((one) => one.atAccountChange === 'setAside').map(({ key }) => key);
  const asText = (key: string): Slot<string | null> => ({ key, initial: null, format: plainText });
  const [, , ...texts] = await changeValues<
    [string | null, ByUser<Record<string, string | null>>, ...(string | null)[]]
  >([asText(ownerKey), asideOf('values'), ...keys.map(asText)], (_, { [to]: waiting, ...others }, ...current) => {
    // An account that is new on this phone adopts the demo user's values.
    if (isDemoId(from) && !waiting) return [to, others, ...current];
    const aside = { ...others, [from]: Object.fromEntries(keys.map((key, i) => [key, current[i] ?? null])) };
    // A transaction cannot remove a key: an empty text counts as absent.
    return [to, aside, ...keys.map((key, i) => waiting?.[key] ?? (current[i] ? '' : null))];
  });
  await phone.store.removeMany(keys.filter((_, i) => texts[i] === ''));
}

/** The account for which a row waits on the phone: the backend lacks it, so it must not be purged. */
function waitsFor(record: Declaration, row: Row, previousId: string | null): string | null {
  if (record.waitsFor) return record.waitsFor(row as never, previousId);
  const isLacking = record.sentAs && (row.syncStatus === 'pending' || row.syncStatus === 'refused');
  return isLacking ? String(row.userId ?? '').trim() : null;
}

/** For an account that has been on this phone before: what was recorded in the demo since may be a guest's. */
const withoutAdoption =
  (rule: ListRule): ListRule =>
  (rows, userId) => {
    const own = { userId, creatorUserId: userId }; // who has a row in the list adopts none
    return rule([...rows, own as never], userId).filter((row) => row !== own);
  };

/** Filters a shared list, sets aside other accounts' unsent rows, and brings back this account's. */
async function changeList(record: Declaration, rule: ListRule, userId: string, previousId: string | null) {
  const { key, sendAdopted } = record;
  await changeValues<[unknown, ByUser<Row[]>, ...SyncOperation[][]]>(
    [slotOf(key), asideOf(key), ...(sendAdopted ? [SYNC_QUEUE] : [])],
    (stored, { [userId]: returning = [], ...aside }, ...queues) => {
      const staying: Row[] = [];
      const leaving: ByUser<Row[]> = {};
      for (const row of Array.isArray(stored) ? (stored as Row[]) : []) {
        const owner = waitsFor(record, row, previousId) ?? '';
        if (isAccountId(owner) && owner !== userId) leaving[owner] = [...(leaving[owner] ?? []), row];
        else staying.push(row);
      }
      for (const [owner, rows] of Object.entries(leaving)) aside[owner] = [...rows, ...(aside[owner] ?? [])];
      const kept = rule(staying as never[], userId);
      const known = new Set<unknown>(staying);
      const adopted = kept.filter((row) => !known.has(row)).reverse();
      const operations = adopted.flatMap((row) => sendAdopted?.(row as never, userId) ?? []);
      const isEmpty = Object.keys(aside).length === 0 && returning.length === 0;
      return [
        [...kept, ...returning],
        // Null leaves the key unwritten.
        (isEmpty ? null : aside) as ByUser<Row[]>,
        ...queues.map((queue) => withOperations(queue, operations)),
      ];
    },
  );
}

/** Copies the demo user's value to an account that has none, and queues its sending in the same write. */
const adoptValue = ({ key, sendAdopted }: Declaration, userId: string) =>
  changeValues<[unknown, unknown, SyncOperation[]]>(
    [slotOf(key + DEMO_LOCAL_STORAGE_USER_ID), slotOf(key + userId), SYNC_QUEUE],
    (demo, own, queue) => {
      if (demo === null || own !== null) return [demo, own, queue];
      const adopted = withOwner(demo, userId);
      return [null, adopted, withOperations(queue, sendAdopted?.(adopted as never, userId) ?? [])];
    },
  );

const keysOf = ({ key, perUser }: Declaration, stored: string[]) =>
  stored.filter((one) => (perUser ? one.startsWith(key) : one === key));

async function isForeign(record: Declaration, key: string, userId: string): Promise<boolean> {
  if (record.perUser) return !['', userId].includes(key.slice(record.key.length).trim());
  const value = await readOptionalJSON<Row>(key);
  return value !== null && !isOwn(userId)(value);
}

/**
 * Makes the phone this account's and returns the keys to remove. `previousId` is the account that was here before, if
 * any. A step that fails is skipped.
 */
export async function changeAccount(userId: string, previousId: string | null): Promise<string[]> {
  const stored = await phone.store.keys().catch((): string[] => []);
  const gone = stored.filter((key) => key.startsWith(damagedKey('')));
  const records = await loadDeclarations();
  const isKnown = records.some(
    ({ key, perUser, atAccountChange }) => perUser && atAccountChange === 'keep' && stored.includes(key + userId),
  );
  for (const record of records) {
    const { key, atAccountChange: rule } = record;
    const step = (work: Promise<unknown>) => logErrors(`[Session] ${key} not handed over:`, work);
    if (typeof rule === 'function') {
      if (!stored.includes(key) && !stored.includes(asideOf(key).key)) continue;
      await step(changeList(record, isKnown ? withoutAdoption(rule) : rule, userId, previousId));
      gone.push(damagedKey(key));
      continue;
    }
    if (
      !isKnown &&
      record.perUser &&
      record.adoptsDemo !== false &&
      stored.includes(key + DEMO_LOCAL_STORAGE_USER_ID)
    ) {
      await step(adoptValue(record, userId));
    }
    for (const one of keysOf(record, stored)) {
      if (rule === 'removeForeign' && (await isForeign(record, one, userId))) gone.push(one);
      // On a phone that no account has used before, such records are this person's own from the demo.
      if (rule === 'removeUnowned' && previousId !== null) gone.push(one);
    }
  }
  requestFlush();
  return gone;
}
