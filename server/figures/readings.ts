import { sql } from 'kysely';
import { z } from 'zod';
import { DEVICE_STEPS } from '../../src/shared/dayFigure.ts';
import type { DayKey } from '../../src/shared/days.ts';
import { mergeGlasses, totalGlasses } from '../../src/shared/glassCounts.ts';
import { type Db, withLock } from '../db/database.ts';
import { call, type Owner } from '../http/calls.ts';
import { addDays, dayOf, notAhead, ownDay } from '../http/days.ts';
import { malformed } from '../http/refusals.ts';
import { dayOfMaking, id, label, limit, maybe, number, text, time } from '../http/shapes.ts';

export const metric = z.enum(['steps', 'water', 'calories', 'sleep', 'heart_rate', 'score', 'distance_km']);
export type Metric = z.output<typeof metric>;
/** What a day has one of. */
export type Figure = Metric | 'score_card';

/** How many glasses each of the owner's phones has added and taken away. Every object has a "constructor" already. */
const phoneId = z.string().regex(/^(?!constructor$)[a-z\d-]{1,50}$/);
const MOST_PHONES = 50;
const glasses = z
  .custom<object>((counts) => typeof counts === 'object' && Object.keys(counts ?? {}).length <= MOST_PHONES)
  .pipe(z.record(phoneId, z.tuple([number.min(0), number.min(0)])));

const reading = z
  .object({
    id,
    metric,
    value: number,
    unit: label,
    source: maybe(text).transform((source = '') => source.slice(0, 200)), // it can hold the name of a food
    recordedAt: time,
    dayKey: dayOfMaking,
    glasses: maybe(glasses),
  })
  .refine(({ metric, value }) => {
    if (metric === 'heart_rate') return value >= 25 && value <= 240;
    return value >= 0 || metric === 'score';
  });
export type Reading = z.output<typeof reading>;

interface Arrival {
  owner: Owner;
  row: Reading;
  zone: string;
  now: string;
}

/**
 * Stores a reading. It is the figure of the whole day, so it replaces the one that its source sent earlier that day,
 * unless that is newer. Heart rates are all kept.
 */
function saveReading(db: Db, arrival: Arrival): Promise<void> {
  const { owner, row, zone } = arrival;
  const day = ownDay({ ...row, time: row.recordedAt }) ?? dayOf(row.recordedAt, zone);
  if (!row.glasses) return write(db, arrival, day);
  return withLock(db, `glasses of ${owner}`, async (tx) => write(tx, await withOtherGlasses(tx, arrival, day), day));
}

/** The reading with the glasses that the owner's other phones have counted that day. */
async function withOtherGlasses(db: Db, arrival: Arrival, day: DayKey): Promise<Arrival> {
  const { owner, row } = arrival;
  const near = await db
    .selectFrom('readings')
    .select(['id', 'slot', 'glasses', 'recordedAt'])
    .where('owner', '=', owner)
    .where('metric', '=', row.metric)
    .where('source', '=', row.source)
    .where('slot', '>=', addDays(day, -2))
    .where('slot', '<=', addDays(day, 2))
    .execute();
  const stored = near.find(({ id }) => id === row.id) ?? near.find(({ slot }) => slot === day);
  const glasses = mergeGlasses(JSON.parse(stored?.glasses ?? '{}'), row.glasses ?? {});
  if (Object.keys(glasses).length > MOST_PHONES) throw malformed();
  const [, recordedAt = row.recordedAt] = [stored?.recordedAt ?? '', row.recordedAt].sort();
  return { ...arrival, row: { ...row, glasses, value: totalGlasses(glasses), recordedAt } };
}

/**
 * Raw SQL, because phones send hundreds of readings at once, and Kysely takes longer to build the statement than the
 * database to run it.
 */
async function write(db: Db, { owner, row, now }: Arrival, day: DayKey): Promise<void> {
  const { id, metric, source, value, unit, recordedAt } = row;
  // A reading that comes again stays on its day, even if the phone has travelled to another one meanwhile.
  const filed = sql`coalesce((
    select day from readings where owner = ${owner} and metric = ${metric} and source = ${source}
      and slot between ${addDays(day, -2)} and ${addDays(day, 2)} and id = ${id}
    order by slot desc limit 1
  ), ${day})`;
  const isHeartRate = metric === 'heart_rate';
  const hasChanged =
    source === DEVICE_STEPS ? sql`readings.value <= excluded.value` : sql`readings."changedAt" <= excluded."changedAt"`;
  await sql`
    insert into readings (owner, metric, source, slot, day, id, value, unit, "recordedAt", "changedAt", glasses)
    values (
      ${owner}, ${metric}, ${source}, ${isHeartRate ? recordedAt : filed}, ${isHeartRate ? day : filed},
      ${id}, ${value}, ${unit}, ${recordedAt}, ${notAhead(recordedAt, now)},
      ${row.glasses ? JSON.stringify(row.glasses) : null}
    )
    on conflict (owner, metric, source, slot) do update set
      id = excluded.id, value = excluded.value, unit = excluded.unit,
      "recordedAt" = excluded."recordedAt", "changedAt" = excluded."changedAt", glasses = excluded.glasses
    where ${hasChanged}`.execute(db);
}

/** An owner's readings from a time on, the newest so many, newest first. */
export async function listReadings(
  db: Db,
  { owner, metric, from, limit }: { owner: string; metric: Metric; from: string; limit: number },
) {
  const found = await db
    .selectFrom('readings')
    .select(['id', 'owner as userId', 'value', 'unit', 'source', 'recordedAt', 'day as dayKey', 'glasses'])
    .where('owner', '=', owner)
    .where('metric', '=', metric)
    .where('day', '>=', addDays(from.slice(0, 10), -1)) // the index goes by day, and no zone is a day away from UTC
    .where('changedAt', '>=', from)
    .orderBy('day', 'desc')
    .orderBy('changedAt', 'desc')
    .limit(limit)
    .execute();
  return found.map((row) => ({ ...row, glasses: row.glasses ? JSON.parse(row.glasses) : undefined }));
}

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
