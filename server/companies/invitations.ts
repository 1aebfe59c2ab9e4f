import { randomInt, randomUUID } from 'node:crypto';
import type { Db } from '../db/database.ts';
import type { InvitationRow } from '../db/schema.ts';
import type { Secrets } from '../keys/secrets.ts';
import { departmentFields } from './employees.ts';

const DAY = 24 * 60 * 60 * 1000;
const LIFETIME = 30 * DAY;

/** Without letters and digits that look alike, or whose capital depends on the language. */
const SIGNS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 12;
const ENDING_LENGTH = 8;
const makeCode = () => Array.from({ length: CODE_LENGTH }, () => SIGNS[randomInt(SIGNS.length)]).join('');
const endOf = (now: string) => new Date(Date.parse(now) + LIFETIME).toISOString();

/** Only the mail has this ending, the manager's list does not: whoever types it has proven the address. */
function secretEnding(secrets: Secrets, { id }: InvitationRow) {
  const bytes = Buffer.from(secrets.hash(`invitation ${id}`), 'base64url').subarray(0, ENDING_LENGTH);
  return Array.from(bytes, (byte) => SIGNS[byte % SIGNS.length]).join('');
}

export const mailedCodeOf = (secrets: Secrets, invitation: InvitationRow) =>
  `${invitation.kod}-${secretEnding(secrets, invitation)}`;

type Invited = Pick<InvitationRow, 'companyId' | 'adSoyad' | 'email' | 'departman'>;

/** A new invitation, or the one that is still open for the address: its code stays, with the name and department of now. */
export async function invite(db: Db, invited: Invited, now: string): Promise<InvitationRow> {
  const endsAt = endOf(now); // the mail tells it anew
  const open = await db
    .updateTable('invitations')
    .set({ adSoyad: invited.adSoyad, departman: invited.departman, endsAt })
    .where('companyId', '=', invited.companyId)
    .where('email', '=', invited.email)
    .where('redeemed_at', 'is', null)
    .where('endsAt', '>', now)
    .returningAll()
    .executeTakeFirst();
  if (open) return open;
  const row = { ...invited, id: randomUUID(), kod: makeCode(), created_at: now, endsAt, redeemed_at: null };
  await db.insertInto('invitations').values(row).execute();
  return row;
}

export const listInvitations = (db: Db, companyId: string) =>
  db.selectFrom('invitations').selectAll().where('companyId', '=', companyId).orderBy('created_at', 'desc').execute();

/** A code as it stands in the mail and its link: the last one, since a company's name could look like it. */
const WHOLE_CODE = new RegExp(
  `(?<![\\p{L}\\p{N}])[${SIGNS}]{${CODE_LENGTH}}(?:[\\s-]?[${SIGNS}]{${ENDING_LENGTH}})?(?![\\p{L}\\p{N}])`,
  'gu',
);

/** By its code as typed, or pasted with what stands around it: the listed one, or the mailed one with its secret ending. */
export async function findInvitation(db: Db, secrets: Secrets, typed: string) {
  const text = typed.toUpperCase();
  const code = (text.match(WHOLE_CODE)?.at(-1) ?? text).replace(/[\s-]/g, '');
  const [kod, ending] = [code.slice(0, CODE_LENGTH), code.slice(CODE_LENGTH)];
  const invitation = await db.selectFrom('invitations').selectAll().where('kod', '=', kod).executeTakeFirst();
  if (!invitation || (ending && ending !== secretEnding(secrets, invitation))) return undefined;
  return { ...invitation, provesAddress: ending !== '' };
}

/** Makes the used invitations of an address valid again, for their full lifetime. */
export const reopenInvitations = (db: Db, email: string, now: string) =>
  db
    .updateTable('invitations')
    .set({ redeemed_at: null, endsAt: endOf(now) })
    .where('email', '=', email)
    .where('redeemed_at', 'is not', null)
    .execute();

/** An invitation as the dashboard gets it. */
export const rowOf = (invitation: InvitationRow, sirketAdi: string, now: string) => {
  const { id, kod, adSoyad, email, departman, created_at, redeemed_at, endsAt } = invitation;
  const durum = redeemed_at ? 'kullanildi' : endsAt <= now ? 'suresi doldu' : 'hazir';
  return {
    ...{ id, kod, adSoyad, email, ...departmentFields(departman), sirketAdi, durum, created_at },
    redeemed_at: redeemed_at ?? undefined,
  };
};
