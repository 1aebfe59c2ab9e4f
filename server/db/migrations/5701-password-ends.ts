import type { Db } from '../database.ts';

/** Set where a new password has ended the session; else its account was deleted. */
export const up = (db: Db) => db.schema.alterTable('deletedSessions').addColumn('byPassword', 'integer').execute();
