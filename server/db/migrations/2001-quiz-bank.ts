import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('quizBank')
    .addColumn('kind', 'text', (column) => column.notNull())
    .addColumn('id', 'text', (column) => column.notNull())
    .addColumn('data', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('quizBankKey', ['kind', 'id'])
    .execute();
}
