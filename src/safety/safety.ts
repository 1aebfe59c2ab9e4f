/**
 * Fall detection for the rest of the app. A walk or a game arms it with `aktiviteIcinOtomatikBaslat(mode)` and lets go
 * with `aktiviteBitti(mode)`. All that follows a fall happens here: the fall screen opens by itself over any screen.
 */

import { i18n, textsReady } from '../core/i18n/i18n.ts';
import { pushRoute } from '../core/navigation/routes.ts';
import { getCurrentUser } from '../core/session/session.ts';
import { onSignOut, onUserChange } from '../core/session/signOuts.ts';
import { getWalkSessionState } from '../core/walk/walkSession.ts';
import { phone, type Subscription } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';
import { systemClock } from './clock.ts';
import { createSafety } from './createSafety.ts';
import { DetectionWatch } from './detection/DetectionWatch.ts';
import { isTestFall } from './detection/fallRecord.ts';
import type { DetectionMode } from './detection/thresholds.ts';
import { contactsToCall } from './emergency/contactRules.ts';
import {
  requestCallPermission,
  requestEmergencyLocationPermission,
  requestPhoneStatePermission,
  requestSmsPermission,
} from './emergency/permissions.ts';
import { getAcilDurumAyarlari, getEmergencySettingsForExecution } from './emergency/settings.ts';
import { safetyRoutes } from './routes.ts';

export type { FallRecord } from './detection/fallRecord.ts';
export type { ActiveEscalation } from './emergency/escalationRules.ts';
export { describeFall } from './emergency/message.ts';
export { canCallByItself } from './emergency/permissions.ts';
export { getAcilDurumAyarlari, getProfildeGorunenAcilKontaklar } from './emergency/settings.ts';

/** A dialog from a service, which may run before the texts have loaded. */
const tell = (title: string, ...body: string[]) =>
  logErrors(
    '[AcilDurumTrace] dialog not shown:',
    textsReady().then(() => phone.dialogs.alert(i18n.t(title), body.map((key) => i18n.t(key)).join('\n\n'))),
  );

/** The services themselves, for this room's screens. */
export const safety = createSafety(systemClock, {
  showScreen: () => pushRoute('DusmeAlgilama', { returnToWalking: getWalkSessionState().tracking }),
  tellNoContact: (fall) =>
    void tell('fallDetection.missingContactTitle', `app.safety.${isTestFall(fall) ? 'test' : 'fall'}WithoutContact`),
});
const { engine, suppression, scheduler, locator, alarm } = safety;
export const detectionWatch = new DetectionWatch(systemClock, engine, suppression);

export const { aktiviteIcinOtomatikBaslat, aktifMi, aktiflikDinle, baglan } = engine;
export const kapat = (subscription?: Subscription | null) => subscription?.remove?.();
/** Resolves with whether the sensor really delivers. Ask before telling the user that detection is on. */
export const { isWatching } = detectionWatch;
export const { getActiveEscalation } = scheduler;
export const { warmEmergencyLocation } = locator;
export const suppressFallDetectionFor = (ms: number) => suppression.suppressFallDetectionFor(ms);
export const clearSuppression = () => suppression.clearSuppression();

/** Asks for all that the chain needs, and takes a first position. Never rejects. */
export async function requestEmergencyPermissions() {
  const [callGranted, smsGranted, locationGranted] = await Promise.all([
    requestCallPermission(),
    requestSmsPermission(),
    requestEmergencyLocationPermission(),
    requestPhoneStatePermission(),
  ]);
  if (locationGranted) await warmEmergencyLocation();
  return { callGranted, smsGranted, locationGranted };
}

const hasContacts = async () =>
  contactsToCall(await getEmergencySettingsForExecution((await getCurrentUser()).id)).length > 0;

/** Says what the user has not just switched by hand. */
async function tellWhetherOn(): Promise<void> {
  await textsReady();
  const on = phone.wakeLock.isRefused?.() ? 'app.phone.screenGoesDark' : 'app.safety.isOn';
  phone.toasts.show(i18n.t(aktifMi() ? on : 'app.safety.isOff'), 'long');
}

/** Ends the hold of a walk or a game. What it has switched on stays on where it can help, and the user is told. */
export async function aktiviteBitti(mode: Exclude<DetectionMode, 'manual'>): Promise<void> {
  const wasArmed = await engine.aktiviteBitti(mode, async () => (await isWatching()) && hasContacts());
  // A page that was reloaded during the walk has not armed it. But a game also ends when its screen is left unplayed.
  if (wasArmed || (mode === 'activity' && aktifMi())) await tellWhetherOn();
}

/** Goes on with a stored countdown and with detection that was on, at a start or as another tab has switched it since. */
export async function resumeSafety(isStart = false): Promise<void> {
  await alarm.refresh();
  try {
    if (!(await engine.followStored(hasContacts))) return;
  } catch (error) {
    console.warn('[DusmeTrace] not resumed:', error);
    await engine.stop();
    return void tell('app.safety.startFailedTitle', 'app.phone.noSensor');
  }
  if (!isStart) return tellWhetherOn();
  void getAcilDurumAyarlari();
  await safety.recoverEscalationAfterVerificationTimeout();
  if (alarm.getAlert()) return; // it asks for the tap itself
  if (phone.VelmoraGameSound?.isBlocked?.()) {
    void tell('fallDetection.title', 'app.safety.onAgain', 'app.safety.tapForSound');
  } else if (phone.motion?.onlyWhileOpen) {
    await textsReady();
    phone.toasts.show(i18n.t('app.safety.onAgain'), 'long');
  }
}

/** The demo's contacts do not pass to an account, and detection without any would only feign protection. */
async function stopWithoutContacts(): Promise<void> {
  const contacts = contactsToCall(await getAcilDurumAyarlari());
  if (!aktifMi()) return;
  if (contacts.length > 0) return engine.handOn();
  await engine.stop();
  await tell('fallDetection.missingContactTitle', 'fallDetection.statusOff', 'fallDetection.missingContactBody');
}

alarm.follow();
phone.appState.onChange((state) => {
  if (state !== 'active') return;
  void resumeSafety();
  if (aktifMi()) void getAcilDurumAyarlari();
});
onSignOut(() => void Promise.all([engine.pause(), safety.cancelPendingVerification()]));
onUserChange(() => void stopWithoutContacts());
// A fall may come when there is no network to fetch the screen with.
aktiflikDinle(
  (isOn) => isOn && logErrors('[DusmeTrace] not preloaded:', safetyRoutes.DusmeAlgilama.component.preload()),
);
