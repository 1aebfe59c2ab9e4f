import {
  DEFAULT_COUNTDOWN_SECONDS,
  type EmergencyContact,
  MIN_COUNTDOWN_SECONDS,
  normalizeEmergencyContacts,
} from '../../core/records/safety/emergencyRules.ts';
import { withPlainSigns } from '../../shared/numbers.ts';

/** The settings as the chain uses them: three slots, dialable numbers, whole seconds. */
export interface ResolvedSettings {
  contacts: EmergencyContact[];
  countdownSeconds: number;
  speakerOnCall: boolean;
}

/**
 * Business cards write "+49 (0)30": the 0 is dialled only without the country code. It stays in Italian numbers, which
 * begin with one, and in "+38 (0)67" and "+88 (0)17", where it ends the country code.
 */
const TRUNK_ZERO = /^\(?(\+|00)(?!39|378|38\D|88\D)(\d{1,3})\)?\(0\)/;

/** Behind a country code of two digits no number begins with a 0, except in Italy: "+90 0555", "+49 0170", "+98 0912". */
const NATIONAL_ZERO = /(?<=^(\+|00)(2[07]|3[0-46]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]))0/;

/** What is dialled: digits, with a leading "+" if there was one. */
export function normalizePhone(text: string): string {
  const marks = withPlainSigns(text).replace(/[^\d+()]/g, '');
  const kept = marks.replace(TRUNK_ZERO, '$1$2').replace(/[()]/g, '');
  return ((kept.startsWith('+') ? '+' : '') + kept.replaceAll('+', '')).replace(NATIONAL_ZERO, '');
}

/** WhatsApp knows a number by its country code alone. */
export const hasCountryCode = (text: string) => /^(\+|00)/.test(normalizePhone(text));

/** Whether this can be a whole phone number: 7 to 15 digits, or an emergency number such as 112. */
export function isWellFormedPhone(text: string): boolean {
  // Normalising would drop these, and so dial another number than the one meant.
  if (/[\p{L}*#,;]|\d.*\+/u.test(withPlainSigns(text).replace(/^\W*tel:/i, ''))) return false;
  return /^(\d{3}|(\+|00)?\d{7,15})$/.test(normalizePhone(text));
}

/** The same line, with or without its country code. */
export function matchesEmergencyCallPhone(a: string, b: string): boolean {
  const lastDigits = (text: string) => text.replace(/\D/g, '').slice(-10);
  return lastDigits(a) !== '' && lastDigits(a) === lastDigits(b);
}

export function normalizeSettings(
  given?: { contacts?: unknown; countdownSeconds?: unknown; speakerOnCall?: boolean } | null,
): ResolvedSettings {
  const seconds = Number(given?.countdownSeconds);
  return {
    contacts: normalizeEmergencyContacts(given?.contacts).map((contact) => ({
      ...contact,
      phone: normalizePhone(contact.phone),
    })),
    countdownSeconds: Number.isFinite(seconds)
      ? Math.max(MIN_COUNTDOWN_SECONDS, Math.round(seconds))
      : DEFAULT_COUNTDOWN_SECONDS,
    speakerOnCall: given?.speakerOnCall ?? true,
  };
}

/** Those with a number, in the order in which they are called, with what can reach them. */
export const contactsToCall = ({ contacts }: ResolvedSettings) =>
  contacts
    .filter(({ phone }) => phone !== '')
    .map((contact) => ({ ...contact, allowWhatsApp: contact.allowWhatsApp && hasCountryCode(contact.phone) }));

/** The contacts for showing: each number once. */
export const visibleContacts = (settings: ResolvedSettings) =>
  contactsToCall(settings)
    .filter(({ phone }, i, all) => all.findIndex((other) => other.phone === phone) === i)
    .map((contact) => ({ ...contact, name: contact.name.trim(), email: contact.email.trim() }));
