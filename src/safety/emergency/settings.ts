import {
  EMERGENCY_SETTINGS,
  type EmergencyContact,
  type EmergencySettings,
  getEmergencySettings,
  saveEmergencySettings,
} from '../../core/records/safety/emergencySettings.ts';
import { VISIBLE_CONTACTS_KEY } from '../../core/records/safety/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { writeJSON } from '../../core/store/json.ts';
import { readUserRecord } from '../../core/sync/userRecord.ts';
import { logErrors } from '../../shared/async.ts';
import { contactsToCall, normalizeSettings, type ResolvedSettings, visibleContacts } from './contactRules.ts';

/** Stands in when the store cannot be read at the moment of a fall. */
let lastRead: EmergencySettings | undefined;

/** One user's settings, from the phone alone. Never rejects. */
export async function getEmergencySettingsForExecution(userId: string): Promise<ResolvedSettings> {
  const stored = await readUserRecord(EMERGENCY_SETTINGS, userId);
  if (stored) lastRead = stored;
  return normalizeSettings(lastRead?.userId === userId ? lastRead : null);
}

/** The same with changes from another phone, if the server answers soon. */
async function getFreshSettings(userId: string): Promise<ResolvedSettings> {
  await logErrors('[AcilDurumTrace] settings not refreshed:', getEmergencySettings(userId));
  return getEmergencySettingsForExecution(userId);
}

/** The server is asked only when this phone knows nobody to call. Never rejects. */
export async function getSettingsAfterFall(userId: string): Promise<ResolvedSettings> {
  const settings = await getEmergencySettingsForExecution(userId);
  return contactsToCall(settings).length > 0 ? settings : getFreshSettings(userId);
}

async function storeVisibleContacts(userId: string, settings: ResolvedSettings): Promise<void> {
  const contacts = visibleContacts(settings).map(({ name, phone, email }) => ({ name, phone, email }));
  await logErrors(
    '[AcilDurumTrace] visible contacts not stored:',
    writeJSON(VISIBLE_CONTACTS_KEY, { userId, contacts }),
  );
}

/** The current user's fresh settings. Never rejects. */
export async function getAcilDurumAyarlari(): Promise<ResolvedSettings> {
  const { id } = await getCurrentUser();
  const settings = await getFreshSettings(id);
  await storeVisibleContacts(id, settings);
  return settings;
}

/** The current user's contacts that have a number. A name may be empty. Never rejects. */
export const getProfildeGorunenAcilKontaklar = async (): Promise<EmergencyContact[]> =>
  visibleContacts(await getAcilDurumAyarlari());

/** Rejects when the phone could not store them. */
export async function saveAcilDurumAyarlari(given: ResolvedSettings): Promise<EmergencySettings> {
  const { id } = await getCurrentUser();
  const settings = normalizeSettings(given);
  const saved = await saveEmergencySettings({ ...settings, userId: id });
  lastRead = saved;
  await storeVisibleContacts(id, settings);
  return saved;
}
