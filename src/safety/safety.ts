/**
 * Fall detection for the rest of the app. A walk or a game arms it with `aktiviteIcinOtomatikBaslat(mode)` and lets go
 * with `aktiviteBitti(mode)`. All that follows a fall happens here: the fall screen opens by itself over any screen.
 */

import { i18n, textsReady } from '../core/i18n/i18n.ts';
import { pushRoute } from '../core/navigation/routes.ts';
import { onSignOut, onUserChange } from '../core/session/signOuts.ts';
import { getWalkSessionState } from '../core/walk/walkSession.ts';
import { phone, type Subscription } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';
import { systemClock } from './clock.ts';
import { createSafety } from './createSafety.ts';
import { DetectionWatch } from './detection/DetectionWatch.ts';
import { isTestFall } from './detection/fallRecord.ts';
import { aktiflikGetir, aktiflikKaynagiGetir } from './detection/storedDetection.ts';
import { contactsToCall } from './emergency/contactRules.ts';
import {
  requestCallPermission,
  requestEmergencyLocationPermission,
  requestPhoneStatePermission,
  requestSmsPermission,
} from './emergency/permissions.ts';
import { getAcilDurumAyarlari } from './emergency/settings.ts';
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

export const { aktiviteIcinOtomatikBaslat, aktiviteBitti, aktifMi, aktiflikDinle, baglan } = engine;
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

/** Goes on with a stored countdown, and with detection that was on. */
export async function resumeSafety(): Promise<void> {
  await alarm.refresh();
  if (aktifMi() || !(await aktiflikGetir())) return;
  const source = await aktiflikKaynagiGetir();
  if (source === 'jump') return engine.stop(); // the game ended with the page
  try {
    await engine.start({ source });
  } catch (error) {
    console.warn('[DusmeTrace] not resumed:', error);
    await engine.stop();
    return void tell('app.safety.startFailedTitle', 'app.phone.noSensor');
  }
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
  void alarm.refresh();
  if (aktifMi()) void getAcilDurumAyarlari();
});
onSignOut(() => void Promise.all([engine.pause(), safety.cancelPendingVerification()]));
onUserChange(() => void stopWithoutContacts());
// A fall may come when there is no network to fetch the screen with.
aktiflikDinle(
  (isOn) => isOn && logErrors('[DusmeTrace] not preloaded:', safetyRoutes.DusmeAlgilama.component.preload()),
);
