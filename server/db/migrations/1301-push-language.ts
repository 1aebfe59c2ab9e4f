import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema.alterTable('pushTokens').addColumn('language', 'text').execute();
}
