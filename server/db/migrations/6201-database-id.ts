import { randomUUID } from 'node:crypto';
import { sql } from 'kysely';
import type { Db } from '../database.ts';

/** By which a data folder knows its database. See `ownDatabase.ts`. */
export async function up(db: Db) {
  await db.schema
    .createTable('databaseId')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .execute();
  await sql`insert into "databaseId" (id) values (${randomUUID()})`.execute(db);
}
