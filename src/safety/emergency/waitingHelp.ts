import type { EmergencyContact } from '../../core/records/safety/emergencyRules.ts';
import { phone } from '../../phone/index.ts';
import type { EmergencyLocation } from './EmergencyLocator.ts';
import type { EmergencyRecords } from './EmergencyRecords.ts';
import { type ContactEntry, joinModes, type WaitingHelp } from './escalationRules.ts';
import { callLink, formatEmergencyMessage, smsLink, whatsAppLink } from './message.ts';

export type HelpKind = 'call' | 'sms' | 'whatsapp';

const DONE: Record<HelpKind, Partial<ContactEntry>> = {
  call: { callMode: 'dialer' },
  sms: { smsMode: 'compose' },
  whatsapp: { whatsappOpened: true },
};

/** Written at the tap, which may come hours after the fall: by then the position needs its date. */
export const helpMessage = ({ trigger, location }: WaitingHelp, { allowLocation }: EmergencyContact, now: number) =>
  formatEmergencyMessage(trigger, allowLocation ? location : null, now);

/** Help that has ended stays so, and the same position is not written again. */
export const renewLocation = ({ waitingHelp }: EmergencyRecords, location: EmergencyLocation) =>
  waitingHelp.update((help) => help && { ...help, location });

async function silenceHelp(records: EmergencyRecords): Promise<void> {
  await records.waitingHelp.update((help) => help && { ...help, isTapped: true });
}

/** Opens the dialler or the prepared message. Call it within the tap. Rejects when the phone has no app for it. */
export async function openHelp(
  records: EmergencyRecords,
  help: WaitingHelp,
  { kind, contact, now }: { kind: HelpKind; contact: EmergencyContact; now: number },
): Promise<void> {
  const number = contact.phone;
  const link = { call: callLink, sms: smsLink, whatsapp: whatsAppLink }[kind](number, helpMessage(help, contact, now));
  await phone.links.open(link);
  await silenceHelp(records); // not before: where nothing opens, the alarm is all that others hear

  const event = await records.lastEvent.read(help.userId);
  if (!event || !('executedAt' in event)) return;
  const before = event.contacts.find((entry) => entry.phone === number);
  const entry = { phone: number, callMode: '', whatsappOpened: false, answered: false, ...before, ...DONE[kind] };
  const contacts = before ? event.contacts.map((one) => (one === before ? entry : one)) : [...event.contacts, entry];
  const call = { phone: number, triggeredAt: now, reason: help.trigger.aciklama, mode: joinModes(entry) };
  await records.lastCall.write(call, help.userId);
  await records.lastEvent.write({ ...event, executedAt: now, contacts, stopReason: 'opened_by_tap' }, help.userId);
}
