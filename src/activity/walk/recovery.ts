/** The walk across page loads and users. */

import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { takesOver } from '../../core/session/purge.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { getWalkSessionState, resetWalkSessionState, updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { takeTurns } from '../../phone/memoryStore.ts';
import { sessionOwner } from '../../shared/demoUser.ts';
import { cancelRouteSearch } from '../route/routeService.ts';
import { clearWalk, fileAbandonedWalk } from './completion.ts';
import { releaseFallDetection } from './fallGuard.ts';
import { hasStoredWalkChanged, readStoredWalkSession, storeWalk, walkTab } from './storedWalk.ts';
import { isAbandoned, startTracking, stopTracking } from './tracking.ts';
import { getWalkDetails, resetWalkDetails, updateWalkDetails } from './walkDetails.ts';

const turns = takeTurns();
const inTurn = <T>(work: () => Promise<T>) => turns('walk', work);

/** Shows the walk as it is stored by now: an earlier page or another tab may have left it, gone on with it or ended it. */
async function takeUp(): Promise<void> {
  const isElsewhere = await walkTab.isElsewhere();
  if (!(await hasStoredWalkChanged()) && isElsewhere === getWalkDetails().isElsewhere) return;
  const stored = await readStoredWalkSession();
  if (!stored) return clearWalk();
  const { goal, lastActiveAt, wasInterrupted: wasBefore, plannedRoute, unsavedEnd, ...walk } = stored;
  const wasInterrupted = walk.tracking || wasBefore;
  // Permissions and position are this page's own.
  const { izinVar, stepPermission, currentPoint, locationPhase } = getWalkSessionState();
  const own = { izinVar, stepPermission, currentPoint, locationPhase };
  updateWalkDetails({ goal, lastActiveAt, wasInterrupted, plannedRoute, unsavedEnd, isElsewhere });
  updateWalkSessionState({ ...walk, ...own, tracking: false, sonDurum: '', lastPickupText: '' });
  await textsReady();
  if (!walk.tracking || isElsewhere || isAbandoned()) return;
  phone.toasts.show(i18n.t('app.walk.interrupted'), 'long');
  await storeWalk();
}

/** Brings a stored walk back paused, or as another tab tracks it, and files one that is hours old. */
export const recoverWalk = () =>
  inTurn(async () => {
    if (walkTab.isHere() || getWalkDetails().busyWith) return;
    await takeUp();
    if (isAbandoned() && (await walkTab.begin())) await fileAbandonedWalk();
  });

/** Before this tab goes on with the walk. Resolves with false when another one has it, or has just ended it. */
export const claimWalk = () =>
  inTurn(async () => {
    if (walkTab.isHere()) return true;
    const wasOpen = getWalkSessionState().startedAt !== null;
    const isFree = await walkTab.begin();
    await takeUp();
    const isEnded = wasOpen && getWalkSessionState().startedAt === null;
    if (isEnded) walkTab.end();
    return isFree && !isEnded;
  });

function forgetWalk(): void {
  if (getWalkSessionState().startedAt) void releaseFallDetection();
  void stopTracking();
  cancelRouteSearch();
  resetWalkSessionState();
  resetWalkDetails();
  walkTab.end();
}

/** At a sign-out: the walk waits in the store for its owner's return. */
export async function putWalkAside(): Promise<void> {
  await Promise.all([stopTracking(), storeWalk()]);
  forgetWalk();
}

onUserChange(async () => {
  if (getWalkSessionState().startedAt === null) return forgetWalk();
  const { userId: owner } = getWalkDetails();
  const userId = sessionOwner(await phone.store.get('userId'));
  if (owner === userId) return; // signed in again
  if (await takesOver(owner, userId)) {
    updateWalkDetails({ userId });
    if (!getWalkSessionState().tracking) return;
    void stopTracking();
    return startTracking(userId, fileAbandonedWalk);
  }
  forgetWalk(); // signed out in another tab
  void recoverWalk();
});
