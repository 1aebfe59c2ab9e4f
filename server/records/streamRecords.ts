import { Readable } from 'node:stream';
import { sql } from 'kysely';
import type { Db } from '../db/database.ts';
import { pause } from '../turns.ts';

const PAGE_BYTES = 1024 * 1024;
const PAGE_ROWS = 500;

interface List {
  owner: string;
  family: string;
  limit: number;
}

/**
 * An owner's newest rows in pages. Walks, nights and quizzes can add up to the whole storage budget: read like this, they
 * hold neither much memory nor the event loop.
 */
export async function readPages<Row>(db: Db, { owner, family, limit }: List): Promise<AsyncGenerator<Row[]>> {
  const rows = db.selectFrom('records').where('owner', '=', owner).where('family', '=', family);
  const sizes = await rows
    .select(['key', sql<number>`octet_length(data)`.as('bytes')])
    .orderBy('at', 'desc')
    .orderBy('key', 'desc')
    .limit(limit)
    .execute();

  async function* pages() {
    for (const keys of pagesOf(sizes)) {
      const found = await rows.select(['key', 'data']).where('key', 'in', keys).execute();
      const byKey = new Map(found.map(({ key, data }) => [key, { ...JSON.parse(data), userId: owner }]));
      yield keys.flatMap((key) => byKey.get(key) ?? []); // a row may have been removed meanwhile
      await pause(owner);
    }
  }
  return pages();
}

/** The reply `{ success, entries }` with an owner's newest rows, streamed. */
export async function streamRecords(db: Db, list: List): Promise<Readable> {
  const pages = await readPages(db, list);
  async function* json() {
    yield '{"success":true,"entries":[';
    let separator = '';
    for await (const entries of pages) {
      if (entries.length === 0) continue;
      yield separator + JSON.stringify(entries).slice(1, -1);
      separator = ',';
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
