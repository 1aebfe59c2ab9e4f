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
 * Business cards and phone books write "+49 (0)30" and "+971 050": the 0 is dialled only without the country code. In
 * Italy, San Marino, Ivory Coast, Burkina Faso, Benin and Congo it belongs to the number.
 */
const TRUNK_ZERO =
  /(?<=^(\+|00)(?!39|378|22[569]|242)(2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|(2[1-689]|3[578]|42|5[09]|6[7-9]|8[578]|9[679])\d))0/;

/** A digit is missing or too many: behind these country codes all numbers are equally long. */
const WRONG_LENGTH = [
  /^(\+|00)([17]|30|9[018])(?!\d{10}$)/,
  /^(\+|00)(27|3[134]|4[018]|212|351|380|42[01]|966|994)(?!\d{9}$)/,
  /^(\+|00)36(?!\d{8,9}$)/,
  /^(\+|00)(4[57]|370)(?!\d{8}$)/,
];

/** What is dialled: digits, with a leading "+" if there was one. */
export function normalizePhone(text: string): string {
  const marks = withPlainSigns(text).replace(/[^\d+]/g, '');
  return ((marks.startsWith('+') ? '+' : '') + marks.replaceAll('+', '')).replace(TRUNK_ZERO, '');
}

/** WhatsApp knows a number by its country code alone. */
export const hasCountryCode = (text: string) => /^(\+|00)/.test(normalizePhone(text));

/**
 * Whether this can be one whole phone number: 7 to 15 digits, or an emergency number such as 112. Those of 12 digits
 * begin with "+" or 0; without, it is a country code that lacks its "+", or two numbers.
 */
export function isWellFormedPhone(text: string): boolean {
  // Normalising would drop these, and so dial another number than the one meant. "555 01 02 / 03" names two.
  if (/[\p{L}*#,;]|\d.*\+|\/\s*\d\d?\s*$/u.test(withPlainSigns(text).replace(/^\W*tel:/i, ''))) return false;
  const number = normalizePhone(text);
  return (
    /^(\d{3}|(\+|00)\d{7,15}|0\d{6,13}|[1-9]\d{6,10})$/.test(number) &&
    !WRONG_LENGTH.some((pattern) => pattern.test(number))
  );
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
