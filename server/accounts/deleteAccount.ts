import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import { createAccount } from './accounts.ts';
import { isShutOut } from './signIn.ts';

/** Deletes an account, and its rows by cascade. The caller holds the lock of the address. */
export async function deleteAccount(tx: Db, account: AccountRow): Promise<void> {
  const { id, email, status, suspendedUntil } = account;
  // Its company goes too, and the employees stay, as members on their own. The company is deleted first: this waits for
  // whoever is joining it, and nobody can any more.
  const companies = await tx.deleteFrom('companies').where('yetkili_email', '=', email).returning('id').execute();
  for (const { id: companyId } of companies) {
    await tx
      .updateTable('accounts')
      .set({ companyId: null, companyRole: null, department: null })
      .where('companyId', '=', companyId)
      .execute();
  }
  await tx.deleteFrom('invitations').where('email', '=', email).execute();
  await tx.deleteFrom('codes').where('email', '=', email).execute();
  const sessions = tx.selectFrom('sessions').select('tokenHash').where('accountId', '=', id);
  await tx.insertInto('deletedSessions').columns(['tokenHash']).expression(sessions).execute();
  await tx.deleteFrom('accounts').where('id', '=', id).execute();
  // The records go, but whoever was shut out cannot come back under the same address.
  if (isShutOut(account)) await createAccount(tx, { email, name: '-', status, suspendedUntil });
}
