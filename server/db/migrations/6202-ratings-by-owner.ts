import { sql } from 'kysely';
import type { Db } from '../database.ts';

/**
 * Administrators read the newest ratings of each member. SQLite has no statistics: for an order by owner it scans every
 * record of everybody, unless the partial index has that order too.
 */
export async function up(db: Db) {
  await sql`create index "ratingsByOwner" on records (owner, at) where family = 'exit_rating'`.execute(db);
  await db.schema.dropIndex('ratingsByTime').execute();
}
