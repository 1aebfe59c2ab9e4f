import { isDemoId } from '../../../shared/demoUser.ts';
import { resolveLocalStorageUserId } from '../../session/session.ts';
import { readOptionalJSON } from '../../store/json.ts';
import { endpoint, inTime } from '../../sync/remote.ts';
import { newestFirst, sendingAs } from '../../sync/rowList.ts';
import { syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { isUnsent } from '../../sync/syncStatus.ts';
import {
  declareUserRecord,
  readUserRecord,
  reconcileUserRecord,
  recordSlot,
  refreshUserRecord,
  saveUserRecord,
  timeAfter,
  writeCopies,
} from '../../sync/userRecord.ts';
import {
  chooseSettings,
  type EmergencyContact,
  type EmergencySettings,
  hasPhone,
  normalizeEmergencyContacts,
  toEmergencySettings,
  toForeignSettings,
} from './emergencyRules.ts';

export { type EmergencyContact, type EmergencySettings, normalizeEmergencyContacts } from './emergencyRules.ts';

/**
 * Each user's contacts are stored under that user's key, and only that record is ever taken for theirs: after a fall, nobody
 * may be called who is another person's contact.
 */
export const EMERGENCY_SETTINGS = declareUserRecord<EmergencySettings>({
  prefix: 'VE_EMERGENCY_SETTINGS',
  toRecord: toEmergencySettings,
  hasSyncStatus: true,
  adoptsDemo: false, // the demo is for everybody, so its contacts may be another person's
  sending: sendingAs('emergency_settings', (settings, userId) => ({
    operation: 'update',
    dedupeKey: `emergency_settings:${userId}`,
    endpoint: endpoint('emergency_settings', 'save'),
    payload: { ...settings, userId },
  })),
});

// The demo user's settings are stored under these keys too, where some screens look for them. Two do not name an owner.
const DEMO_PROFILE = 'VE_DEMO_PROFILE_EMERGENCY_SETTINGS';
const DEMO_USER = recordSlot(EMERGENCY_SETTINGS, '0').key;

async function writeDemoProfileEmergencySettings(settings: EmergencySettings): Promise<void> {
  const { contacts, countdownSeconds, speakerOnCall, updatedAt } = settings;
  const unnamed = { contacts, countdownSeconds, speakerOnCall, updatedAt };
  await writeCopies([
    [DEMO_PROFILE, settings],
    [DEMO_USER, settings],
    ['@ve_emergency_settings_v2', unnamed],
    ['@ve_emergency_contacts_cache_v1', unnamed],
  ]);
}

/** The newest copy with a number. A copy that names no owner may be anybody's, and is never read. */
async function readDemoProfileEmergencySettings(): Promise<EmergencySettings | null> {
  const [profile, own] = await Promise.all([readOptionalJSON(DEMO_PROFILE), readOptionalJSON(DEMO_USER)]);
  const copies = [profile, own].map((copy) => toEmergencySettings(copy, '0')).filter(hasPhone);
  return newestFirst(copies, (copy) => copy.updatedAt)[0] ?? toEmergencySettings(own, '0');
}

/**
 * Keeps the settings. Returns after a few seconds at the latest: "synced" only when the backend has taken this very
 * record by then; otherwise it waits on the phone to be sent.
 */
export async function saveEmergencySettings(input: {
  userId: string;
  contacts: Partial<EmergencyContact>[];
  countdownSeconds: number;
  speakerOnCall: boolean;
}): Promise<EmergencySettings> {
  const userId = await resolveLocalStorageUserId(null, input.userId);
  const changed = (stored: EmergencySettings | null): EmergencySettings => ({
    ...input,
    userId,
    contacts: normalizeEmergencyContacts(input.contacts),
    updatedAt: timeAfter(stored?.updatedAt),
    syncStatus: 'pending',
  });
  if (isDemoId(userId)) {
    const settings = changed(await readDemoProfileEmergencySettings());
    await writeDemoProfileEmergencySettings(settings);
    return settings;
  }
  const saved = await saveUserRecord(EMERGENCY_SETTINGS, userId, changed);
  await inTime(syncPendingIfConfigured());
  const stored = await readUserRecord(EMERGENCY_SETTINGS, userId);
  return stored?.updatedAt === saved.updatedAt ? stored : saved;
}

async function refreshEmergencySettings(userId: string): Promise<EmergencySettings | null> {
  const source = {
    path: endpoint('emergency_settings', 'get', { user_id: userId }),
    warning: 'Remote acil durum ayarlari alinamadi:',
  };
  const settings = await refreshUserRecord<EmergencySettings, { data?: Record<string, unknown> }>(
    EMERGENCY_SETTINGS,
    userId,
    source,
    (stored, { data }, isNewer) => chooseSettings(stored, data ? toForeignSettings(data, userId) : null, isNewer),
  );
  if (settings && isUnsent(settings)) await reconcileUserRecord(EMERGENCY_SETTINGS, userId);
  return settings;
}

/** The user's settings, the backend's taken into account when it answers soon. Null when there are none. */
export async function getEmergencySettings(userId: string): Promise<EmergencySettings | null> {
  const id = await resolveLocalStorageUserId(null, userId);
  if (isDemoId(id)) return readDemoProfileEmergencySettings();
  return (await inTime(refreshEmergencySettings(id))) ?? readUserRecord(EMERGENCY_SETTINGS, id);
}

/** The same as the phone has them, without asking the backend. */
export async function getLocalEmergencySettings(userId: string): Promise<EmergencySettings | null> {
  const id = await resolveLocalStorageUserId(null, userId);
  return isDemoId(id) ? readDemoProfileEmergencySettings() : readUserRecord(EMERGENCY_SETTINGS, id);
}
