import type { Db } from '../database.ts';

/** The storage budget adds up each account's foods. */
export async function up(db: Db) {
  await db.schema.createIndex('foodsByContributor').on('foods').column('contributor').execute();
}
