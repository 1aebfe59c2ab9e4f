import type { AccountRow } from '../db/schema.ts';
import type { Ask } from '../http/calls.ts';
import { Refusal } from '../http/refusals.ts';
import { createAccount, findAccount, identityOf, proveAddress } from './accounts.ts';
import { inTurnOf } from './codes.ts';
import type { GoogleUser } from './google.ts';
import { endSessionsOf, openSession } from './sessions.ts';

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

/** Signs in the account of an address that Google has proven, a new one if there is none. */
export async function signInWithGoogle(
  ask: Pick<Ask, 'db' | 'now' | 'zone' | 'settings'>,
  { email, name }: GoogleUser,
) {
  const account = await inTurnOf(ask.db, email, async (turn) => {
    const known = await findAccount(turn, email);
    if (known && !known.emailProvenAt) {
      // Somebody else can have made it and know its password.
      await turn.updateTable('accounts').set({ passwordHash: null }).where('id', '=', known.id).execute();
      await endSessionsOf(turn, known.id);
    }
    const id = known?.id ?? (await createAccount(turn, { email, name }));
    await proveAddress(turn, ask.settings, id, email);
    return turn.selectFrom('accounts').selectAll().where('id', '=', id).executeTakeFirstOrThrow();
  });
  return signIn(ask, account);
}

export const isShutOut = ({ status, suspendedUntil }: AccountRow, now = new Date().toISOString()) =>
  status === 'banned' || (status === 'suspended' && (suspendedUntil ?? now) > now);

function refuseShutOut(account: AccountRow, now: string, timeZone: string) {
  if (!isShutOut(account, now)) return;
  if (account.status === 'banned' || !account.suspendedUntil) throw new Refusal(403, 'Hesabınız kapatıldı.');
  const end = new Date(account.suspendedUntil).toLocaleDateString('tr', { timeZone, dateStyle: 'long' });
  throw new Refusal(403, `Hesabınız askıya alındı. ${end} tarihinden sonra yeniden giriş yapabilirsiniz.`);
}
