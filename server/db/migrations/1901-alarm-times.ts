import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('alarmTimes')
    .addColumn('endpoint', 'text', (column) => column.notNull().references('pushTokens.endpoint').onDelete('cascade'))
    .addColumn('at', 'bigint', (column) => column.notNull())
    .addColumn('sendAt', 'bigint', (column) => column.notNull())
    .addPrimaryKeyConstraint('alarmTimesKey', ['endpoint', 'at'])
    .execute();
  await db.schema.createIndex('alarmTimesBySendAt').on('alarmTimes').column('sendAt').execute();
}
