/*
 * Plays challenges between friends through the server's calls: creating, answering, changing,
 * listing and the leaderboard. The database is shared, so each test makes its own members, while
 * the challenge's id is the same throughout; it identifies a challenge only together with its
 * creator. Whether an answer is in time is judged by the `respondedAt` it carries, so the tests
 * use fixed times around a challenge from 09:00 to 10:00.
 */
import { sql } from 'kysely';
import { expect, test, vi } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { befriend } from './friendships.ts';

/** Who was invited by a push, in place of the push service. */
const invited = vi.hoisted((): string[] => []);
// Vitest moves this mock above the imports, so the list it fills has to be hoisted too. The list
// is never emptied: the test that compares it must stay the first to create a challenge.
vi.mock('../push/sendPush.ts', () => ({
  sendPush: async (_: unknown, to: string[]) => void invited.push(...to),
}));

const server = await startServer();
type Member = Awaited<ReturnType<typeof server.member>>;

const path = (action: string) => `/endpoints/friend_challenge.php?action=${action}`;
const at = (time: string) => `2026-03-25T${time}:00.000Z`;

/** Ayşe and Mehmet are friends, Can is a stranger to both. */
async function threeMembers() {
  // Promise.all keeps the order of the names. The cast is needed because `map` returns an array of
  // unknown length, not three members.
  const [ayse, mehmet, can] = (await Promise.all(['Ayşe', 'Mehmet', 'Can'].map((name) => server.member({ name })))) as [
    Member,
    Member,
    Member,
  ];
  // Written straight to the database, so these tests do not depend on the calls that make friends.
  await befriend(server.db, ayse.id, mehmet.id);
  // The name is wrong and the status claims that everybody has joined, so the tests can show that
  // the server trusts neither.
  const asked = ({ id }: Member) => ({ userId: id, userName: 'x', status: 'joined', invitedAt: at('08:00') });
  const aChallenge = {
    id: 'friend-challenge-1',
    userId: ayse.id,
    creatorUserId: ayse.id,
    creatorName: 'x',
    title: 'Sabah koşusu',
    activityType: 'Kosu',
    startAt: at('09:00'),
    endAt: at('10:00'),
    participants: [asked(ayse), asked(mehmet), asked(can)],
    createdAt: at('08:00'),
  };
  return { ayse, mehmet, can, aChallenge };
}

const challengesOf = async ({ get }: Member) => (await get(path('list'))).body.data;
const respond = async ({ id, post }: Member, status: string, respondedAt: string) =>
  (await post(path('respond'), { userId: id, challengeId: 'friend-challenge-1', status, respondedAt })).body;

test('a challenge asks friends alone, everybody answers for themselves, and nobody joins uninvited', async () => {
  const { ayse, mehmet, can, aChallenge } = await threeMembers();
  // Sent twice, as a phone does when it missed the first answer. The second must succeed as well,
  // but invite nobody again.
  for (let time = 0; time < 2; time += 1) {
    expect((await ayse.post(path('create'), aChallenge)).body).toEqual({ success: true });
  }
  expect(invited).toEqual([mehmet.id]);
  const { participants, userId, creatorName, ...row } = aChallenge;
  // The names come from the accounts, the stranger is gone, and the friend is pending despite the
  // "joined" that was sent.
  expect(await challengesOf(mehmet)).toEqual([
    {
      ...row,
      creatorName: 'Ayşe',
      participants: [
        { userId: ayse.id, userName: 'Ayşe', status: 'joined', invitedAt: at('08:00') },
        { userId: mehmet.id, userName: 'Mehmet', status: 'pending', invitedAt: at('08:00') },
      ],
    },
  ]);
  expect(await respond(can, 'joined', at('08:30'))).toMatchObject({ success: false });
  expect(await challengesOf(can)).toEqual([]);

  await respond(mehmet, 'completed', at('09:30'));
  // It arrives last but carries the earlier time, so the answer of 09:30 must stand.
  await respond(mehmet, 'joined', at('08:30')); // came late
  const [{ participants: answers }] = await challengesOf(ayse);
  expect(answers[1]).toMatchObject({ status: 'completed', respondedAt: at('09:30'), completedAt: at('09:30') });
});

test('a challenge is completed neither before it begins nor after it has ended', async () => {
  const { ayse, mehmet, aChallenge } = await threeMembers();
  // The creator claims to have completed the challenge at 08:30, half an hour before it starts.
  // The expected list below has "joined" instead.
  const participants = aChallenge.participants.map((one) => ({
    ...one,
    status: 'completed',
    completedAt: at('08:30'),
  }));
  await ayse.post(path('create'), { ...aChallenge, participants });
  await respond(mehmet, 'joined', at('08:10'));
  // One minute outside either end. The start itself counts as inside, as the last line of the test
  // shows.
  for (const time of ['08:59', '10:01']) {
    expect(await respond(mehmet, 'completed', at(time))).toMatchObject({ success: false });
  }
  const [{ participants: answers }] = await challengesOf(ayse);
  // The refused answers left no mark: the friend's time is still that of joining.
  expect(answers).toMatchObject([{ status: 'joined' }, { status: 'joined', respondedAt: at('08:10') }]);
  expect(await respond(mehmet, 'completed', at('09:00'))).toEqual({ success: true });
});

test('only its creator changes a challenge, and what is left empty stays', async () => {
  const { ayse, mehmet, aChallenge } = await threeMembers();
  await ayse.post(path('create'), aChallenge);
  // An empty string means "leave as it is", and `fields` comes last to replace the ones a test
  // wants to change.
  const change = async ({ id, post }: Member, fields: object) => {
    const kept = { title: '', activityType: '', startAt: '', endAt: '' };
    const body = { userId: id, challengeId: aChallenge.id, editorUserId: id, ...kept, ...fields };
    return (await post(path('update'), body)).body;
  };
  expect(await change(mehmet, { title: 'Akşam koşusu' })).toMatchObject({ success: false });
  // The end would equal the start, which is refused: a challenge must last some time.
  expect(await change(ayse, { endAt: at('09:00') })).toMatchObject({ success: false });
  expect(await change(ayse, { title: 'Öğle koşusu', endAt: at('11:00') })).toEqual({ success: true });
  expect(await challengesOf(mehmet)).toMatchObject([
    { title: 'Öğle koşusu', activityType: 'Kosu', startAt: at('09:00'), endAt: at('11:00') },
  ]);
});

test('the list has what present friends ask for by now: neither former friends nor a far date fill it', async () => {
  const { ayse, mehmet, aChallenge } = await threeMembers();
  await ayse.post(path('create'), aChallenge);
  const own = { ...aChallenge, userId: mehmet.id, creatorUserId: mehmet.id, id: 'own' };
  const farAhead = '9999-01-01T00:00:00.000Z';
  await mehmet.post(path('create'), { ...own, id: 'far', createdAt: farAhead });
  await mehmet.post(path('create'), own);
  // Multiplies the far-dated challenge within the database, which is much quicker than posting.
  // The recursive query counts from 1 to 1005, and each number gives one copy with an id such as
  // "far-7". If a list were cut to length before the dates are checked, so many rows could crowd
  // out the real ones.
  const copyTo = (table: string, columns: string, id: string) =>
    sql`
    with recursive numbers (number) as (select 1 union all select number + 1 from numbers where number < 1005)
    insert into ${sql.table(table)} (creator, ${sql.ref(id)}, ${sql.raw(columns)})
    select creator, 'far-' || number, ${sql.raw(columns)} from ${sql.table(table)}, numbers
    where creator = ${mehmet.id} and ${sql.ref(id)} = 'far'`.execute(server.db);
  await copyTo('challenges', 'title, "activityType", "startAt", "endAt", "createdAt"', 'id');
  // The participants are copied as well, under the same new ids, so each copy is a complete
  // challenge.
  await copyTo('challengers', 'member, place, status, "invitedAt"', 'challenge');
  const idsOf = async (member: Member) => (await challengesOf(member)).map(({ id }: { id: string }) => id);
  // Sorted because the order is not what is tested. Neither "far" nor any of its copies may show
  // up.
  expect((await idsOf(ayse)).sort()).toEqual([aChallenge.id, 'own']);

  await mehmet.post('/endpoints/friend_link.php?action=status', { friendUserId: ayse.id, status: 'deleted' });
  expect(await idsOf(ayse)).toEqual([aChallenge.id]);
  // The far-dated challenge is hidden even from the one who created it.
  expect(await idsOf(mehmet)).toEqual(['own']);
  // Nor does one's own challenge go on telling how a former friend is called and doing.
  expect(await challengesOf(ayse)).toMatchObject([{ participants: [{ userId: ayse.id }] }]);
});

test('the table counts what the user and the friends made of challenges', async () => {
  const { ayse, mehmet, aChallenge } = await threeMembers();
  await ayse.post(path('create'), aChallenge);
  // The list of participants is empty, yet the creator counts as joined, as the expected numbers
  // below show.
  await mehmet.post(path('create'), { ...aChallenge, userId: mehmet.id, creatorUserId: mehmet.id, participants: [] });
  await respond(mehmet, 'completed', at('09:30')); // both: the two phones happened to make the same id
  const { data } = (await ayse.get(path('leaderboard'))).body;
  const row = { createdCount: 1, completedCount: 0 };
  // Creating gives 3 points, a challenge that was only joined 2, and a completed one 7 in all.
  // That makes 3 + 2 × 7 = 17 for the friend and 3 + 2 = 5 for the other, with the higher score
  // first. Completed challenges still count as joined.
  expect(data).toEqual([
    { ...row, userId: mehmet.id, userName: 'Mehmet', joinedCount: 2, completedCount: 2, score: 3 + 2 * 7 },
    { ...row, userId: ayse.id, userName: 'Ayşe', joinedCount: 1, score: 3 + 2 },
  ]);
});
