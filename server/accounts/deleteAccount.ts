import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';
import { createAccount } from './accounts.ts';
import { isShutOut } from './signIn.ts';

/** Deletes an account under the lock of its address. Its rows go by cascade. */
export async function deleteAccount(turn: Db, account: AccountRow): Promise<void> {
  const { id, email, status, suspendedUntil } = account;
  // Its company goes too, and the employees stay, as members on their own.
  const companies = turn.selectFrom('companies').select('id').where('yetkili_email', '=', email);
  await turn
    .updateTable('accounts')
    .set({ companyId: null, companyRole: null, department: null })
    .where('companyId', 'in', companies)
    .execute();
  await turn.deleteFrom('companies').where('yetkili_email', '=', email).execute();
  await turn.deleteFrom('invitations').where('email', '=', email).execute();
  await turn.deleteFrom('codes').where('email', '=', email).execute();
  await turn.deleteFrom('accounts').where('id', '=', id).execute();
  // The records go, but whoever was shut out cannot come back under the same address.
  if (isShutOut(account)) await createAccount(turn, { email, name: '-', status, suspendedUntil });
}
