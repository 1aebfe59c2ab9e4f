import type { Db } from '../database.ts';

/** Wrong codes are counted for each network, so that a stranger cannot void the owner's code. */
export async function up(db: Db) {
  await db.schema.alterTable('codes').dropColumn('wrongTries').execute();
  for (const [name, initial] of [
    ['wrongTries', '{}'],
    ['requestedBy', ''],
  ] as const) {
    await db.schema
      .alterTable('codes')
      .addColumn(name, 'text', (column) => column.notNull().defaultTo(initial))
      .execute();
  }
}
