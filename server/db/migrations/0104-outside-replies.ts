import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('outsideReplies')
    .addColumn('question', 'text', (column) => column.primaryKey())
    .addColumn('reply', 'text', (column) => column.notNull())
    .addColumn('endsAt', 'text', (column) => column.notNull())
    .execute();
  await db.schema.createIndex('outsideRepliesByEnd').on('outsideReplies').column('endsAt').execute();
}
