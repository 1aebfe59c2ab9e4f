/** The walk across page loads and users. */

import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { getWalkSessionState, resetWalkSessionState, updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { cancelRouteSearch } from '../route/routeService.ts';
import { fileAbandonedWalk } from './completion.ts';
import { releaseFallDetection } from './fallGuard.ts';
import { readStoredWalkSession, storeWalk } from './storedWalk.ts';
import { isAbandoned, stopTracking } from './tracking.ts';
import { resetWalkDetails, updateWalkDetails } from './walkDetails.ts';

let restoring: Promise<void> | undefined;

async function restore(): Promise<void> {
  const stored = await readStoredWalkSession();
  if (!stored) return;
  const { goal, lastActiveAt, wasInterrupted: wasBefore, plannedRoute, unsavedEnd, ...walk } = stored;
  const wasInterrupted = walk.tracking || wasBefore;
  // Permissions and position are this page's own.
  const { izinVar, stepPermission, currentPoint, locationPhase } = getWalkSessionState();
  const own = { izinVar, stepPermission, currentPoint, locationPhase };
  updateWalkDetails({ goal, lastActiveAt, wasInterrupted, plannedRoute, unsavedEnd });
  updateWalkSessionState({ ...walk, ...own, tracking: false, sonDurum: '', lastPickupText: '' });
  await textsReady();
  if (!walk.tracking || isAbandoned()) return;
  phone.toasts.show(i18n.t('app.walk.interrupted'), 'long');
  await storeWalk();
}

/** Brings a stored walk back paused, once for each page and user, and files one that is hours old. */
export async function recoverWalk(): Promise<void> {
  restoring ??= restore();
  await restoring;
  if (isAbandoned()) await fileAbandonedWalk();
}

function forgetWalk(): void {
  if (getWalkSessionState().startedAt) void releaseFallDetection();
  void stopTracking();
  cancelRouteSearch();
  resetWalkSessionState();
  resetWalkDetails();
  restoring = undefined;
}

/** At a sign-out: the walk waits in the store for its owner's return. */
export async function putWalkAside(): Promise<void> {
  await Promise.all([stopTracking(), storeWalk()]);
  forgetWalk();
}

onUserChange(() => {
  const wasOpen = getWalkSessionState().startedAt !== null;
  forgetWalk();
  // From the demo to an account there is no sign-out, and the stored walk may be the account's now.
  if (wasOpen) void recoverWalk();
});
