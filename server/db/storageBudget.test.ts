import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer({ storageBudgetMb: 3 });
type Member = Awaited<ReturnType<typeof server.member>>;
const now = new Date().toISOString();

/** About 400 kB. */
const heartSamples = Array(10_000).fill({ time: now, bpm: 90 });
const saveWalk = ({ post }: Member, id: string) =>
  post('/endpoints/walk_history.php?action=save', { id, tarih: now, adim: 1, mesafe: 1, sure: 1, heartSamples });

test('an account stops at its budget, also in a burst, and still reads all it has stored', async () => {
  const [greedy, other] = [await server.member(), await server.member()];
  const ids = Array.from({ length: 20 }, (_, i) => `walk-${99 - i}`);
  const replies = await Promise.all(ids.map((id) => saveWalk(greedy, id)));
  expect(new Set(replies.map(({ status }) => status))).toEqual(new Set([200, 507]));
  const kept = ids.filter((_, i) => replies[i]?.status === 200);
  expect(kept.length).toBeLessThanOrEqual(8);
  expect(server.logged.join()).toContain('storageFull');

  const { entries } = (await greedy.get('/endpoints/walk_history.php?action=list')).body;
  expect(entries.map(({ id }: { id: string }) => id)).toEqual(kept);
  expect(entries.at(-1)).toMatchObject({ userId: greedy.id, heartSamples });

  const contacts = [{ name: 'Ayla', phone: '112' }];
  expect((await greedy.post('/endpoints/emergency_settings.php?action=save', { contacts })).body.success).toBe(true);
  expect((await saveWalk(other, 'walk')).body.success).toBe(true);
});

test('a full account still removes its meals, but stores no removals of meals that it never had', async () => {
  const member = await server.member();
  const meal = { id: 'meal', kind: 'food', title: 'a', amountLabel: 'a', calories: 1, waterGlasses: 0, createdAt: now };
  const remove = async (id: string) =>
    (await member.post('/endpoints/consumption.php?action=remove', { id, createdAt: now })).status;
  await member.post('/endpoints/consumption.php?action=save', meal);
  expect(await remove('came-first')).toBe(200);
  for (let i = 0; i < 10; i++) await saveWalk(member, `walk-${i}`);
  expect(await remove('unknown')).toBe(507); // it waits on the phone
  for (const id of ['meal', 'meal', 'came-first']) expect(await remove(id)).toBe(200);
});

test('a row that is sent again and again uses the budget once', async () => {
  const member = await server.member();
  for (let time = 0; time < 12; time++) expect((await saveWalk(member, 'walk')).status).toBe(200);
});

test('an overlong free text is cut, and its record kept', async () => {
  const { post, get } = await server.member({ zone: 'UTC' });
  const title = `a${'🍎'.repeat(100_000)}`;
  const meal = { id: 'meal', kind: 'food', title, amountLabel: title, calories: 52, waterGlasses: 0, createdAt: now };
  await post('/endpoints/consumption.php?action=save', meal);
  const { entries } = (await get(`/endpoints/consumption.php?action=list&day_key=${now.slice(0, 10)}`)).body;
  const cut = `a${'🍎'.repeat(99)}`;
  expect(entries).toMatchObject([{ title: cut, amountLabel: cut, calories: 52 }]);
});
