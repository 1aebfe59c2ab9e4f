import { addDays, boundsOfDay, dayOf } from '../days.ts';
import type { Db } from '../db/database.ts';
import { meals } from '../records/meals.ts';
import { listRecords } from '../records/ownedRecords.ts';
import type { Metric } from './readings.ts';

export interface Days {
  owner: string;
  /** First and last day. */
  from: string;
  to: string;
  /** The zone of whoever asks. */
  zone: string;
}

/**
 * A user's figure of each day that has one. Everything that tells how a day went takes it from here, so that all screens
 * agree: the newest reading counts, of steps the highest source, and without a word about calories the meals add up.
 */
export async function dayFigures(db: Db, metric: Metric, days: Days): Promise<Map<string, number>> {
  const figures = await readFigures(db, metric, days);
  if (metric !== 'calories') return figures;
  return new Map([...(await addUpMeals(db, days)), ...figures]);
}

export const figureOf = async (db: Db, metric: Metric, { day, ...days }: Omit<Days, 'from' | 'to'> & { day: string }) =>
  (await dayFigures(db, metric, { ...days, from: day, to: day })).get(day);

async function readFigures(db: Db, metric: Metric, { owner, from, to }: Days) {
  const readings = db
    .selectFrom('readings')
    .where('owner', '=', owner)
    .where('metric', '=', metric)
    // The index goes by time: no zone is a day away from UTC, and no clock that is believed more than a day ahead.
    .where('readings.changedAt', '>=', addDays(from, -2))
    .where('readings.changedAt', '<', addDays(to, 2))
    .where('readings.day', '>=', from)
    .where('readings.day', '<=', to)
    .where('source', '!=', 'jump_game'); // jumps and the calories they burnt
  const newest = readings.select(({ fn }) => ['day', fn.max('changedAt').as('changedAt')]).groupBy('day');
  const counted =
    metric === 'steps'
      ? readings.select(({ fn }) => ['day', fn.max('value').as('value')]).groupBy('day')
      : readings
          .innerJoin(newest.as('newest'), (join) =>
            join.onRef('newest.day', '=', 'readings.day').onRef('newest.changedAt', '=', 'readings.changedAt'),
          )
          .select(['readings.day', 'value']);
  return new Map((await counted.execute()).map(({ day, value }) => [day, value]));
}

/** Meals and drinks have no day of their own: they count on that of whoever asks. */
async function addUpMeals(db: Db, { owner, from, to, zone }: Days) {
  const sums = new Map<string, number>();
  const span = { from: boundsOfDay(from, zone).from, before: boundsOfDay(to, zone).before };
  for (const { createdAt, calories } of await listRecords(db, meals, owner, span)) {
    const day = dayOf(createdAt, zone);
    sums.set(day, (sums.get(day) ?? 0) + Math.max(0, calories));
  }
  return sums;
}
