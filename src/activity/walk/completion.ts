import { i18n } from '../../core/i18n/i18n.ts';
import { saveWalkHistoryEntry } from '../../core/records/activity/walkHistory.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { getWalkSessionState, resetWalkSessionState, updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { roundTo } from '../../shared/numbers.ts';
import { cancelRouteSearch } from '../route/routeService.ts';
import { postWalkEvent } from './awards.ts';
import { releaseFallDetection } from './fallGuard.ts';
import { resolveWalkHeartSummary, withoutHeart } from './heartSummary.ts';
import { putWalkDown, removeStoredWalk, storeWalk, walkTab } from './storedWalk.ts';
import { stopTracking } from './tracking.ts';
import { currentFigures, getWalkDetails, updateWalkDetails } from './walkDetails.ts';
import { isBurnWalk } from './walkFigures.ts';
import { type EndedWalk, toHistoryEntry } from './walkRecord.ts';

export type Outcome = 'saved' | 'empty' | 'failed';

async function saveWalk(endedAt: number): Promise<EndedWalk> {
  const walk = getWalkSessionState();
  const { goal, userId } = getWalkDetails();
  const isSameUser = sameUserSince();
  const heart = walk.heartTrackingEnabled
    ? await logErrors('[Walk] no heart summary:', resolveWalkHeartSummary(walk.startedAt, endedAt))
    : withoutHeart('off');
  // The stored copy waits for its owner.
  if (!isSameUser()) throw new Error('The user has signed out.');
  const ended = { walk, goal, endedAt, heart: heart ?? withoutHeart('failed') };
  const entry = toHistoryEntry(userId, ended);
  await saveWalkHistoryEntry(entry);
  if (isBurnWalk(goal)) postWalkEvent('walk_completed', `${goal.gida} icin yuruyusu tamamladi`, 16, entry.id);
  else postWalkEvent('walk_completed', `${entry.mesafe.toFixed(2)} km yuruyusu tamamladi`, 12, entry.id);
  return ended;
}

/** The next walk keeps what this page knows of permissions and position. */
export function clearWalk(): void {
  const { izinVar, stepPermission, currentPoint, locationPhase } = getWalkSessionState();
  resetWalkSessionState();
  updateWalkSessionState({ izinVar, stepPermission, currentPoint, locationPhase });
  updateWalkDetails({ busyWith: null, unsavedEnd: null, wasInterrupted: false, isElsewhere: false });
}

/** Ends the walk and files it. When that fails, the walk stays open for another try. */
export async function endWalk(endedAt: number): Promise<Outcome> {
  const isSameUser = sameUserSince();
  updateWalkDetails({ busyWith: 'complete' });
  cancelRouteSearch();
  void releaseFallDetection();
  await Promise.all([stopTracking(), storeWalk()]);
  const { steps, km } = currentFigures();
  const isEmpty = steps === 0 && roundTo(km, 2) === 0;
  const summary = isEmpty ? null : await logErrors('[Walk] not saved:', saveWalk(endedAt));
  if (!isSameUser()) return 'failed';
  if (summary === undefined) {
    updateWalkDetails({ busyWith: null, unsavedEnd: endedAt });
    await putWalkDown();
    return 'failed';
  }
  await removeStoredWalk();
  clearWalk();
  updateWalkDetails({ summary });
  walkTab.end();
  return summary ? 'saved' : 'empty';
}

/** Files a walk that was last active hours ago as ended then. */
export async function fileAbandonedWalk(): Promise<void> {
  const { busyWith, unsavedEnd, lastActiveAt } = getWalkDetails();
  if (busyWith) return;
  const outcome = await endWalk(unsavedEnd ?? lastActiveAt);
  if (outcome !== 'empty')
    phone.toasts.show(i18n.t(`app.walk.${outcome === 'saved' ? 'filed' : 'saveFailed'}`), 'long');
}
