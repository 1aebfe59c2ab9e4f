import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('pushTokens')
    .addColumn('endpoint', 'text', (column) => column.primaryKey())
    .addColumn('id', 'text', (column) => column.notNull())
    .addColumn('owner', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('session', 'text', (column) => column.notNull().references('sessions.tokenHash').onDelete('cascade'))
    .addColumn('keys', 'text', (column) => column.notNull())
    .addColumn('platform', 'text', (column) => column.notNull())
    .addColumn('appBuild', 'text', (column) => column.notNull())
    .addColumn('deviceName', 'text', (column) => column.notNull())
    .addColumn('lastSeenAt', 'text', (column) => column.notNull())
    .addColumn('goneAt', 'text')
    .execute();
  await db.schema.createIndex('pushTokensOfOwner').on('pushTokens').column('owner').execute();
  await db.schema.createIndex('pushTokensOfSession').on('pushTokens').column('session').execute();
}
