import { sql } from 'kysely';
import { z } from 'zod';
import type { DayKey } from '../../src/shared/days.ts';
import { type Db, withLock } from '../db/database.ts';
import type { RecordRow } from '../db/schema.ts';
import { call, type Owner } from '../http/calls.ts';
import { addDays, dayOf, notAhead, ownDay } from '../http/days.ts';
import { limit } from '../http/shapes.ts';
import { streamRecords } from './streamRecords.ts';

/**
 * A kind of record that phones store here, each row as JSON. A new one needs only such a description. Figures that the
 * database computes or merges, such as readings, have tables of their own.
 */
export interface Family<Row extends object> {
  name: string;
  /** The fields that are kept. */
  row: z.ZodType<Row>;
  /** What makes two saves of an owner the same row. */
  key: (row: Row) => string;
  /** For rows that name the day on which they were made, in `dayKey`: the time that it is the day of. */
  dated?: (row: Row) => string;
  /** The row's own time: lists of a day go by it, and all lists are newest first. `now` is the time of arrival. */
  at: (row: Row, now: string) => string;
  /**
   * What a second save of the row does: nothing, replace it, or replace it unless the stored one is newer. With `merge`
   * the older and the newer one become one row instead.
   */
  again: 'keeps the first' | 'replaces' | { newest: (row: Row) => string; merge?: (older: Row, newer: Row) => Row };
}

const names = new Set<string>();

/** Its rows are told from others by its name alone. */
export function family<Row extends object>(description: Family<Row>) {
  if (names.has(description.name)) throw new Error(`Two families are named ${description.name}`);
  names.add(description.name);
  return description;
}

/** Stores a row and returns whether that changed anything. */
export async function saveRecord<Row extends object>(
  db: Db,
  { name, key, at, again, dated }: Family<Row>,
  { owner, row, now }: { owner: Owner; row: Row; now: string },
): Promise<boolean> {
  const day = dated && { dayKey: ownDay({ ...row, time: dated(row) }) };
  const sent: RecordRow = {
    owner,
    family: name,
    key: key(row),
    at: at(row, now),
    changedAt: typeof again === 'object' ? notAhead(again.newest(row), now) : now,
    data: JSON.stringify({ ...row, ...day }),
  };
  if (typeof again === 'string') return write(db, sent, again);
  const { merge } = again;
  if (!merge) return write(db, sent, 'unless older');
  return withLock(db, `${name} of ${owner}`, async (tx) => {
    const stored = await find(tx, sent);
    if (!stored) return write(tx, sent, 'replaces');
    const [older, newer] = sent.changedAt < stored.changedAt ? [sent, stored] : [stored, sent];
    const merged = JSON.stringify(merge(JSON.parse(older.data), JSON.parse(newer.data)));
    return merged !== stored.data && write(tx, { ...sent, changedAt: newer.changedAt, data: merged }, 'replaces');
  });
}

const AGAIN = {
  'keeps the first': sql`do nothing`,
  replaces: sql`do update set at = excluded.at, "changedAt" = excluded."changedAt", data = excluded.data`,
  'unless older': sql`do update set at = excluded.at, "changedAt" = excluded."changedAt", data = excluded.data
    where records."changedAt" <= excluded."changedAt"`,
};

/**
 * Raw SQL, because most requests are saves, and Kysely takes longer to build the statement than the database to run it.
 */
async function write(db: Db, { owner, family, key, at, changedAt, data }: RecordRow, again: keyof typeof AGAIN) {
  const { numAffectedRows } = await sql`
    insert into records (owner, family, key, at, "changedAt", data)
    values (${owner}, ${family}, ${key}, ${at}, ${changedAt}, ${data})
    on conflict (owner, family, key) ${AGAIN[again]}`.execute(db);
  return numAffectedRows === 1n;
}

const find = (db: Db, { owner, family, key }: Pick<RecordRow, 'owner' | 'family' | 'key'>) =>
  db
    .selectFrom('records')
    .select(['changedAt', 'data'])
    .where('owner', '=', owner)
    .where('family', '=', family)
    .where('key', '=', key)
    .executeTakeFirst();

/** One row by its key, as the phone gets it. */
export async function findRecord<Row extends object>(db: Db, { name }: Family<Row>, owner: string, key: string) {
  const found = await find(db, { owner, family: name, key });
  return found && toRow<Row>(found.data, owner);
}

const toRow = <Row>(data: string, owner: string): Row & { userId: string } => ({ ...JSON.parse(data), userId: owner });

/** No list is longer: decades of weighings or walks, or a year of 50 meals a day. */
export const MOST_ROWS = 20_000;

interface Span {
  /** Rows from this time on. */
  from?: string;
  /** Rows before this time. */
  before?: string;
  /** The newest so many. */
  limit?: number;
}

/** An owner's rows, newest first, as the phone gets them. */
export async function listRecords<Row extends object>(
  db: Db,
  { name }: Family<Row>,
  owner: string,
  { from = '0000', before = '9999', limit = MOST_ROWS }: Span = {},
): Promise<(Row & { userId: string })[]> {
  const found = await db
    .selectFrom('records')
    .select('data')
    .where('owner', '=', owner)
    .where('family', '=', name)
    .where('at', '>=', from)
    .where('at', '<', before)
    .orderBy('at', 'desc')
    .orderBy('key', 'desc')
    .limit(limit)
    .execute();
  return found.map(({ data }) => toRow(data, owner));
}

/** The day of a row. One from before rows named theirs goes by the zone of the asking phone. */
export const dayOfRow = (row: { dayKey?: DayKey; createdAt: string }, zone: string) =>
  row.dayKey ?? dayOf(row.createdAt, zone);

/** Nobody has more meals in a week. Weeks are read of many friends at once, and 20,000 rows of each take seconds. */
const MOST_ROWS_A_WEEK = 2000;

/** An owner's rows of these days, newest first. */
export async function listDays<Row extends { dayKey?: DayKey; createdAt: string }>(
  db: Db,
  family: Family<Row>,
  { owner, from, to, zone }: { owner: string; from: DayKey; to: DayKey; zone: string },
) {
  // No zone is more than a day away from another one.
  const limit = from < addDays(to, -6) ? MOST_ROWS : MOST_ROWS_A_WEEK;
  const rows = await listRecords(db, family, owner, { from: addDays(from, -1), before: addDays(to, 2), limit });
  return rows.filter((row) => dayOfRow(row, zone) >= from && dayOfRow(row, zone) <= to);
}

/** The stored rows of several users, with their names: for what friends see of each other. */
export const recordsOf = (db: Db, owners: string[], ...families: Pick<Family<never>, 'name'>[]) =>
  db
    .selectFrom('records')
    .innerJoin('accounts', 'accounts.id', 'records.owner')
    .select(['owner', 'name', 'family', 'key', 'data'])
    .where('owner', 'in', owners)
    .where(
      'family',
      'in',
      families.map(({ name }) => name),
    );

type Path = `/${string}`;

/** The call by which phones save rows of a family. */
export const saveCall = <Row extends object>(path: Path, family: Family<Row>) =>
  call(`POST ${path}`, {
    session: 'user',
    queued: true,
    body: family.row,
    answer: async ({ db, owner, body, now }) => {
      await saveRecord(db, family, { owner, row: body, now });
      return { success: true };
    },
  });

const noEntries = { success: true, entries: [] };

/** The call that lists a family: every row, or at most the newest so many. */
export const listCall = <Row extends object>(path: Path, family: Family<Row>, most = MOST_ROWS) =>
  call(`GET ${path}`, {
    session: 'user',
    demo: noEntries,
    query: z.object({ limit: limit(most) }),
    answer: ({ db, owner, query }) => streamRecords(db, { owner, family: family.name, limit: query.limit }),
  });
