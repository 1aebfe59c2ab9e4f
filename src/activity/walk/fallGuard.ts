import { getWalkSessionState } from '../../core/clients/walkSession.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { contactsToCall } from '../../safety/emergency/contactRules.ts';
import {
  aktiviteBitti,
  aktiviteIcinOtomatikBaslat,
  canCallByItself,
  clearSuppression,
  getAcilDurumAyarlari,
  getActiveEscalation,
  isWatching,
  requestEmergencyPermissions,
  warmEmergencyLocation,
} from '../../safety/safety.ts';
import { logErrors } from '../../shared/async.ts';

const isWalkOpen = () => getWalkSessionState().startedAt !== null;

const toast = (key: string) => {
  if (isWalkOpen()) phone.toasts.show(i18n.t(key), 'long');
};

/** Puts the detector back to what it was before the walk. */
export const releaseFallDetection = () => logErrors('[Walk] fall detection not released:', aktiviteBitti('activity'));

async function arm(): Promise<boolean> {
  if (!phone.motion) return false;
  if (!(await getActiveEscalation())) await clearSuppression();
  if (!isWalkOpen()) return false;
  await aktiviteIcinOtomatikBaslat('activity');
  return isWatching();
}

/** Arms the detector, and says no more than is true of it. The safety services open the fall screen themselves. */
export async function guardAgainstFalls(): Promise<void> {
  if (!(await logErrors('[Walk] fall detection not started:', arm()))) return toast('app.walk.fall.off');
  const contacts = contactsToCall(await getAcilDurumAyarlari());
  if (contacts.length === 0) return toast('app.walk.fall.noContact');
  const permissions = requestEmergencyPermissions();
  toast((await canCallByItself()) ? 'fallDetection.toastActiveWithContacts' : 'app.walk.fall.tapToCall');
  await permissions;
  const sendsLocation = contacts.some((contact) => contact.allowLocation);
  if (sendsLocation && !(await warmEmergencyLocation())) toast('fallDetection.toastLocationMissing');
}
