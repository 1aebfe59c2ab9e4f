import { isAccountId } from '../../shared/demoUser.ts';
import { loadDeclarations } from '../store/declarations.ts';
import { canUseRemoteData } from '../sync/remote.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { getEmergencySettings } from './safety/emergencySettings.ts';

/** Sends whatever of the user's records the backend may lack. Returns how many writes were queued for it. */
export async function reconcileLocalUserDataToRemote(userId: string): Promise<number> {
  const id = userId.trim();
  let queued = 0;
  if (!isAccountId(id) || !(await canUseRemoteData())) return queued;
  for (const { reconcile } of await loadDeclarations()) queued += (await reconcile?.(id)) ?? 0;
  await syncPendingIfConfigured().catch(() => {});
  await getEmergencySettings(id).catch(() => {}); // a fall without a network must reach the contacts of today
  return queued;
}
