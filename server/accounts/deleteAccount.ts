import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';

/** Deletes an account under the lock of its address. Its rows go by cascade. */
export async function deleteAccount(turn: Db, { id, email }: AccountRow): Promise<void> {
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
}
