/*
 * Answers the app's calls about the feed: storing events and shares, reading a day, liking,
 * commenting, and counting what the user did today. A like or comment first has to find its entry
 * through `findEntry`, which also decides whether the user may see it; only then is it written,
 * and the reactions are read again for the answer. `entries.ts` decides what is in the feed and
 * `reactions.ts` holds likes and comments, while the field names here are those the app expects.
 */
import { z } from 'zod';
import { call } from '../http/calls.ts';
import { boundsOfDay, dayOf } from '../http/days.ts';
import { malformed, notFound } from '../http/refusals.ts';
import { day, text } from '../http/shapes.ts';
import { saveCall } from '../records/ownedRecords.ts';
import { activities, entriesOf, feedIdOf, findEntry, shares } from './entries.ts';
import { addComment, addLike, hasRoomForComment, reactionsTo } from './reactions.ts';

/**
 * The id may come as a number or a text. `findEntry` splits it at the colons, so it has to be a
 * text from here on.
 */
const feedId = z.union([text, z.number()]).transform(String);
const entry = z.object({ feedType: text, feedId });

export const feedCalls = [
  saveCall('/endpoints/social_event.php?action=create', activities),
  saveCall('/endpoints/sosyal_paylas.php', shares),

  call('GET /endpoints/feed.php', {
    session: 'user',
    demo: { success: true, feed: [] },
    query: z.object({ day_key: day }),
    // The reactions to all entries are read together and then looked up per entry, so the number
    // of queries for them does not grow with the feed.
    answer: async (ask) => {
      const { db, owner, query } = ask;
      const entries = await entriesOf(ask, query.day_key);
      const reactions = await reactionsTo(db, entries, owner);
      // `feed_id` is the owner and the key, which two families could share, so `id` puts the
      // family in front, as in `share:u1:k1`. The app sends `feed_type` and `feed_id` back to like
      // or comment.
      const feed = entries.map((one) => ({
        id: `${one.family}:${feedIdOf(one)}`,
        feed_type: one.family,
        feed_id: feedIdOf(one),
        user_id: one.owner,
        user_name: one.name,
        ...one.content,
        ...reactions(one),
        tarih: one.tarih,
      }));
      return { success: true, feed };
    },
  }),

  call('POST /endpoints/feed_like.php?action=create', {
    session: 'user',
    queued: true,
    body: entry,
    // A stranger's entry, an unknown type and a missing entry all get the same refusal, so the
    // answer does not tell whether the entry exists. A repeated like changes nothing and is
    // answered with the current count.
    answer: async ({ db, user, body, now }) => {
      const liked = await findEntry(db, user.id, body.feedType, body.feedId);
      if (!liked) throw notFound();
      await addLike(db, liked, user.id, now);
      const { begeni, liked_by_me } = (await reactionsTo(db, [liked], user.id))(liked);
      return { success: true, begeni, liked_by_me };
    },
  }),

  call('POST /endpoints/feed_comment.php?action=create', {
    session: 'user',
    queued: true,
    body: entry.extend({ comment: text.transform((typed) => typed.trim()).pipe(z.string().min(1).max(1000)) }),
    answer: async ({ db, user, body, now }) => {
      const discussed = await findEntry(db, user.id, body.feedType, body.feedId);
      if (!discussed) throw notFound();
      // This has to come before the insert, which does not count. A member with 499 comments on
      // the entry may add one more; with 500 even a repeated comment is refused.
      if (!(await hasRoomForComment(db, discussed, user.id))) throw malformed();
      await addComment(db, discussed, user.id, body.comment, now);
      const { yorum_sayisi, yorumlar } = (await reactionsTo(db, [discussed], user.id))(discussed);
      return { success: true, yorum_sayisi, yorumlar };
    },
  }),

  call('GET /endpoints/sosyal_istatistik.php', {
    session: 'user',
    demo: { paylasim: 0, begeni: 0, yorum: 0 },
    // Counts today's shares, likes and comments in one query, with today taken in the caller's
    // time zone. A share carries the time its phone gave, so it needs the end of the day as well;
    // likes and comments carry the `now` of the call that stored them, so the start is enough.
    answer: async ({ db, owner, zone, now }) => {
      const { from, before } = boundsOfDay(dayOf(now, zone), zone);
      const { paylasim, begeni, yorum } = await db
        .selectNoFrom(({ selectFrom, fn }) => [
          selectFrom('records')
            .select(fn.countAll<number>().as('count'))
            .where('owner', '=', owner)
            .where('family', '=', shares.name)
            .where('at', '>=', from)
            .where('at', '<', before)
            .as('paylasim'),
          selectFrom('feedLikes')
            .select(fn.countAll<number>().as('count'))
            .where('member', '=', owner)
            .where('createdAt', '>=', from)
            .as('begeni'),
          selectFrom('feedComments')
            .select(fn.countAll<number>().as('count'))
            .where('member', '=', owner)
            .where('createdAt', '>=', from)
            .as('yorum'),
        ])
        .executeTakeFirstOrThrow();
      return { paylasim, begeni, yorum };
    },
  }),
];
