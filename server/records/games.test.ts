/*
 * Plays rounds and races as several members and checks the lists that the server makes of them.
 * The first test is about cutting the food basket list at whole days in the user's zone, the
 * second about merging the figures of a water race and showing them to friends only.
 */
import { expect, test } from 'vitest';
import { befriend } from '../friends/friendships.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

test('rounds of the food basket come in whole days', async () => {
  const { id, get, post } = await server.member({ zone: 'Europe/Istanbul' });
  const round = { userId: id, reward: 0, correctCount: 1, wrongCount: 2 };
  // Istanbul is three hours ahead of UTC, so 20:59 is still the 24th there and 21:01 is already
  // the 25th. Scores 0 and 1 get a day each, 2 and 3 share one.
  const times = ['2026-03-23T12:00', '2026-03-24T20:59', '2026-03-24T21:01', '2026-03-25T12:00'];
  for (const [score, time] of times.entries()) {
    const createdAt = `${time}:00.000Z`;
    const session = { ...round, id: `food-basket-${score}`, score, createdAt };
    // The second post repeats the id, and the round must still be listed once.
    for (let again = 0; again < 2; again += 1) {
      await post('/endpoints/food_basket_session.php?action=create', session);
    }
  }
  const scores = async (limit: number) => {
    const { sessions } = (await get(`/endpoints/food_basket_session.php?action=list&limit=${limit}`)).body;
    return sessions.map(({ score }: { score: number }) => score);
  };
  expect(await scores(600)).toEqual([3, 2, 1, 0]);
  // The round that does not fit is score 0, alone on its day, so the other days are complete.
  expect(await scores(3)).toEqual([3, 2, 1]);
  expect(await scores(1)).toEqual([]); // the newest day has two
});

test('the water race of a day shows friends, and its best figures never fall', async () => {
  const [ayse, mehmet, can] = await Promise.all(['Ayşe', 'Mehmet', 'Can'].map((name) => server.member({ name })));
  if (!ayse || !mehmet || !can) throw new Error('no members');
  await befriend(server.db, ayse.id, mehmet.id);
  const race = { dayKey: '2026-03-25', userEmail: 'ayse@example.com', userName: 'x' };
  const save = ({ id, post }: typeof ayse, figures: object) =>
    post('/endpoints/water_race.php?action=save', { ...race, id, userId: id, ...figures });
  const later = { totalGlasses: 9, bestMinuteGlasses: 5, lastRoundGlasses: 4, roundCount: 2 };
  await save(ayse, { ...later, updatedAt: '2026-03-25T12:00:00.000Z' });
  const earlier = { totalGlasses: 6, bestMinuteGlasses: 6, lastRoundGlasses: 6, roundCount: 1 };
  // The older save leaves the total at 9 but lifts the best minute from 5 to 6.
  await save(ayse, { ...earlier, updatedAt: '2026-03-25T11:00:00.000Z' }); // came late
  // Can is no friend of Mehmet, so he must be missing from the leaderboard that Mehmet reads.
  await save(can, { ...later, updatedAt: '2026-03-25T12:00:00.000Z' });
  const { entries } = (await mehmet.get('/endpoints/water_race.php?action=leaderboard&day_key=2026-03-25')).body;
  const updatedAt = '2026-03-25T12:00:00.000Z';
  expect(entries).toEqual([{ userId: ayse.id, name: 'Ayşe', ...later, bestMinuteGlasses: 6, updatedAt }]);
});
