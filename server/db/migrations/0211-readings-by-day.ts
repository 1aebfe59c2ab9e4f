import type { Db } from '../database.ts';

/** Figures go by the day; of a year of heart rates only the newest of each day is looked at. */
export async function up(db: Db) {
  await db.schema.dropIndex('readingsByTime').execute();
  await db.schema
    .createIndex('readingsByDay')
    .on('readings')
    .columns(['owner', 'metric', 'day', 'changedAt'])
    .execute();
}
