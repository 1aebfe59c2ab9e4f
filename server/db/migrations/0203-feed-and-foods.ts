import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('feedLikes')
    .addColumn('owner', 'text', (column) => column.notNull())
    .addColumn('family', 'text', (column) => column.notNull())
    .addColumn('key', 'text', (column) => column.notNull())
    .addColumn('member', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('feedLikesKey', ['owner', 'family', 'key', 'member'])
    .addForeignKeyConstraint(
      'feedLikesOf',
      ['owner', 'family', 'key'],
      'records',
      ['owner', 'family', 'key'],
      (entry) => entry.onDelete('cascade'),
    )
    .execute();
  await db.schema.createIndex('feedLikesByMember').on('feedLikes').columns(['member', 'createdAt']).execute();

  await db.schema
    .createTable('feedComments')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('owner', 'text', (column) => column.notNull())
    .addColumn('family', 'text', (column) => column.notNull())
    .addColumn('key', 'text', (column) => column.notNull())
    .addColumn('member', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('comment', 'text', (column) => column.notNull())
    .addForeignKeyConstraint(
      'feedCommentsOf',
      ['owner', 'family', 'key'],
      'records',
      ['owner', 'family', 'key'],
      (entry) => entry.onDelete('cascade'),
    )
    .execute();
  await db.schema.createIndex('feedCommentsByEntry').on('feedComments').columns(['owner', 'family', 'key']).execute();
  await db.schema.createIndex('feedCommentsByMember').on('feedComments').columns(['member', 'createdAt']).execute();

  await db.schema
    .createTable('foods')
    .addColumn('barcode', 'text', (column) => column.notNull())
    .addColumn('contributor', 'text', (column) => column.notNull())
    .addColumn('source', 'text', (column) => column.notNull())
    .addColumn('changedAt', 'text', (column) => column.notNull())
    .addColumn('data', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('foodsKey', ['barcode', 'contributor'])
    .execute();
}
