import type { Db } from '../database.ts';

/** Members' totals are added up from the index: the rows of one member lie far apart, as they came day by day. */
export const up = (db: Db) =>
  db.schema.createIndex('pointsOfOwner').on('points').columns(['owner', 'day', 'points']).execute();
