import type { Db } from '../database.ts';

/** Nobody knows when the present codes were last seen, so they hold as long as one that is seen now. */
export async function up(db: Db) {
  await db.schema.alterTable('accounts').addColumn('friendCodeEndsAt', 'text').execute();
  const friendCodeEndsAt = new Date(Date.now() + 7 * 24 * 60 * 60 * 1000).toISOString();
  await db.updateTable('accounts').set({ friendCodeEndsAt }).where('friendCode', 'is not', null).execute();
}
