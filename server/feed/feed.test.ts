/*
 * Tests the friends' feed through the HTTP calls a phone makes, with direct database access where
 * no call would do. The members tell events, stories, shares and walks, and the checks read the
 * feed of one day back as one of them sees it. All tests share one server and its database, but
 * each signs up its own members, so entries of one test stay out of the feeds of another. Dates
 * are faked, because the feed depends on which day it is.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { befriend, setStatus } from '../friends/friendships.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
type Member = Awaited<ReturnType<typeof server.member>>;
afterEach(() => void vi.useRealTimers());

/**
 * A time on the test day in UTC. The phones are three hours ahead, so their 25 March runs from
 * 21:00 UTC on the 24th to 21:00 UTC on the 25th.
 */
const at = (time: string) => `2026-03-25T${time}:00.000Z`;
const feedOf = async ({ get }: Member, day = '2026-03-25') =>
  (await get(`/endpoints/feed.php?day_key=${day}`)).body.feed;

/**
 * Sends one event of a member. The default `referenceKey` is the same for every event of one type,
 * so a second call repeats the first unless `event` overrides the key. The 99 points are more than
 * an event can earn, which makes the cap show.
 */
const tell = ({ id, post }: Member, eventType: string, event: object = {}) =>
  post('/endpoints/social_event.php?action=create', {
    userId: id,
    userName: 'x',
    eventType,
    action: eventType,
    points: 99,
    referenceKey: `${eventType}:${id}:2026-03-25`,
    createdAt: at('10:00'),
    ...event,
  });

/** Ayşe and Mehmet are friends, Can is a stranger to both. */
async function threeMembers() {
  // Only `Date` is faked: with timers faked too, waiting for the server could hang. 20:00 UTC is
  // 23:00 for the phones, still the 25th. The clock is set before the members sign up.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(at('20:00')) });
  const members = await Promise.all(['Ayşe', 'Mehmet', 'Can'].map((name) => server.member({ name })));
  const [ayse, mehmet, can] = members as [Member, Member, Member];
  await befriend(server.db, ayse.id, mehmet.id);
  return { ayse, mehmet, can };
}

test('friends read what each other did that day, each thing once', async () => {
  const { ayse, mehmet, can } = await threeMembers();
  const story = {
    id: 'story-9',
    userId: ayse.id,
    title: 'Ritmim',
    story: 'Her gün',
    rating: 5,
    createdAt: at('12:00'),
  };
  // The second round repeats the same keys, so it must add nothing to the feed.
  for (let time = 0; time < 2; time += 1) {
    await tell(ayse, 'walk_started');
    await ayse.post('/endpoints/story.php?action=create', story);
  }
  // The feed leaves this event out, because the story is already there as an entry of its own.
  await tell(ayse, 'story_published', { createdAt: at('12:00') });
  await tell(ayse, 'new_kind', { createdAt: at('09:00'), referenceKey: '' });
  // One millisecond before the phones' 25 March begins, so it belongs to the day before.
  await tell(ayse, 'walk_started', { referenceKey: 'yesterday', createdAt: '2026-03-24T20:59:59.999Z' });
  await mehmet.post('/endpoints/sosyal_paylas.php', {
    user_id: mehmet.id,
    platform: 'x',
    icerik: 'Kilom 72',
    action: 'x paylasimi yapti',
    referenceKey: `share:${mehmet.id}:x:1`,
    createdAt: at('11:00'),
  });
  await tell(can, 'walk_started');

  const nobody = { begeni: 0, liked_by_me: false, yorum_sayisi: 0, yorumlar: [] };
  const byAyse = { user_id: ayse.id, user_name: 'Ayşe', ...nobody };
  const feed = await feedOf(mehmet);
  // Newest first: 12:00, 11:00, 10:00, 09:00. `walk_started` has a fixed 12 points whatever the
  // phone claims, while the unknown `new_kind` gets its 99 cut to 16.
  expect(feed).toMatchObject([
    {
      ...byAyse,
      feed_type: 'story',
      action: 'Ritmim baslikli basari hikayesini paylasti',
      event_type: 'story_published',
      puan: 10,
      tarih: at('12:00'),
    },
    { user_id: mehmet.id, feed_type: 'share', action: 'x paylasimi yapti', puan: 0, tarih: at('11:00') },
    { ...byAyse, feed_type: 'activity', action: 'walk_started', event_type: 'walk_started', puan: 12 },
    { ...byAyse, feed_type: 'activity', event_type: 'new_kind', puan: 16 },
  ]);
  expect(new Set(feed.map(({ id }: { id: string }) => id)).size).toBe(4);
  // The stored rows are read directly, as the feed would not show whether the shared text had been
  // kept.
  const kept = await server.db.selectFrom('records').select('data').where('owner', '=', mehmet.id).execute();
  expect(JSON.stringify(kept)).not.toContain('Kilom');

  // Once the friendship is suspended, only Mehmet's own share is left to him.
  await setStatus(server.db, ayse.id, mehmet.id, 'suspended');
  expect((await feedOf(mehmet)).length).toBe(1);
});

test('whoever is added as a friend learns of the last seven days, and of no walk before them', async () => {
  const { ayse, mehmet } = await threeMembers();
  // Today is the 25th, and six days before it is the 19th, which begins for the phones at this
  // moment.
  const firstMoment = '2026-03-18T21:00:00.000Z'; // midnight of the phones
  const before = '2026-03-18T20:59:59.999Z';
  await tell(ayse, 'walk_started', { referenceKey: 'seen', createdAt: firstMoment });
  await tell(ayse, 'walk_started', { referenceKey: 'over', createdAt: before });
  await tell(mehmet, 'walk_started', { referenceKey: 'own', createdAt: before });
  expect(await feedOf(mehmet, '2026-03-19')).toMatchObject([{ feed_id: `${ayse.id}:seen` }]);
  // The 18th is the seventh day back: Ayşe's walk is hidden, but Mehmet still sees his own.
  expect(await feedOf(mehmet, '2026-03-18')).toMatchObject([{ feed_id: `${mehmet.id}:own` }]);
});

test('a walk that led nowhere is not told', async () => {
  const { ayse } = await threeMembers();
  // Both walks have no distance, so only the steps tell them apart. The event finds its walk by
  // what follows the second colon of its `referenceKey`, here `walk-1` or `walk-2`. A completed
  // walk earns 16 points only if the phone says exactly 16, otherwise 12.
  for (const [id, adim] of Object.entries({ 'walk-1': 0, 'walk-2': 900 })) {
    const walk = { id, tarih: at('10:00'), adim, mesafe: 0, sure: 1, createdAt: at('10:00') };
    await ayse.post('/endpoints/walk_history.php?action=save', walk);
    await tell(ayse, 'walk_completed', { referenceKey: `walk_completed:${ayse.id}:${id}`, points: 16 });
  }
  expect(await feedOf(ayse)).toMatchObject([{ feed_id: `${ayse.id}:walk_completed:${ayse.id}:walk-2`, puan: 16 }]);
});

test('friends like and discuss, strangers cannot, and nothing counts twice', async () => {
  const { ayse, mehmet, can } = await threeMembers();
  await tell(ayse, 'walk_started');
  const [{ feed_type: feedType, feed_id: feedId }] = await feedOf(ayse);
  const like = async ({ id, post }: Member) =>
    (await post('/endpoints/feed_like.php?action=create', { feedType, feedId, userId: id })).body;
  const comment = async ({ id, post }: Member, text: string) =>
    (await post('/endpoints/feed_comment.php?action=create', { feedType, feedId, userId: id, comment: text })).body;

  for (let time = 0; time < 2; time += 1) {
    expect(await like(mehmet)).toEqual({ success: true, begeni: 1, liked_by_me: true });
  }
  // The clock moves on a minute each time, so the comments have a clear order. "Bravo " is trimmed
  // to "Bravo" and gets the same id as the first one, so four of the five are kept.
  for (const [i, text] of ['Bravo', 'Harika', 'Bravo ', 'Devam', 'Süper'].entries()) {
    vi.setSystemTime(new Date(at(`20:0${i}`)));
    await comment(mehmet, text);
  }
  // Blanks are trimmed to nothing, and 1001 characters are one too many.
  for (const text of ['  ', 'x'.repeat(1001)]) expect(await comment(mehmet, text)).toMatchObject({ success: false });
  expect(await like(can)).toMatchObject({ success: false });
  expect(await comment(can, 'Selam')).toMatchObject({ success: false });

  const [entry] = await feedOf(ayse);
  expect(entry).toMatchObject({ begeni: 1, liked_by_me: false, yorum_sayisi: 4 });
  // The three newest of the four, the oldest of them first; "Bravo" still counts in
  // `yorum_sayisi`.
  expect(entry.yorumlar.map((one: { comment: string }) => one.comment)).toEqual(['Harika', 'Devam', 'Süper']);
  expect((await mehmet.get('/endpoints/sosyal_istatistik.php')).body).toEqual({ paylasim: 0, begeni: 1, yorum: 4 });

  // Comments are joined with active accounts when they are read, so the ban hides them without
  // deleting them.
  await server.db.updateTable('accounts').set({ status: 'banned' }).where('id', '=', mehmet.id).execute();
  expect(await feedOf(ayse)).toMatchObject([{ yorum_sayisi: 0, yorumlar: [] }]);
});

test('a friend who tells thousands of things a day keeps the feed from nobody', async () => {
  const { ayse, mehmet } = await threeMembers();
  const data = JSON.stringify({ eventType: 'new_kind', action: 'a', points: 1, createdAt: at('10:00') });
  const entry = { owner: ayse.id, family: 'activity', at: at('10:00'), changedAt: at('10:00'), data };
  // Eleven batches of 3000 rows go straight into the table. All are from 10:00, so Mehmet's event
  // at 11:00 must come first, although the feed reads at most 1000 entries.
  for (let count = 0; count < 33_000; count += 3000) {
    const entries = Array.from({ length: 3000 }, (_, i) => ({ ...entry, key: `${count + i}` }));
    await server.db.insertInto('records').values(entries).execute();
  }
  await tell(mehmet, 'walk_started', { createdAt: at('11:00') });
  expect((await feedOf(mehmet))?.[0]).toMatchObject({ user_id: mehmet.id, event_type: 'walk_started' });
});
