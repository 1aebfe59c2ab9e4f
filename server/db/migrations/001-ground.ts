import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('counters')
    .addColumn('name', 'text', (column) => column.primaryKey())
    .addColumn('last', 'integer', (column) => column.notNull())
    .execute();

  await db.schema
    .createTable('accounts')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('email', 'text', (column) => column.notNull().unique())
    .addColumn('emailProvenAt', 'text')
    .addColumn('username', 'text', (column) => column.notNull())
    .addColumn('usernameKey', 'text', (column) => column.notNull().unique())
    .addColumn('name', 'text', (column) => column.notNull())
    .addColumn('passwordHash', 'text')
    .addColumn('country', 'text')
    .addColumn('avatar', 'text')
    .addColumn('avatarEmoji', 'text')
    .addColumn('friendCode', 'text', (column) => column.unique())
    .addColumn('role', 'text', (column) => column.notNull())
    .addColumn('companyId', 'text')
    .addColumn('companyRole', 'text')
    .addColumn('department', 'text')
    .addColumn('status', 'text', (column) => column.notNull())
    .addColumn('suspendedUntil', 'text')
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('usedAt', 'text', (column) => column.notNull())
    .execute();

  await db.schema
    .createTable('sessions')
    .addColumn('tokenHash', 'text', (column) => column.primaryKey())
    .addColumn('accountId', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('usedAt', 'text', (column) => column.notNull())
    .execute();
  await db.schema.createIndex('sessionsOfAccount').on('sessions').column('accountId').execute();

  await db.schema
    .createTable('records')
    .addColumn('owner', 'text', (column) => column.notNull().references('accounts.id').onDelete('cascade'))
    .addColumn('family', 'text', (column) => column.notNull())
    .addColumn('key', 'text', (column) => column.notNull())
    .addColumn('at', 'text', (column) => column.notNull())
    .addColumn('changedAt', 'text', (column) => column.notNull())
    .addColumn('data', 'text', (column) => column.notNull())
    .addPrimaryKeyConstraint('recordsKey', ['owner', 'family', 'key'])
    .execute();
  await db.schema.createIndex('recordsByTime').on('records').columns(['owner', 'family', 'at']).execute();
}
