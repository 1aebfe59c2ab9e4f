import { randomInt, randomUUID } from 'node:crypto';
import { type Db, withLock } from '../db/database.ts';
import type { CodeRow } from '../db/schema.ts';
import type { Limit } from '../http/limits.ts';
import type { Secrets } from '../keys/secrets.ts';

type Purpose = CodeRow['purpose'];

/** The lifetime of a code, and how many are valid at once for an address: one more makes the oldest void. */
const LIVES: Record<Purpose, { minutes: number; atOnce: number }> = {
  register: { minutes: 24 * 60, atOnce: 3 }, // one for each registration, since no screen can ask for a code again
  password: { minutes: 15, atOnce: 1 },
  deletion: { minutes: 15, atOnce: 1 },
};
const WRONG_TRIES = 5;

/** Shared by all calls that make this server mail a code. */
export const codeRequests: Limit = { name: 'code requests', ofAccount: 5, fromAddress: 200, minutes: 60 };

/**
 * For guesses at mailed codes, the right ones taken back. Each code is void after a few wrong ones, but whoever keeps
 * asking for codes would get thousands of guesses a day.
 */
export const wrongCodes: Limit = { name: 'wrong codes', ofAccount: 15, fromAddress: 100, minutes: 6 * 60 };

const hashOf = (secrets: Secrets, purpose: Purpose, email: string, code: string) =>
  secrets.hash(`${purpose} ${email} ${code.trim()}`);

/** Held by whatever changes the account or the codes of an address. Inside, use only `tx`. */
export const withEmailLock = <T>(db: Db, email: string, work: (tx: Db) => Promise<T>) =>
  withLock(db, `email ${email}`, work);

/** A new code of six digits, to be mailed to the address. `takeCode` returns `data` for it. */
export async function makeCode(
  { db, secrets }: { db: Db; secrets: Secrets },
  purpose: Purpose,
  email: string,
  data: object = {},
): Promise<string> {
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  const now = Date.now();
  await db.deleteFrom('codes').where('endsAt', '<=', new Date(now).toISOString()).execute();
  await withEmailLock(db, email, async (tx) => {
    const older = await liveCodes(tx, purpose, email);
    for (const { id } of older.slice(LIVES[purpose].atOnce - 1)) {
      await tx.deleteFrom('codes').where('id', '=', id).execute();
    }
    await tx
      .insertInto('codes')
      .values({
        id: randomUUID(),
        purpose,
        email,
        codeHash: hashOf(secrets, purpose, email, code),
        wrongTries: 0,
        createdAt: new Date(now).toISOString(),
        endsAt: new Date(now + LIVES[purpose].minutes * 60_000).toISOString(),
        data: JSON.stringify(data),
      })
      .execute();
  });
  return code;
}

/** The valid codes, newest first. */
export const liveCodes = (db: Db, purpose: Purpose, email: string) =>
  db
    .selectFrom('codes')
    .selectAll()
    .where('email', '=', email)
    .where('purpose', '=', purpose)
    .where('wrongTries', '<', WRONG_TRIES)
    .where('endsAt', '>', new Date().toISOString())
    .orderBy('createdAt', 'desc')
    .execute();

/** Redeems a code and returns its data. A wrong code counts as a failed try of every valid code of the address. */
export async function takeCode(
  tx: Db,
  secrets: Secrets,
  { purpose, email, code }: { purpose: Purpose; email: string; code: string },
): Promise<unknown> {
  const live = await liveCodes(tx, purpose, email);
  const right = live.find(({ codeHash }) => codeHash === hashOf(secrets, purpose, email, code));
  if (right) {
    await tx.deleteFrom('codes').where('id', '=', right.id).execute();
    return JSON.parse(right.data);
  }
  await tx
    .updateTable('codes')
    .set((old) => ({ wrongTries: old('wrongTries', '+', 1) }))
    .where('email', '=', email)
    .where('purpose', '=', purpose)
    .execute();
  return undefined;
}
