import { afterEach, expect, test, vi } from 'vitest';
import { befriend } from '../friends/friendships.ts';
import { startServer } from '../testing/testServer.ts';

afterEach(() => void vi.useRealTimers());
const onDay = (day: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2026-03-${day}T12:00:00.000Z`) });

test('points count once, also those whose call was lost, and a second phone takes none away', async () => {
  const server = await startServer();
  onDay('24');
  const { id, post } = await server.member();
  const pointsOf = async () =>
    Object.fromEntries(
      (await server.db.selectFrom('points').selectAll().where('owner', '=', id).execute()).map((row) => [
        row.day.slice(8),
        row.points,
      ]),
    );
  const award = (points: number, lifetime: number) =>
    post('/saveScore.php', { userId: id, category: 'tasks', points, lifetime, weekly: 9e9, source: 'daily_task' });

  await award(25, 25);
  await award(30, 100); // 45 went unreported
  expect(await pointsOf()).toEqual({ 24: 100 });
  await award(10, 10); // another phone
  expect(await pointsOf()).toEqual({ 24: 110 });
  onDay('25');
  await award(1, 1_000_000);
  await award(500, 1_000_500);
  expect(await pointsOf()).toEqual({ 24: 110, 25: 5000 });
});

test('places go by the points of the last 7 days, among all and among friends', async () => {
  const server = await startServer();
  onDay('18');
  const [ayse, mehmet, can, ece, banned] = await Promise.all(
    ['Ayşe', 'Mehmet', 'Can', 'Ece', 'Banned'].map((name) => server.member({ name })),
  );
  if (!ayse || !mehmet || !can || !ece || !banned) throw new Error('no members');
  const award = ({ post }: typeof ayse, points: number) => post('/saveScore.php', { points, lifetime: 0 });
  await award(ece, 900);
  onDay('25'); // the 18th is a week ago
  await award(ayse, 100);
  await award(mehmet, 200);
  await award(can, 300);
  await award(banned, 400);
  await server.db.updateTable('accounts').set({ status: 'banned' }).where('id', '=', banned.id).execute();
  await befriend(server.db, ayse.id, mehmet.id);

  const place = async ({ get }: typeof ayse) => (await get('/endpoints/leaderboard.php?scope=global')).body;
  expect([await place(can), await place(ayse), await place(ece)]).toEqual([{ sira: 1 }, { sira: 3 }, {}]);
  expect((await ayse.get('/endpoints/podium.php?action=get')).body).toEqual({
    top3: [
      { id: mehmet.id, name: 'Mehmet' },
      { id: ayse.id, name: 'Ayşe' },
    ],
    sira: 2,
  });
});
