import { phone } from '../../phone/index.ts';
import { DEMO_LOCAL_STORAGE_USER_ID, isAccountEmail, isAccountId } from '../../shared/demoUser.ts';

/** Remembers for which account the phone was last cleared of everybody else's data. */
export const CLEANUP_MARKER = 'VE_REAL_SESSION_CLEANUP_V3';

/** Further copies of the demo user's calorie goal. */
export const DEMO_GOAL_COPIES = ['VE_DEMO_PROFILE_CALORIE_GOAL', 'VE_DEMO_CALORIE_GOAL'] as const;

const idText = (value: unknown) => String(value ?? '').trim();

/** The account that a value of `CLEANUP_MARKER` names. */
export function accountOfMarker(marker: string | null): string | null {
  try {
    return marker ? idText(JSON.parse(marker).userId) : null;
  } catch {
    return '';
  }
}

/** Names the user whose values the "setAside" keys hold: whoever used the phone last. Absent: the demo user. */
export const VALUES_OWNER = 'VE_VALUES_OWNER';

/**
 * The accounts that have left the demo's entries to others, or were told that they stay there. Starting the demo anew
 * removes it: what is entered then may be theirs.
 */
export const DEMO_LEFT_BY = 'VE_DEMO_LEFT';

/**
 * Names who takes over whose records at the next change of user: an account that is new on the backend the demo user's,
 * and the demo user those of a deleted account. It stays afterwards, so that an interrupted change goes on.
 */
export const TAKE_OVER = 'VE_TAKE_OVER';
export const takeOverOf = (from: string, to: string) => `${from}>${to}`;

/** The backend has deleted the account: the demo user takes over its records, unless whoever leaves them clears them. */
export const keepForDemo = (userId: string): Promise<void> =>
  phone.store.set(TAKE_OVER, takeOverOf(userId, DEMO_LOCAL_STORAGE_USER_ID));

/** Whether the one user takes over, or has taken over, the records of the other. */
export const takesOver = async (from: string, to: string): Promise<boolean> =>
  (await phone.store.get(TAKE_OVER)) === takeOverOf(from, to);

/**
 * Gives the phone to the current user, the demo user too: the "setAside" keys, and the former user's records if
 * `takeOver`, the value of `TAKE_OVER`, says so. `owner` is the value of `VALUES_OWNER`. What fails is tried again at the
 * next call.
 */
export async function handOver(userId: string, owner: string | null, takeOver: string | null): Promise<void> {
  const [from, to] = [owner || DEMO_LOCAL_STORAGE_USER_ID, idText(userId) || DEMO_LOCAL_STORAGE_USER_ID];
  if (from === to) return;
  try {
    const { swapValues, takeOverRecords } = await import('./accountChange.ts');
    const isHeir = takeOver === takeOverOf(from, to);
    if (isHeir) await takeOverRecords(from, to);
    await swapValues(from, to, isHeir);
  } catch (error) {
    console.warn('[Session] not handed over:', error);
  }
}

/**
 * Clears the phone of other accounts' data once a real account is signed in: once for each account that follows
 * another one. Runs under the session lock; a step that fails is skipped. `before` is the value of `CLEANUP_MARKER`.
 */
export async function clearForeignData(userId: string, userEmail: string, before: string | null): Promise<void> {
  const id = idText(userId);
  const email = idText(userEmail).toLowerCase();
  if (!isAccountId(id) || !isAccountEmail(email)) return;
  const marker = JSON.stringify({ userId: id, email });
  if (before === marker) return;

  const { changeAccount } = await import('./accountChange.ts');
  const gone = await changeAccount(id, accountOfMarker(before));
  await phone.store.removeMany(gone).catch(() => {});
  await phone.store
    .setMany([
      ['userId', id],
      ['userEmail', email],
      [CLEANUP_MARKER, marker],
    ])
    .catch(() => {});
}
