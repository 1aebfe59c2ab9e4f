import { i18n } from '../core/i18n/i18n.ts';
import type { EmergencyContact } from '../core/records/safety/emergencyRules.ts';
import { phone } from '../phone/index.ts';
import { PUT_AWAY_MS } from './detection/FallDetectionEngine.ts';
import { isWellFormedPhone } from './emergency/contactRules.ts';
import { isOldPosition } from './emergency/message.ts';
import { hasCallingModule, hasEmergencyLocationPermission } from './emergency/permissions.ts';
import {
  aktifMi,
  clearSuppression,
  getActiveEscalation,
  getProfildeGorunenAcilKontaklar,
  isWatching,
  requestEmergencyPermissions,
  safety,
  suppressFallDetectionFor,
  warmEmergencyLocation,
} from './safety.ts';

export const describeMalformed = (contacts: EmergencyContact[]) =>
  contacts
    .filter((contact) => !isWellFormedPhone(contact.phone))
    .map((contact) => i18n.t('app.safety.malformedSaved', { phone: contact.phone }));

async function refuse(title: string, body: string): Promise<false> {
  void phone.dialogs.alert(i18n.t(title), body);
  return false;
}

/** Asks for the permissions, and says now what would be missing after a fall. */
async function tellWhatIsMissing(contacts: EmergencyContact[], onAnswers: () => unknown): Promise<void> {
  const hadLocation = await hasEmergencyLocationPermission();
  const { callGranted, smsGranted, locationGranted } = await requestEmergencyPermissions();
  void onAnswers();
  const missing = describeMalformed(contacts);
  if (hasCallingModule() && !callGranted) missing.push(i18n.t('app.safety.noCallPermission'));
  if (hasCallingModule() && !smsGranted && contacts[0]?.allowSms) missing.push(i18n.t('app.safety.noSmsPermission'));
  if (contacts.some((contact) => contact.allowLocation)) {
    const location = locationGranted ? await warmEmergencyLocation() : null;
    if (!locationGranted) missing.push(i18n.t('app.safety.noLocationPermission'));
    else if (!location || isOldPosition(location, Date.now())) missing.push(i18n.t('app.safety.noPosition'));
  }
  // No dialog may cover the stop button.
  if (!aktifMi() || safety.alarm.getAlert()) return;
  if (missing.length > 0) await phone.dialogs.alert(i18n.t('app.safety.missingTitle'), missing.join('\n\n'));
  // The phone is put away only after the last question.
  const wasAsked = missing.length > 0 || !hadLocation;
  if (wasAsked && !safety.alarm.getAlert()) await suppressFallDetectionFor(PUT_AWAY_MS);
}

/**
 * The switch of the fall screen. Resolves with whether detection is on; a dialog says why not. `onAnswers` is called when
 * the phone has asked for its permissions.
 */
export async function switchOnByHand(onAnswers: () => unknown): Promise<boolean> {
  const contacts = await getProfildeGorunenAcilKontaklar();
  if (contacts.length === 0) {
    return refuse('fallDetection.missingContactTitle', i18n.t('fallDetection.missingContactBody'));
  }
  const malformed = describeMalformed(contacts);
  if (malformed.length === contacts.length) return refuse('app.safety.startFailedTitle', malformed.join('\n\n'));
  if (!phone.motion) return refuse('app.safety.startFailedTitle', i18n.t('app.phone.noSensor'));

  if (!(await getActiveEscalation())) await clearSuppression();
  await suppressFallDetectionFor(PUT_AWAY_MS);
  await safety.engine.start().catch((error) => console.warn('[DusmeTrace] not started:', error));
  if (!(await isWatching())) {
    await safety.engine.stop();
    return refuse('app.safety.startFailedTitle', i18n.t('app.safety.sensorSilent'));
  }
  void tellWhatIsMissing(contacts, onAnswers);
  return true;
}
