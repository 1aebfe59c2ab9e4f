import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('readings')
    .addColumn('owner', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('metric', 'text', (column) => column.notNull())
    .addColumn('source', 'text', (column) => column.notNull())
    .addColumn('slot', 'text', (column) => column.notNull())
    .addColumn('day', 'text', (column) => column.notNull())
    .addColumn('id', 'text', (column) => column.notNull())
    .addColumn('value', 'double precision', (column) => column.notNull())
    .addColumn('unit', 'text', (column) => column.notNull())
    .addColumn('recordedAt', 'text', (column) => column.notNull())
    .addColumn('changedAt', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('readingsKey', ['owner', 'metric', 'source', 'slot'])
    .execute();
  // With the day in it, the newest reading of each day is found without the rows.
  await db.schema
    .createIndex('readingsByTime')
    .on('readings')
    .columns(['owner', 'metric', 'changedAt', 'day'])
    .execute();
}
