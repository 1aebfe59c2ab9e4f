import type { SyncStatus } from '../../sync/syncStatus.ts';
import { timeAfter } from '../../sync/userRecord.ts';

/** One of the three people to call after a fall. Further fields that a screen adds are kept. */
export interface EmergencyContact {
  /** "contact-1" to "contact-3" */
  id: string;
  name: string;
  phone: string;
  email: string;
  allowLocation: boolean;
  allowSms: boolean;
  allowWhatsApp: boolean;
}

export interface EmergencySettings {
  userId: string;
  /** Always three, in the order in which they are called. */
  contacts: EmergencyContact[];
  /** How long the user can stop the call after a fall. */
  countdownSeconds: number;
  speakerOnCall: boolean;
  updatedAt: string;
  /** When the backend took the record, by its own clock. Only a restored backup sets it back. */
  changedAt?: string;
  /** Whether the backend has this record. */
  syncStatus: SyncStatus;
}

export const DEFAULT_COUNTDOWN_SECONDS = 120;
export const MIN_COUNTDOWN_SECONDS = 15;

type Fields = Record<string, unknown>;
const text = (value: unknown) => String(value ?? '');

export const createBlankEmergencyContact = (index: number): EmergencyContact => ({
  id: `contact-${index + 1}`,
  name: '',
  phone: '',
  email: '',
  allowLocation: true,
  allowSms: true,
  allowWhatsApp: false,
});

/** The place that the contact's id names, else the one where it stands in the list. */
function resolveEmergencyContactIndex(contact: Fields, position: number): number {
  const named = Number(/contact-(\d+)/i.exec(text(contact.id))?.[1]) - 1;
  return [0, 1, 2].includes(named) ? named : Math.min(2, Math.max(0, position));
}

/** Exactly three contacts, each in its place. */
export function normalizeEmergencyContacts(list: unknown): EmergencyContact[] {
  const contacts = [0, 1, 2].map(createBlankEmergencyContact);
  const given = Array.isArray(list) ? (list.slice(0, 3) as (Fields | null)[]) : [];
  for (const [position, contact] of given.entries()) {
    if (!contact) continue;
    const index = resolveEmergencyContactIndex(contact, position);
    const blank = createBlankEmergencyContact(index);
    const isAllowed = (name: 'allowLocation' | 'allowSms' | 'allowWhatsApp') => Boolean(contact[name] ?? blank[name]);
    contacts[index] = {
      ...contact,
      id: text(contact.id) || blank.id,
      name: text(contact.name),
      phone: text(contact.phone),
      email: text(contact.email),
      allowLocation: isAllowed('allowLocation'),
      allowSms: isAllowed('allowSms'),
      allowWhatsApp: isAllowed('allowWhatsApp'),
    };
  }
  return contacts;
}

export const hasPhone = (settings: EmergencySettings | null): settings is EmergencySettings =>
  settings?.contacts.some((contact) => contact.phone.trim() !== '') ?? false;

/** Normalises the user's own record. */
export function toEmergencySettings(stored: unknown, userId: string): EmergencySettings | null {
  if (!stored) return null;
  const settings = stored as EmergencySettings;
  return { ...settings, userId, contacts: normalizeEmergencyContacts(settings.contacts) };
}

/** Settings from the backend. */
export const toForeignSettings = (copy: Fields, userId: string): EmergencySettings => ({
  userId,
  contacts: normalizeEmergencyContacts(copy.contacts),
  countdownSeconds: Math.max(MIN_COUNTDOWN_SECONDS, Number(copy.countdownSeconds) || DEFAULT_COUNTDOWN_SECONDS),
  speakerOnCall: Boolean(copy.speakerOnCall ?? true),
  updatedAt: text(copy.updatedAt) || new Date().toISOString(),
  changedAt: copy.changedAt as string | undefined,
  syncStatus: 'synced',
});

/**
 * Which settings hold, the phone's or the backend's. The phone's, if the backend does not know them yet, if a backup was
 * restored there that is older, or if nobody can be called with the backend's. What the backend lacks is pending again.
 */
export function chooseSettings(
  stored: EmergencySettings | null,
  remote: EmergencySettings | null,
  isNewer: boolean,
): EmergencySettings | null {
  if (!stored) return remote;
  const { changedAt } = stored; // a change has none until it is sent
  if (isNewer && !changedAt) return stored;
  if (remote?.updatedAt === stored.updatedAt) return { ...stored, changedAt: remote.changedAt, syncStatus: 'synced' };
  if (!hasPhone(stored)) return remote ?? stored;
  if (changedAt && changedAt > (remote?.changedAt ?? '')) {
    // Sent with their old time, they win over the backup, but not over what another phone has saved since.
    return isNewer ? stored : { ...stored, updatedAt: changedAt, syncStatus: 'pending' };
  }
  if (hasPhone(remote)) return remote;
  return { ...stored, updatedAt: timeAfter(stored.updatedAt), changedAt: undefined, syncStatus: 'pending' };
}
