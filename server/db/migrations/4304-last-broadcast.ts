import type { Db } from '../database.ts';

export const up = (db: Db) => db.schema.alterTable('pushTokens').addColumn('lastBroadcast', 'text').execute();
