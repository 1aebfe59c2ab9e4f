/** What the buttons of the walking screen do. */

import { formatNumber } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { sameUserSince } from '../../core/session/signOuts.ts';
import { getWalkSessionState, updateWalkSessionState } from '../../core/walk/walkSession.ts';
import { ActivityCoachVoiceModule, VoiceNotificationService } from '../../device/voice/index.ts';
import { phone } from '../../phone/index.ts';
import { logErrors, sleep } from '../../shared/async.ts';
import { cancelRouteSearch } from '../route/routeService.ts';
import { postWalkEvent, say } from './awards.ts';
import { endWalk, fileAbandonedWalk } from './completion.ts';
import { guardAgainstFalls } from './fallGuard.ts';
import { offerLocationSettings, requestLocationPermission } from './position.ts';
import { claimWalk, recoverWalk } from './recovery.ts';
import { putWalkDown, removeStoredWalk, walkTab } from './storedWalk.ts';
import { isAbandoned, startTracking, stopTracking } from './tracking.ts';
import { currentFigures, getWalkDetails, updateWalkDetails } from './walkDetails.ts';
import { hasResumeProgress, isBurnWalk, type WalkGoal } from './walkFigures.ts';
import { requestStepPermission } from './walkSteps.ts';

/** The speech engine drops a text that follows a stop at once. */
const SPEECH_GAP_MS = 180;

async function speakWalkMessage(key: string): Promise<void> {
  await VoiceNotificationService.stopAll();
  await sleep(SPEECH_GAP_MS);
  await VoiceNotificationService.playImmediateMessage(i18n.t(key));
}

export const describeTracking = (goal: WalkGoal, targetKm: number) =>
  isBurnWalk(goal)
    ? i18n.t('walk.burnTrackingStarted', { food: goal.gida })
    : i18n.t('walk.trackingStarted', { km: formatNumber(targetKm, 1) });

function beginWalk(goal: WalkGoal, heartTrackingEnabled: boolean): void {
  void removeStoredWalk();
  updateWalkDetails({ goal, unseenMs: 0 });
  updateWalkSessionState({ startedAt: new Date().toISOString(), heartTrackingEnabled, routePoints: [], sonDurum: '' });
  postWalkEvent('walk_started', 'yuruyuse basladi', 12);
}

/** Starts a walk for the goal, or resumes the open one, which keeps its own goal and heart choice. */
export async function baslatTakip(goal: WalkGoal, requestedHeartTracking = false): Promise<void> {
  await recoverWalk();
  if (getWalkSessionState().tracking || getWalkDetails().busyWith) return;
  const isSameUser = sameUserSince();
  updateWalkDetails({ busyWith: 'start' });
  const [isAllowed, user] = await Promise.all([
    requestLocationPermission(),
    getCurrentUser(),
    requestStepPermission(),
  ]).finally(() => updateWalkDetails({ busyWith: null }));
  if (!isSameUser()) return;
  if (!isAllowed) return offerLocationSettings('walk.locationTitle', 'walk.locationBody');
  if (!(await claimWalk()) || getWalkSessionState().tracking) return;

  if (hasResumeProgress(getWalkSessionState())) {
    const status = describeTracking(getWalkDetails().goal, currentFigures().targetKm);
    updateWalkSessionState({ sonDurum: i18n.t('app.safety.walkGoesOn', { status }) });
  } else beginWalk(goal, requestedHeartTracking);
  startTracking(user.id, fileAbandonedWalk);
  const { gida } = getWalkDetails().goal;
  say(VoiceNotificationService.stopAll().then(() => ActivityCoachVoiceModule.onWalkStarted(gida)));
  void logErrors('[Walk] fall detection:', guardAgainstFalls());
}

/** Pauses. Fall detection stays on. */
export async function durdurTakip(): Promise<void> {
  if (!getWalkSessionState().tracking) return;
  say(speakWalkMessage('voice.walk.paused'));
  await Promise.all([stopTracking(), putWalkDown()]);
}

/** Completes the walk, also as the retry after a failed save. */
export async function tamamla(): Promise<void> {
  const isOwn = walkTab.isHere() || (await claimWalk());
  if (!isOwn || getWalkDetails().busyWith) return;
  const { unsavedEnd, lastActiveAt, wasInterrupted } = getWalkDetails();
  // Whoever comes back to a walk that the phone has closed did not walk until now.
  const outcome = await endWalk(unsavedEnd ?? (wasInterrupted || isAbandoned() ? lastActiveAt : Date.now()));
  if (outcome === 'saved') say(speakWalkMessage('voice.walk.completed'));
  if (outcome === 'empty') phone.toasts.show(i18n.t('app.walk.nothingToSave'), 'long');
}

export function commitTargetKm(km: number): void {
  cancelRouteSearch();
  updateWalkSessionState({ targetKmInput: km.toFixed(1), sonDurum: '' });
}

// The status line is a finished text; without one the screen describes the walk's state.
i18n.on('languageChanged', () => updateWalkSessionState({ sonDurum: '' }));
