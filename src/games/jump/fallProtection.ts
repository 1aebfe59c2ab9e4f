import { i18n } from '../../core/i18n/i18n.ts';
import { contactsToCall } from '../../safety/emergency/contactRules.ts';
import {
  canCallByItself,
  getAcilDurumAyarlari,
  requestEmergencyPermissions,
  warmEmergencyLocation,
} from '../../safety/safety.ts';

/** Asks for what an emergency would need, and returns the words for what a fall would set off on this phone. */
export async function prepareFallProtection(wasSwitchedOn: boolean): Promise<string> {
  const hasContacts = contactsToCall(await getAcilDurumAyarlari()).length > 0;
  if (hasContacts) await requestEmergencyPermissions();
  const canCall = await canCallByItself();
  const mustTap = i18n.t('app.emergency.manualTitle');
  if (!canCall && !hasContacts) return `${mustTap} — ${i18n.t('fallDetection.missingContactBody')}`;

  const location = i18n.t(`fallDetection.toastLocation${(await warmEmergencyLocation()) ? 'Ready' : 'Missing'}`);
  if (!canCall) return `${mustTap} — ${location}`;
  const detection = `${wasSwitchedOn ? 'Active' : 'AlreadyActive'}${hasContacts ? 'With' : 'No'}Contacts`;
  return `${i18n.t(`fallDetection.toast${detection}`)} ${location}`;
}
