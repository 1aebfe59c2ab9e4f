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

/** Arming takes a while on a slow phone, and must not outlast its walk. */
let releases = 0;

/** At the end of the walk. The safety services say whether detection goes on. */
export function releaseFallDetection() {
  releases += 1;
  return logErrors('[Walk] fall detection not released:', aktiviteBitti('activity'));
}

async function arm(isWanted: () => boolean): Promise<boolean> {
  if (!phone.motion) return false;
  if (!(await getActiveEscalation())) await clearSuppression();
  if (!isWanted()) return false;
  await aktiviteIcinOtomatikBaslat('activity');
  return isWatching();
}

/** Arms the detector, and says no more than is true of it. The safety services open the fall screen themselves. */
export async function guardAgainstFalls(): Promise<void> {
  const before = releases;
  const isWanted = () => releases === before;
  const toast = (key: string) => {
    if (isWanted()) phone.toasts.show(i18n.t(key), 'long');
  };
  if (!(await logErrors('[Walk] fall detection not started:', arm(isWanted)))) return toast('app.walk.fall.off');
  const contacts = contactsToCall(await getAcilDurumAyarlari());
  if (contacts.length === 0) return toast('app.walk.fall.noContact');
  const permissions = requestEmergencyPermissions();
  const canCall = await canCallByItself();
  // Once the screen is dark nothing is noticed, which the user has just been told.
  if (!phone.wakeLock.isRefused?.())
    toast(canCall ? 'fallDetection.toastActiveWithContacts' : 'app.walk.fall.tapToCall');
  await permissions;
  const sendsLocation = contacts.some((contact) => contact.allowLocation);
  if (sendsLocation && !(await warmEmergencyLocation())) toast('fallDetection.toastLocationMissing');
}
