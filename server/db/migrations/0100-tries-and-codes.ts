import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('tries')
    .addColumn('who', 'text', (column) => column.primaryKey())
    .addColumn('count', 'integer', (column) => column.notNull())
    .addColumn('endsAt', 'text', (column) => column.notNull())
    .execute();
  await db.schema.createIndex('triesByEnd').on('tries').column('endsAt').execute();

  await db.schema
    .createTable('codes')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('purpose', 'text', (column) => column.notNull())
    .addColumn('email', 'text', (column) => column.notNull())
    .addColumn('codeHash', 'text', (column) => column.notNull())
    .addColumn('wrongTries', 'integer', (column) => column.notNull())
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('endsAt', 'text', (column) => column.notNull())
    .addColumn('data', 'text', (column) => column.notNull())
    .execute();
  await db.schema.createIndex('codesOfEmail').on('codes').columns(['email', 'purpose']).execute();
  await db.schema.createIndex('codesByEnd').on('codes').column('endsAt').execute();
}
