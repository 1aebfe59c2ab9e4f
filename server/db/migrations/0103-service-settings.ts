import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('serviceSettings')
    .addColumn('name', 'text', (column) => column.primaryKey())
    .addColumn('data', 'text', (column) => column.notNull())
    .execute();
}
