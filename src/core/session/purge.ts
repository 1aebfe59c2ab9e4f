import { phone } from '../../phone/index.ts';
import { DEMO_LOCAL_STORAGE_USER_ID, isAccountEmail, isAccountId } from '../../shared/demoUser.ts';

/** Remembers for which account the phone was last cleared of everybody else's data. */
export const CLEANUP_MARKER = 'VE_REAL_SESSION_CLEANUP_V3';

/** What only the demo user writes. */
export const DEMO_SESSION_KEYS = [
  'VE_DEMO_CALORIE_GOAL',
  'VE_DEMO_PROFILE_CALORIE_GOAL',
  'VE_CALORIE_GOAL:0',
  'VE_DEMO_PROFILE_EMERGENCY_SETTINGS',
  'VE_EMERGENCY_SETTINGS:0',
  '@ve_emergency_settings_v2',
  '@ve_emergency_contacts_cache_v1',
];

const idText = (value: unknown) => String(value ?? '').trim();

/** The account that a value of `CLEANUP_MARKER` names. */
export function accountOfMarker(marker: string | null): string | null {
  try {
    return marker ? idText(JSON.parse(marker).userId) : null;
  } catch {
    return '';
  }
}

/** Whether the account has taken over the demo's records before. What the demo holds since then may be a guest's. */
export const hasAdoptedDemo = async (userId: string): Promise<boolean> =>
  accountOfMarker(await phone.store.get(CLEANUP_MARKER)) === userId.trim();

/** Names the user whose values the "setAside" keys hold. Absent: the demo user. */
export const VALUES_OWNER = 'VE_VALUES_OWNER';

/** Gives the "setAside" keys to the current user, the demo user too. `owner` is the value of `VALUES_OWNER`. */
export async function handOverValues(userId: string, owner: string | null): Promise<void> {
  const id = idText(userId) || DEMO_LOCAL_STORAGE_USER_ID;
  if (id === (owner ?? DEMO_LOCAL_STORAGE_USER_ID)) return;
  try {
    // The first account on a phone adopts them as they are.
    if (owner === null) await phone.store.set(VALUES_OWNER, id);
    else await (await import('./accountChange.ts')).swapValues(owner, id, VALUES_OWNER);
  } catch (error) {
    console.warn('[Session] values not handed over:', error);
  }
}

/**
 * Clears the phone of other people's data once a real account is signed in: once for each account that follows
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
  await phone.store.removeMany([...DEMO_SESSION_KEYS, ...gone]).catch(() => {});
  await phone.store
    .setMany([
      ['userId', id],
      ['userEmail', email],
      [CLEANUP_MARKER, marker],
    ])
    .catch(() => {});
}
