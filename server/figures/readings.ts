import { z } from 'zod';
import { call } from '../calls.ts';
import { addDays, dayOf, notAhead } from '../days.ts';
import type { Db } from '../db/database.ts';
import { id, limit, maybe, number, text, time } from '../shapes.ts';

export const metric = z.enum(['steps', 'water', 'calories', 'sleep', 'heart_rate', 'score', 'distance_km']);
export type Metric = z.output<typeof metric>;

const reading = z
  .object({
    id,
    metric,
    value: number,
    unit: text,
    source: maybe(text).transform((source = '') => source.slice(0, 200)), // it can hold the name of a food
    recordedAt: time,
  })
  .refine(({ metric, value }) => {
    if (metric === 'heart_rate') return value >= 25 && value <= 240;
    return value >= 0 || metric === 'score';
  });
export type Reading = z.output<typeof reading>;

/**
 * Keeps a reading in place of what its source gave earlier that day, unless that is newer: it is the figure of the whole
 * day and never adds up. Heart rates are kept one by one.
 */
export async function saveReading(
  db: Db,
  { owner, row, zone, now }: { owner: string; row: Reading; zone: string; now: string },
): Promise<void> {
  const changedAt = notAhead(row.recordedAt, now);
  const day = dayOf(changedAt, zone);
  await db
    .insertInto('readings')
    .values((value) => {
      // A reading that comes again stays on its day, even if the phone has travelled to another one meanwhile.
      const known = value
        .selectFrom('readings')
        .select('day')
        .where('owner', '=', owner)
        .where('metric', '=', row.metric)
        .where('source', '=', row.source)
        .where('slot', '>=', addDays(day, -2))
        .where('slot', '<=', addDays(day, 2))
        .where('id', '=', row.id);
      const filed = value.fn.coalesce(known, value.val(day));
      const isHeartRate = row.metric === 'heart_rate';
      return { ...row, owner, changedAt, day: isHeartRate ? day : filed, slot: isHeartRate ? row.recordedAt : filed };
    })
    .onConflict((stored) =>
      stored
        .columns(['owner', 'metric', 'source', 'slot'])
        .doUpdateSet((sent) => ({
          id: sent.ref('excluded.id'),
          value: sent.ref('excluded.value'),
          unit: sent.ref('excluded.unit'),
          recordedAt: sent.ref('excluded.recordedAt'),
          changedAt: sent.ref('excluded.changedAt'),
        }))
        .whereRef('readings.changedAt', '<=', 'excluded.changedAt'),
    )
    .execute();
}

/** An owner's readings from a time on, the newest so many, newest first. */
export const listReadings = (
  db: Db,
  { owner, metric, from, limit }: { owner: string; metric: Metric; from: string; limit: number },
) =>
  db
    .selectFrom('readings')
    .select(['id', 'owner as userId', 'value', 'unit', 'source', 'recordedAt'])
    .where('owner', '=', owner)
    .where('metric', '=', metric)
    .where('changedAt', '>=', from)
    .orderBy('changedAt', 'desc')
    .limit(limit)
    .execute();

const HOUR = 60 * 60 * 1000;

export const readingCalls = [
  call('POST /endpoints/health_metric.php?action=upsert', {
    session: 'user',
    queued: true,
    body: reading,
    answer: async ({ db, owner, body, zone, now }) => {
      await saveReading(db, { owner, row: body, zone, now });
      return { success: true };
    },
  }),

  call('GET /endpoints/health_metric.php?action=list', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({
      metric,
      hours: z.coerce
        .number()
        .positive()
        .max(24 * 366),
      limit: limit(400),
    }),
    answer: async ({ db, owner, query, now }) => {
      const from = new Date(Date.parse(now) - query.hours * HOUR).toISOString();
      return { success: true, entries: await listReadings(db, { owner, ...query, from }) };
    },
  }),
];
