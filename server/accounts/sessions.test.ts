import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { endSession, endSessionsOf, findSession, openSession } from './sessions.ts';

const { db, member } = await startServer();
const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString();

test('a session lasts 180 days from its last use, and its token is not stored', async () => {
  const { id, token } = await member();
  const used = (usedAt: string) => db.updateTable('sessions').set({ usedAt }).where('accountId', '=', id).execute();

  await used(daysAgo(179));
  expect(await findSession(db, token)).toMatchObject({ id, role: 'user' });
  const stored = await db.selectFrom('sessions').selectAll().where('accountId', '=', id).executeTakeFirstOrThrow();
  expect(stored.usedAt > daysAgo(1)).toBe(true);
  expect(JSON.stringify(stored)).not.toContain(token);

  await used(daysAgo(181));
  expect(await findSession(db, token)).toBeUndefined();
});

test('an account can end one session, or all but the one in use', async () => {
  const { id, token } = await member();
  const [second, third] = [await openSession(db, id), await openSession(db, id)];
  const alive = async () =>
    (await Promise.all([token, second, third].map((each) => findSession(db, each)))).map(Boolean);

  await endSession(db, second);
  expect(await alive()).toEqual([true, false, true]);
  await endSessionsOf(db, id, third);
  expect(await alive()).toEqual([false, false, true]);
});
