import { z } from 'zod';
import { inSession, refuseEndedSession } from '../accounts/sessions.ts';
import type { Db } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { notAhead } from '../http/days.ts';
import { flag, label, number, time } from '../http/shapes.ts';
import { family, findRecord, saveRecord } from './ownedRecords.ts';

// After a fall somebody's life may hang on this record. So it is never refused for a field: what is missing is filled in.
const contact = z.object({
  id: label.catch(''),
  name: label.catch(''),
  phone: label.catch(''),
  email: label.catch(''),
  allowLocation: flag.catch(true),
  allowSms: flag.catch(true),
  allowWhatsApp: flag.catch(false),
});

/** Whom the phone calls after a fall. Only the owner ever reads it, and the server calls nobody. */
const emergencySettings = family({
  name: 'emergency_settings',
  row: z.object({
    contacts: z
      .array(z.unknown()) // no list at all would wipe the stored one
      .transform((contacts) => contacts.slice(0, 3)) // phones have no more; a million empty ones would be filled in
      .pipe(z.array(contact.catch(() => contact.parse({})))),
    countdownSeconds: number.catch(120),
    speakerOnCall: flag.catch(true),
    updatedAt: time.catch(() => new Date().toISOString()),
    /**
     * When the server took them, by its own clock: a phone that knows a later time than the server notices that a backup
     * was restored. It then sends its settings with that time, and they win over older ones alone.
     */
    changedAt: time.optional().catch(undefined),
  }),
  key: () => 'latest',
  at: (settings) => settings.updatedAt,
  again: { newest: (settings) => settings.updatedAt },
});

/** Whom to call, in the user's order. */
export async function emergencyContactsOf(db: Db, owner: string) {
  const settings = await findRecord(db, emergencySettings, owner, 'latest');
  const contacts = (settings?.contacts ?? []).filter(({ phone }) => phone.trim() !== '');
  return { contacts, updatedAt: settings?.updatedAt };
}

export const dropEmergencySettings = (db: Db, owner: string) =>
  db.deleteFrom('records').where('owner', '=', owner).where('family', '=', emergencySettings.name).execute();

/** Falls that a phone noticed, also those that the user called off. */
const fallReports = family({
  name: 'fall_report',
  row: z.object({ zaman: z.int().min(0).max(8.64e15), ivme: number, aciklama: label }),
  key: ({ zaman }) => String(zaman),
  at: ({ zaman }) => new Date(zaman).toISOString(),
  again: 'keeps the first',
});

export const emergencyCalls = [
  call('POST /endpoints/emergency_settings.php?action=save', {
    session: 'user',
    queued: true,
    budgeted: false, // one small row, on which a life may hang
    body: emergencySettings.row,
    answer: async (ask) => {
      const { owner, body, now } = ask;
      return inSession(ask, async (tx) => {
        const last = (await findRecord(tx, emergencySettings, owner, 'latest'))?.changedAt ?? '';
        const isOlder = body.changedAt !== undefined && body.changedAt < last;
        const row = { ...body, changedAt: body.changedAt ?? now };
        const isStored = !isOlder && (await saveRecord(tx, emergencySettings, { owner, row, now }));
        return { success: true, changedAt: isStored ? row.changedAt : last };
      });
    },
  }),

  call('GET /endpoints/emergency_settings.php?action=get', {
    session: 'user',
    demo: { success: true },
    answer: async ({ db, owner, now }) => {
      const settings = await findRecord(db, emergencySettings, owner, 'latest');
      // Those saved by a former version have no `changedAt`.
      return { success: true, data: settings && { changedAt: notAhead(settings.updatedAt, now), ...settings } };
    },
  }),

  call('GET /endpoints/acil_kisiler.php?action=list', {
    session: 'user',
    demo: { success: true, kisiler: [] },
    answer: async ({ db, owner }) => {
      const { contacts, updatedAt } = await emergencyContactsOf(db, owner);
      return { success: true, kisiler: contacts.map(({ name, phone }) => ({ name, phone })), updatedAt };
    },
  }),

  // It names no user: without a session it is the demo user's.
  call('POST /emergency', {
    session: 'none',
    budgeted: true,
    body: fallReports.row,
    answer: async ({ db, user, body, now, request }) => {
      await refuseEndedSession({ db, user, request });
      if (!user) return { success: false };
      await saveRecord(db, fallReports, { owner: user.id, row: body, now });
      return { success: true };
    },
  }),
];
