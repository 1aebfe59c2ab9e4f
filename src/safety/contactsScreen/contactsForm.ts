import {
  DEFAULT_COUNTDOWN_SECONDS,
  type EmergencyContact,
  MIN_COUNTDOWN_SECONDS,
} from '../../core/records/safety/emergencyRules.ts';
import { parseDecimal } from '../../shared/numbers.ts';
import { isWellFormedPhone, type ResolvedSettings } from '../emergency/contactRules.ts';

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
  countdownSeconds: Math.max(MIN_COUNTDOWN_SECONDS, parseDecimal(countdownText) || DEFAULT_COUNTDOWN_SECONDS),
});

export const hasNumber = (contact: EmergencyContact) => contact.phone.trim() !== '';

export const isMalformed = (contact: EmergencyContact) => hasNumber(contact) && !isWellFormedPhone(contact.phone);
