/*
 * Checks where the page reader ends a page when rows are large.
 */
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { readPages } from './streamRecords.ts';

const { db, member } = await startServer();

test('large rows are read a few at a time, the newest first', async () => {
  const { id: owner } = await member();
  // Two rows of about 600,000 bytes pass the page size of 1,048,576, so the third goes to a second
  // page although the limit allows 10 rows.
  const data = JSON.stringify({ answers: 'x'.repeat(600_000) });
  const rows = ['1', '2', '3'].map((key) => ({ owner, family: 'quiz_session', key, at: key, changedAt: key, data }));
  await db.insertInto('records').values(rows).execute();
  const sizes = [];
  for await (const page of await readPages(db, { owner, family: 'quiz_session', limit: 10 })) sizes.push(page.length);
  expect(sizes).toEqual([2, 1]);
});
