/*
 * Fills a test database with numbered accounts and one row of points for each, batch by batch.
 */
import type { Db } from '../server/db/database.ts';
import type { AccountRow } from '../server/db/schema.ts';
import { ownerInTest } from '../server/testing/ownerInTest.ts';

const COUNTRIES = ['Turkey', 'Germany', 'Turkey', 'Netherlands', null];
const BATCH_SIZE = 500;

/** Stores "Member 1" to "Member <count>", each with some points. */
export async function createCrowd(db: Db, count: number, fields: Partial<AccountRow> = {}): Promise<void> {
  const now = new Date().toISOString();
  for (let from = 1; from <= count; from += BATCH_SIZE) {
    // The last batch is shorter: a count of 1200 gives batches that start at 1, 501 and 1001 and
    // hold 500, 500 and 200.
    const numbers = Array.from({ length: Math.min(BATCH_SIZE, count - from + 1) }, (_, index) => from + index);
    const accounts = numbers.map((number) => {
      // The company is part of the id, so crowds of two companies do not collide.
      const id = `crowd-${fields.companyId ?? 0}-${number}`;
      return {
        ...{ id, username: id, usernameKey: id, email: `${id}@example.com`, name: `Member ${number}` },
        ...{ role: 'user' as const, status: 'active' as const, createdAt: now, usedAt: now },
        country: COUNTRIES[number % COUNTRIES.length],
        ...fields,
      };
    });
    await db.insertInto('accounts').values(accounts).execute();
    // The index counts within the batch, so points run from 0 to 499 and start at 0 again in the
    // next one.
    const points = accounts.map(({ id }, index) => ({ owner: ownerInTest(id), day: now.slice(0, 10), points: index }));
    await db.insertInto('points').values(points).execute();
  }
}
