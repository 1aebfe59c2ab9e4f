import type { Db } from '../database.ts';

/** By these a phone that was away learns that its account was deleted, and not merely its session ended. */
export async function up(db: Db) {
  await db.schema
    .createTable('deletedSessions')
    .addColumn('tokenHash', 'text', (column) => column.primaryKey())
    .execute();
}
