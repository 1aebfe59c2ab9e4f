import type { Db } from '../db/database.ts';
import type { AccountRow } from '../db/schema.ts';

/** Deletes an account in the turn of its address. The store takes all that belongs to it along. */
export async function deleteAccount(turn: Db, { id, email, companyId, companyRole }: AccountRow): Promise<void> {
  if (companyId && companyRole === 'manager') {
    // The employees stay, as members on their own.
    await turn
      .updateTable('accounts')
      .set({ companyId: null, companyRole: null, department: null })
      .where('companyId', '=', companyId)
      .execute();
    await turn.deleteFrom('companies').where('id', '=', companyId).execute();
  }
  await turn.deleteFrom('codes').where('email', '=', email).execute();
  await turn.deleteFrom('accounts').where('id', '=', id).execute();
}
