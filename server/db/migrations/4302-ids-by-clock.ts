import type { Db } from '../database.ts';

/** Ids follow the seconds of the clock now, which outgrow 32 bits in 2038. The old counts, all lower, are not needed. */
export async function up(db: Db) {
  await db.schema.alterTable('counters').dropColumn('last').execute();
  await db.schema
    .alterTable('counters')
    .addColumn('last', 'bigint', (column) => column.notNull().defaultTo(0))
    .execute();
}
