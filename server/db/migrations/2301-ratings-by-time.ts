import { sql } from 'kysely';
import type { Db } from '../database.ts';

/** Administrators read the ratings of all members; without this that scans every record of everybody. */
export async function up(db: Db) {
  await sql`create index "ratingsByTime" on records (at) where family = 'exit_rating'`.execute(db);
}
