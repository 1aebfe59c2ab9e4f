import { type CountryCode, parsePhoneNumberFromString } from 'libphonenumber-js/max';
import {
  DEFAULT_COUNTDOWN_SECONDS,
  type EmergencyContact,
  MIN_COUNTDOWN_SECONDS,
} from '../../core/records/safety/emergencyRules.ts';
import { parseWhole } from '../../shared/numbers.ts';
import { isWellFormedPhone, normalizePhone, type ResolvedSettings } from '../emergency/contactRules.ts';

/** The settings as they are typed. */
export interface ContactsForm {
  contacts: EmergencyContact[];
  countdownText: string;
  speakerOnCall: boolean;
}

export const toForm = ({ countdownSeconds, ...rest }: ResolvedSettings): ContactsForm => ({
  ...rest,
  countdownText: String(countdownSeconds),
});

export const toSettings = ({ countdownText, ...rest }: ContactsForm): ResolvedSettings => ({
  ...rest,
  countdownSeconds: Math.max(MIN_COUNTDOWN_SECONDS, parseWhole(countdownText) || DEFAULT_COUNTDOWN_SECONDS),
});

/** Left empty, it is the usual one. */
export const isCountdownMalformed = ({ countdownText }: ContactsForm) =>
  countdownText.trim() !== '' && parseWhole(countdownText) === null;

export const hasNumber = (contact: EmergencyContact) => contact.phone.trim() !== '';

export const isMalformed = (contact: EmergencyContact) => hasNumber(contact) && !isWellFormedPhone(contact.phone);

/**
 * The new numbers that are not known to exist in their country, which is the user's own unless they name one: a digit may
 * be missing, or the library's lists are too old. Only its full lists can tell; those of `contactRules.ts` check little more
 * than the length.
 */
export const numbersToAskAbout = ({ contacts }: ContactsForm, stored: ContactsForm, country: string) =>
  contacts.flatMap((contact, place) => {
    const number = normalizePhone(contact.phone);
    const isKnown = stored.contacts.some(({ phone }) => phone === number);
    const isEmergencyNumber = number.length === 3;
    if (!number || isKnown || isEmergencyNumber) return [];
    const parsed = parsePhoneNumberFromString(number.replace(/^00/, '+'), country as CountryCode);
    return parsed?.isValid() ? [] : [{ number, place }];
  });
