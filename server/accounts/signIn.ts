import type { Ask } from '../calls.ts';
import type { AccountRow } from '../db/schema.ts';
import { Refusal } from '../refusals.ts';
import { identityOf } from './accounts.ts';
import { openSession } from './sessions.ts';

/** Signs in whoever has shown that the account is theirs. Every way of signing in ends here and gives this reply. */
export async function signIn({ db, now, zone }: Pick<Ask, 'db' | 'now' | 'zone'>, account: AccountRow) {
  refuseShutOut(account, now, zone);
  await db.updateTable('accounts').set({ usedAt: now }).where('id', '=', account.id).execute();
  await db
    .updateTable('accounts')
    .set({ status: 'active', suspendedUntil: null })
    .where('id', '=', account.id)
    .where('status', '=', 'suspended')
    .where('suspendedUntil', '<=', now)
    .execute();
  const { id, email, name, username } = account;
  return { success: true, token: await openSession(db, id), email, userId: id, name, username, ...identityOf(account) };
}

function refuseShutOut({ status, suspendedUntil }: AccountRow, now: string, timeZone: string) {
  if (status === 'banned') throw new Refusal(403, 'Hesabınız kapatıldı.');
  if (status !== 'suspended' || !suspendedUntil || suspendedUntil <= now) return;
  const end = new Date(suspendedUntil).toLocaleDateString('tr', { timeZone, dateStyle: 'long' });
  throw new Refusal(403, `Hesabınız askıya alındı. ${end} tarihinden sonra yeniden giriş yapabilirsiniz.`);
}
