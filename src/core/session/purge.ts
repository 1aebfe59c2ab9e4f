import { phone } from '../../phone/index.ts';
import { isAccountEmail, isAccountId } from '../../shared/demoUser.ts';
import { type Declaration, loadDeclarations } from '../store/declarations.ts';
import { damagedKey, readOptionalJSON, updateJSON } from '../store/json.ts';
import { isOwn } from '../store/owners.ts';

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

const keysOf = ({ key, perUser }: Declaration, stored: string[]) =>
  stored.filter((one) => (perUser ? one.startsWith(key) : one === key));

async function isForeign(record: Declaration, key: string, userId: string): Promise<boolean> {
  if (record.perUser) return !['', userId].includes(key.slice(record.key.length).trim());
  const value = await readOptionalJSON<{ userId?: unknown }>(key);
  return value !== null && !isOwn(userId)(value);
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

  const stored = await phone.store.keys().catch((): string[] => []);
  const gone = stored.filter((key) => key.startsWith(damagedKey('')));
  for (const record of await loadDeclarations()) {
    const rule = record.atAccountChange;
    for (const key of keysOf(record, stored)) {
      if (typeof rule === 'function') {
        const keep = (rows: unknown) => (Array.isArray(rows) ? rule(rows as never[], id) : []);
        await updateJSON<unknown>(key, null, keep).catch(() => {});
        gone.push(damagedKey(key));
      }
      if (rule === 'removeForeign' && (await isForeign(record, key, id))) gone.push(key);
      // On a phone that no account has used before, such records are this person's own from the demo.
      if (rule === 'removeUnowned' && before !== null) gone.push(key);
    }
  }
  await phone.store.removeMany([...DEMO_SESSION_KEYS, ...gone]).catch(() => {});
  await phone.store
    .setMany([
      ['userId', id],
      ['userEmail', email],
      [CLEANUP_MARKER, marker],
    ])
    .catch(() => {});
}
