import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('challenges')
    .addColumn('creator', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('id', 'text', (column) => column.notNull())
    .addColumn('title', 'text', (column) => column.notNull())
    .addColumn('activityType', 'text', (column) => column.notNull())
    .addColumn('startAt', 'text', (column) => column.notNull())
    .addColumn('endAt', 'text', (column) => column.notNull())
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('challengesKey', ['creator', 'id'])
    .execute();

  await db.schema
    .createTable('challengers')
    .addColumn('creator', 'text', (column) => column.notNull())
    .addColumn('challenge', 'text', (column) => column.notNull())
    .addColumn('member', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('place', 'integer', (column) => column.notNull())
    .addColumn('status', 'text', (column) => column.notNull())
    .addColumn('invitedAt', 'text', (column) => column.notNull())
    .addColumn('respondedAt', 'text')
    .addColumn('completedAt', 'text')
    .addPrimaryKeyConstraint('challengersKey', ['creator', 'challenge', 'member'])
    .addForeignKeyConstraint('challengersOf', ['creator', 'challenge'], 'challenges', ['creator', 'id'], (key) =>
      key.onDelete('cascade'),
    )
    .execute();
  await db.schema.createIndex('challengersByMember').on('challengers').columns(['member', 'challenge']).execute();
}
