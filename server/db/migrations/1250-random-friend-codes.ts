import type { Db } from '../database.ts';

/** The codes so far followed from id and name. Each account gets a random one when it next asks. */
export async function up(db: Db) {
  await db.updateTable('accounts').set({ friendCode: null }).execute();
}
