import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('friendLinks')
    .addColumn('owner', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('friend', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('status', 'text', (column) => column.notNull())
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('friendLinksKey', ['owner', 'friend'])
    .execute();
  await db.schema.createIndex('friendLinksByFriend').on('friendLinks').column('friend').execute();

  await db.schema
    .createTable('points')
    .addColumn('owner', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('day', 'text', (column) => column.notNull())
    .addColumn('points', 'double precision', (column) => column.notNull())
    .addPrimaryKeyConstraint('pointsKey', ['owner', 'day'])
    .execute();
  await db.schema.createIndex('pointsByDay').on('points').columns(['day', 'owner', 'points']).execute();
}
