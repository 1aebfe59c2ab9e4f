import { sql } from 'kysely';
import { BoundedCache } from '../boundedCache.ts';
import { Refusal } from '../http/refusals.ts';
import type { Db } from './database.ts';
import type { OwnedTable, Schema } from './schema.ts';

/** The tables that an account can fill: the column with its id, and the texts that vary in size. */
const TABLES: {
  [Table in Exclude<OwnedTable, 'points' | 'pushTokens'>]: {
    account: keyof Schema[Table];
    texts: (keyof Schema[Table])[];
  };
} = {
  records: { account: 'owner', texts: ['key', 'data'] },
  readings: { account: 'owner', texts: ['id', 'source', 'unit', 'glasses'] },
  challenges: { account: 'creator', texts: ['id', 'title', 'activityType'] },
  challengers: { account: 'creator', texts: ['challenge'] },
  feedLikes: { account: 'member', texts: ['key'] },
  feedComments: { account: 'member', texts: ['key', 'comment'] },
  foods: { account: 'contributor', texts: ['data'] },
};
/** What else a member leaves here, by the column with the account's id. */
const TRACES: { [Table in keyof Schema]?: keyof Schema[Table] } = {
  points: 'owner',
  friendLinks: 'owner',
  challengers: 'member',
  donations: 'donor',
};

/** Rows that no member has recorded: what they think of the app, and what it works out by itself. */
const NO_RECORDS = {
  records: sql`family in ('exit_rating', 'recommended_calorie_goal')`,
  readings: sql`metric = 'score'`,
};

/** Whether the account has any record. All columns that are asked for lead an index. */
export async function hasRecords(db: Db, id: string): Promise<boolean> {
  const columns = [
    ...Object.entries(TABLES).map(([table, { account }]) => [table, account]),
    ...Object.entries(TRACES),
  ];
  const any = columns.map(([table = '', column = '']) => {
    const isNone = NO_RECORDS[table as keyof typeof NO_RECORDS] ?? sql`1 = 0`;
    return sql`exists (select 1 from ${sql.id(table)} where ${sql.id(column)} = ${id} and not (${isNone}))`;
  });
  const { rows } = await sql<{ found: boolean | number }>`select ${sql.join(any, sql` or `)} as found`.execute(db);
  return Boolean(rows[0]?.found);
}

/** Stands for the other columns of a row and its index entries. */
const ROW_BYTES = 100;
/** After this time an account is measured again: other processes write too. */
const VALID_MS = 10 * 60 * 1000;
const MOST_ACCOUNTS = 10_000;

async function measure(db: Db, id: string): Promise<number> {
  const sums = Object.entries(TABLES).map(([table, { account, texts }]) => {
    const sizes = texts.map((column) => sql`coalesce(octet_length(${sql.id(column)}), 0)`);
    return sql`(select coalesce(sum(${sql.join([sql.lit(ROW_BYTES), ...sizes], sql` + `)}), 0)
      from ${sql.id(table)} where ${sql.id(account)} = ${id})`;
  });
  const { rows } = await sql<{ bytes: number }>`select ${sql.join(sums, sql` + `)} as bytes`.execute(db);
  return rows[0]?.bytes ?? 0;
}

/** In bytes. `written` and `pending` overestimate, since a write may replace a row or repeat one. */
interface Usage {
  stored: number;
  written: number;
  pending: number;
  measuredAt: number;
  measuring?: Promise<void>;
}

export type WithinBudget = ReturnType<typeof storageBudget>;

/**
 * Runs an account's writes as long as it stores less than `budget` bytes. Measuring at each write would be slow, so the
 * writes are added up in between; an account is only refused after a measurement.
 */
export function storageBudget(db: Db, budget: number) {
  const usages = new BoundedCache<string, Usage>(MOST_ACCOUNTS);
  const isFull = ({ stored, written, pending }: Usage) => stored + written + pending >= budget;
  const isStale = (usage: Usage) =>
    Date.now() - usage.measuredAt > VALID_MS || usage.written > (isFull(usage) ? 0 : budget / 16);

  async function refresh(id: string, usage: Usage) {
    const { written } = usage;
    usage.stored = await measure(db, id);
    usage.written -= written;
    usage.measuredAt = Date.now();
  }

  return async <T>(id: string, body: unknown, write: () => T | Promise<T>): Promise<T> => {
    const usage = usages.get(id) ?? { stored: 0, written: 0, pending: 0, measuredAt: 0 };
    usages.set(id, usage);
    if (isStale(usage)) {
      usage.measuring ??= refresh(id, usage).finally(() => {
        usage.measuring = undefined;
      });
      await usage.measuring;
    }
    // A 5xx keeps the write in the phone's queue.
    if (isFull(usage)) throw new Refusal(507, 'app.server.storageFull');
    const bytes = ROW_BYTES + Buffer.byteLength(JSON.stringify(body ?? ''));
    usage.pending += bytes;
    try {
      return await write();
    } finally {
      usage.pending -= bytes;
      usage.written += bytes;
    }
  };
}
