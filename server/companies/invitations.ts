import { randomInt, randomUUID } from 'node:crypto';
import type { Db } from '../db/database.ts';
import type { InvitationRow } from '../db/schema.ts';

const DAY = 24 * 60 * 60 * 1000;
const LIFETIME = 30 * DAY;

/** Without letters and digits that look alike, or whose capital depends on the language. */
const SIGNS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const makeCode = () => Array.from({ length: 12 }, () => SIGNS[randomInt(SIGNS.length)]).join('');

type Invited = Pick<InvitationRow, 'companyId' | 'adSoyad' | 'email' | 'departman'>;

/** A new invitation, or the one that is still open for the address. */
export async function invite(db: Db, invited: Invited, now: string): Promise<InvitationRow> {
  const open = await db
    .selectFrom('invitations')
    .selectAll()
    .where('companyId', '=', invited.companyId)
    .where('email', '=', invited.email)
    .where('redeemed_at', 'is', null)
    .where('endsAt', '>', now)
    .executeTakeFirst();
  if (open) return open;
  const endsAt = new Date(Date.parse(now) + LIFETIME).toISOString();
  const row = { ...invited, id: randomUUID(), kod: makeCode(), created_at: now, endsAt, redeemed_at: null };
  await db.insertInto('invitations').values(row).execute();
  return row;
}

export const listInvitations = (db: Db, companyId: string) =>
  db.selectFrom('invitations').selectAll().where('companyId', '=', companyId).orderBy('created_at', 'desc').execute();

/** By its code, as typed. */
export const findInvitation = (db: Db, code: string) =>
  db
    .selectFrom('invitations')
    .selectAll()
    .where('kod', '=', code.replace(/[\s-]/g, '').toUpperCase())
    .executeTakeFirst();

/** An invitation as the dashboard gets it. */
export const rowOf = (invitation: InvitationRow, sirketAdi: string, now: string) => {
  const { id, kod, adSoyad, email, departman, created_at, redeemed_at, endsAt } = invitation;
  const durum = redeemed_at ? 'kullanildi' : endsAt <= now ? 'suresi doldu' : 'hazir';
  return {
    ...{ id, kod, adSoyad, email, departman: departman ?? 'Genel', sirketAdi, durum, created_at },
    redeemed_at: redeemed_at ?? undefined,
  };
};
