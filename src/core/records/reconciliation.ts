import { isAccountId } from '../../shared/demoUser.ts';
import { APP_CONFIG } from '../config/config.ts';
import { type Declaration, declareUserKey, loadDeclarations } from '../store/declarations.ts';
import { changeValues, longList, readOptionalJSON, updateJSON, writeJSON } from '../store/json.ts';
import { isOwn } from '../store/owners.ts';
import { canUseRemoteData } from '../sync/remote.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { getEmergencySettings } from './safety/emergencySettings.ts';

const RESENT_FOR = declareUserKey('VE_RESENT_FOR:');

/** Whether the record names a day or time from this day on: it was made or changed since. */
const isSince = (day: string, record: object) =>
  Object.values(record).some((value) => /^\d{4}-\d\d-\d\d/.test(String(value)) && String(value) >= day);

/**
 * A backend that was restored from a backup lacks what it has been sent since. Once for each backup, these records count
 * as unsent again.
 */
async function unmarkLost(userId: string, records: Declaration[]): Promise<void> {
  const { restoredFrom } = APP_CONFIG;
  const day = restoredFrom.slice(0, 10);
  if (!day || (await readOptionalJSON(RESENT_FOR(userId))) === restoredFrom) return;
  const unmark = <Row extends { userId?: string; syncStatus?: string }>(row: Row): Row =>
    row.syncStatus === 'synced' && isOwn(userId)(row) && isSince(day, row) ? { ...row, syncStatus: 'pending' } : row;
  for (const { key, perUser, sentAs } of records) {
    if (!sentAs) continue;
    if (!perUser) {
      await changeValues<[object[]]>([longList(key)], (rows) => [rows.map(unmark)]);
      continue;
    }
    const record = await updateJSON<object | null>(key + userId, null, (stored) => stored && unmark(stored));
    if (record && sentAs.statusKey && isSince(day, record)) await writeJSON(sentAs.statusKey(userId), 'pending');
  }
  await writeJSON(RESENT_FOR(userId), restoredFrom);
}

/** Sends whatever of the user's records the backend may lack. Returns how many writes were queued for it. */
export async function reconcileLocalUserDataToRemote(userId: string): Promise<number> {
  const id = userId.trim();
  let queued = 0;
  if (!isAccountId(id) || !(await canUseRemoteData())) return queued;
  const records = await loadDeclarations();
  await unmarkLost(id, records);
  for (const { reconcile } of records) queued += (await reconcile?.(id)) ?? 0;
  await syncPendingIfConfigured().catch(() => {});
  await getEmergencySettings(id).catch(() => {}); // a fall without a network must reach the contacts of today
  return queued;
}
