import { reopenInvitations } from '../companies/invitations.ts';
import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import { dropEmergencySettings } from '../records/emergency.ts';
import { endSessionsOf } from './sessions.ts';

/**
 * Call before an address is proven. An account without that proof may have been made by somebody else, so everything
 * that gives others access to it is dropped; its health records stay. If so, returns the key of a message for the owner, and
 * the phones for `tellSignedOut`.
 */
export async function reclaimAccount(tx: Db, { id, email, emailProvenAt }: AccountRow, now: string) {
  if (emailProvenAt) return undefined;
  await tx
    .updateTable('accounts')
    .set({ passwordHash: null, friendCode: null, companyId: null, companyRole: null, department: null })
    .where('id', '=', id)
    .execute();
  const silenced = await endSessionsOf(tx, id);
  await tx
    .deleteFrom('friendLinks')
    .where((link) => link.or([link('owner', '=', id), link('friend', '=', id)]))
    .execute();
  await dropEmergencySettings(tx, id);
  await reopenInvitations(tx, email, now);
  return { notice: 'app.server.reclaimed' as const, silenced };
}
