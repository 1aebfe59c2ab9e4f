import type { Db } from '../db/database.ts';
import { Refusal } from '../http/refusals.ts';

const TIMEOUT_MS = 10_000;
const MAX_REPLY_BYTES = 4 * 1024 * 1024;

/** For the log, which shows the codes of errors, but no messages: that of a failed request can hold the address. */
export const errorWithCode = (code: string) => Object.assign(new Error(code), { code });

/** What the log may tell of a failed request, such as "HTTP 401", "ECONNREFUSED" or "TimeoutError". */
export function codeOf(error: unknown): string {
  const { name, code, cause } = error as Error & { code?: unknown; cause?: { code?: unknown } };
  const known = cause?.code ?? code; // `fetch` wraps the error of the network
  return typeof known === 'string' ? known : name;
}

/** The text of a successful reply from outside. A larger one is given up on the way, before it fills the memory. */
export async function readReply({ ok, status, body }: Response): Promise<string> {
  if (!ok) throw errorWithCode(`HTTP ${status}`);
  const chunks: Uint8Array[] = [];
  let bytes = 0;
  for await (const chunk of body ?? []) {
    bytes += chunk.length;
    if (bytes > MAX_REPLY_BYTES) throw errorWithCode('too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}

/** The JSON reply of an outside service; undefined for a 404. */
export async function askOutside(address: URL, userAgent = 'Velmora'): Promise<unknown> {
  const headers = { Accept: 'application/json', 'User-Agent': userAgent };
  try {
    const response = await fetch(address, { headers, signal: AbortSignal.timeout(TIMEOUT_MS) });
    if (response.status === 404) return undefined;
    return JSON.parse(await readReply(response));
  } catch (error) {
    throw new Refusal(502, 'app.server.outsideAway', { code: codeOf(error) });
  }
}

export const withQuery = (address: string, query: Record<string, string>) => {
  const url = new URL(address);
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
  return url;
};

/** All texts of the app in all languages are fewer. Strangers could fill the disk with texts of their own. */
const MOST_REPLIES = 200_000;

/** Caches the reply in the database for `days`, unless `most` others last longer. */
export async function askOnce(
  db: Db,
  question: string,
  ask: () => Promise<{ reply: unknown; days: number }>,
  most = MOST_REPLIES,
) {
  const now = new Date().toISOString();
  const known = await db
    .selectFrom('outsideReplies')
    .select('reply')
    .where('question', '=', question)
    .where('endsAt', '>', now)
    .executeTakeFirst();
  if (known) return JSON.parse(known.reply);

  const { reply, days } = await ask();
  const kept = {
    reply: JSON.stringify(reply),
    endsAt: new Date(Date.now() + days * 24 * 60 * 60 * 1000).toISOString(),
  };
  await db.deleteFrom('outsideReplies').where('endsAt', '<=', now).execute();
  await db
    .insertInto('outsideReplies')
    .values({ ...kept, question })
    .onConflict((same) => same.column('question').doUpdateSet(kept))
    .execute();
  const tooMany = db.selectFrom('outsideReplies').select('endsAt').orderBy('endsAt', 'desc').limit(1).offset(most);
  await db.deleteFrom('outsideReplies').where('endsAt', '<=', tooMany).execute();
  return reply;
}
