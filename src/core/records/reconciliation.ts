import { isAccountId } from '../../shared/demoUser.ts';
import { loadDeclarations, type Reconciled } from '../store/declarations.ts';
import { canUseRemoteData } from '../sync/remote.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { getEmergencySettings } from './safety/emergencySettings.ts';

/** Sends whatever of the user's records the backend may lack, those recorded before the sign-in among them. */
export async function reconcileLocalUserDataToRemote(userId: string): Promise<Reconciled> {
  const id = userId.trim();
  const total = { migrated: 0, queued: 0 };
  if (!isAccountId(id) || !(await canUseRemoteData())) return total;
  for (const { reconcile } of await loadDeclarations()) {
    const counts = await reconcile?.(id);
    total.migrated += counts?.migrated ?? 0;
    total.queued += counts?.queued ?? 0;
  }
  await syncPendingIfConfigured().catch(() => {});
  await getEmergencySettings(id).catch(() => {}); // a fall without a network must reach the contacts of today
  return total;
}
