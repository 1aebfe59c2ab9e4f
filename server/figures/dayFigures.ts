import { sql } from 'kysely';
import { SCORE_CARD, takesHighestSource } from '../../src/shared/dayFigure.ts';
import type { DayKey } from '../../src/shared/days.ts';
import { MIN_NIGHT_HOURS } from '../../src/shared/sleepNight.ts';
import type { Db } from '../db/database.ts';
import { meals, removedMeals } from '../records/meals.ts';
import { dayOfRow, listDays } from '../records/ownedRecords.ts';
import type { Figure, Metric } from './readings.ts';

export interface Days {
  owner: string;
  /** First and last day. */
  from: DayKey;
  to: DayKey;
  /** The time zone of the caller. */
  zone: string;
}

/**
 * A user's figure of each day that has one. Every call that reports on days uses this, so that all screens agree: the
 * newest reading counts, for steps and score that of the highest source. Calories are what the day's meals add up to:
 * a phone's reading knows only the meals that the phone knew, so it counts for days without any.
 */
export async function dayFigures(db: Db, metric: Figure, days: Days): Promise<Map<string, number>> {
  const figures = await readFigures(db, metric, days);
  if (metric !== 'calories') return figures;
  return new Map([...figures, ...(await addUpMeals(db, days))]);
}

export const figureOf = async (db: Db, metric: Metric, { day, ...days }: Omit<Days, 'from' | 'to'> & { day: DayKey }) =>
  (await dayFigures(db, metric, { ...days, from: day, to: day })).get(day);

/** One day's figure of every account of a company, by owner, in one query. The rule is that of `dayFigures`. */
export async function companyFigures(db: Db, metric: Exclude<Metric, 'calories'>, companyId: string, day: DayKey) {
  const readings = await db
    .selectFrom('readings')
    .select(['owner', 'value'])
    .where('owner', 'in', db.selectFrom('accounts').select('id').where('companyId', '=', companyId))
    .where('metric', '=', metric)
    .where('day', '=', day)
    .where('source', '<>', 'jump_game')
    .$if(metric === 'sleep', (sleep) => sleep.where('value', '>=', MIN_NIGHT_HOURS))
    .orderBy(takesHighestSource(metric) ? 'value' : 'changedAt') // the last one stays in the map
    .execute();
  return new Map(readings.map(({ owner, value }) => [owner, value]));
}

async function readFigures(db: Db, metric: Figure, { owner, from, to }: Days) {
  const isOwn =
    metric === 'score_card'
      ? sql`owner = ${owner} and metric = 'score' and source = ${SCORE_CARD}`
      : sql`owner = ${owner} and metric = ${metric}`;
  // Not the jumps and the calories they burnt, nor a try-out of the sleep recorder.
  const isCounted = sql`source <> 'jump_game' and (metric <> 'sleep' or value >= ${MIN_NIGHT_HOURS})`;
  const highest = sql`
    select day, max(value) as value from readings
    where ${isOwn} and day between ${from} and ${to} and ${isCounted} group by day`;
  // A loose index scan: it jumps from day to day and skips the hundreds of heart rates that each can have.
  const newest = sql`
    with recursive days (day) as (
      select max(day) from readings where ${isOwn} and day <= ${to}
      union all
      select (select max(day) from readings where ${isOwn} and day < days.day) from days where days.day >= ${from}
    )
    select day, (
      select value from readings where ${isOwn} and day = days.day and ${isCounted} order by "changedAt" desc limit 1
    ) as value from days where day >= ${from}`;
  const { rows } = await (takesHighestSource(metric) ? highest : newest).execute(db);
  const figures = rows as { day: string; value: number | null }[];
  return new Map(figures.flatMap(({ day, value }): [string, number][] => (value === null ? [] : [[day, value]])));
}

/** A day whose meals were all removed has 0. */
async function addUpMeals(db: Db, days: Days) {
  const removed = await listDays(db, removedMeals, days);
  const sums = new Map(removed.map((meal) => [dayOfRow(meal, days.zone), 0]));
  for (const meal of await listDays(db, meals, days)) {
    const day = dayOfRow(meal, days.zone);
    sums.set(day, (sums.get(day) ?? 0) + Math.max(0, meal.calories));
  }
  return sums;
}
