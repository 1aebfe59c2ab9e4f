import { Readable } from 'node:stream';
import { setImmediate } from 'node:timers/promises';
import { sql } from 'kysely';
import type { Db } from '../db/database.ts';

const PAGE_BYTES = 1024 * 1024;
const PAGE_ROWS = 500;

interface List {
  owner: string;
  family: string;
  limit: number;
}

/**
 * The reply `{ success, entries }` with an owner's newest rows. Walks and nights can add up to the whole storage budget,
 * so the reply is streamed in pages: it holds neither much memory nor the event loop.
 */
export async function streamRecords(db: Db, { owner, family, limit }: List): Promise<Readable> {
  const rows = db.selectFrom('records').where('owner', '=', owner).where('family', '=', family);
  const sizes = await rows
    .select(['key', sql<number>`octet_length(data)`.as('bytes')])
    .orderBy('at', 'desc')
    .orderBy('key', 'desc')
    .limit(limit)
    .execute();

  async function* json() {
    yield '{"success":true,"entries":[';
    let separator = '';
    for (const keys of pagesOf(sizes)) {
      const found = await rows.select(['key', 'data']).where('key', 'in', keys).execute();
      const byKey = new Map(found.map(({ key, data }) => [key, { ...JSON.parse(data), userId: owner }]));
      const entries = keys.flatMap((key) => byKey.get(key) ?? []); // a row may have been removed meanwhile
      if (entries.length === 0) continue;
      yield separator + JSON.stringify(entries).slice(1, -1);
      separator = ',';
      await setImmediate();
    }
    yield ']}';
  }
  return Readable.from(json(), { objectMode: false });
}

function* pagesOf(rows: { key: string; bytes: number }[]) {
  let page: string[] = [];
  let size = 0;
  for (const { key, bytes } of rows) {
    page.push(key);
    size += bytes;
    if (size < PAGE_BYTES && page.length < PAGE_ROWS) continue;
    yield page;
    page = [];
    size = 0;
  }
  if (page.length > 0) yield page;
}
