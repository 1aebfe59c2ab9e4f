import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import { hasRecords } from '../db/storageBudget.ts';
import type { Ask } from '../http/calls.ts';
import { Refusal } from '../http/refusals.ts';
import { DEFAULT_LANGUAGE, joinTexts, translator } from '../i18n/texts.ts';
import { tellSignedOut } from '../push/medicinePhones.ts';
import type { Services } from '../services.ts';
import { createAccount, findAccount, identityOf, looksOf, proveAddress } from './accounts.ts';
import { withEmailLock } from './codes.ts';
import type { GoogleUser } from './google.ts';
import { reclaimAccount } from './reclaimAccount.ts';
import { openSession } from './sessions.ts';

type Asked = Pick<Ask, 'db' | 'now' | 'zone' | 'language'>;

/**
 * Signs in whoever gave the password of `checked`. Returns undefined if the password has changed since: hashing is slow,
 * and a reset in that time would miss the new session.
 */
export const signInWithPassword = (ask: Asked, checked: AccountRow) =>
  withEmailLock(ask.db, checked.email, async (tx) => {
    const account = await findAccount(tx, checked.email);
    return account?.passwordHash === checked.passwordHash ? signIn(tx, ask, account) : undefined;
  });

/** Every way of signing in ends here and returns this reply. The caller holds the lock of the address. */
async function signIn(db: Db, ask: Asked, account: AccountRow) {
  const { now } = ask;
  refuseShutOut(account, ask);
  await db.updateTable('accounts').set({ usedAt: now }).where('id', '=', account.id).execute();
  await db
    .updateTable('accounts')
    .set({ status: 'active', suspendedUntil: null })
    .where('id', '=', account.id)
    .where('status', '=', 'suspended')
    .where('suspendedUntil', '<=', now)
    .execute();
  const { id, email, name, username, createdAt, usedAt } = account;
  const isNew = !(await hasRecords(db, id));
  return {
    success: true,
    token: await openSession(db, id),
    email,
    userId: id,
    name,
    username,
    isNew, // by this the phone lets it take over what was recorded in the demo
    // Medicines leave no record here, but whoever has signed in before may have set some up on another phone.
    ...((!isNew || usedAt !== createdAt) && { hasSignedIn: true }),
    ...identityOf(account),
    ...looksOf(account),
  };
}

/** Signs in the account of an address that Google has proven, a new one if there is none. */
export async function signInWithGoogle(ask: Asked & Services, { email, name }: GoogleUser) {
  const { reply, reclaimed } = await withEmailLock(ask.db, email, async (tx) => {
    const known = await findAccount(tx, email);
    const reclaimed = known && (await reclaimAccount(tx, known, ask.now));
    const id = known?.id ?? (await createAccount(tx, { email, name }));
    await proveAddress(tx, ask.settings, id, email);
    const account = await tx.selectFrom('accounts').selectAll().where('id', '=', id).executeTakeFirstOrThrow();
    return { reply: await signIn(tx, ask, account), reclaimed };
  });
  if (!reclaimed) return reply;
  const notices = [reclaimed.notice, tellSignedOut(ask, reclaimed.silenced)];
  return { ...reply, message: joinTexts(translator(ask.language), notices) };
}

export const isShutOut = ({ status, suspendedUntil }: AccountRow, now = new Date().toISOString()) =>
  status === 'banned' || (status === 'suspended' && (suspendedUntil ?? now) > now);

function refuseShutOut(account: AccountRow, { now, zone, language }: Asked) {
  if (!isShutOut(account, now)) return;
  if (account.status === 'banned' || !account.suspendedUntil) throw new Refusal(403, 'app.server.banned');
  const locale = `${language ?? DEFAULT_LANGUAGE}-u-nu-latn-ca-gregory`; // as in the app: in Thai it would be 2569
  const date = new Date(account.suspendedUntil).toLocaleDateString(locale, { timeZone: zone, dateStyle: 'long' });
  throw new Refusal(403, 'app.server.suspended', { values: { date } });
}
