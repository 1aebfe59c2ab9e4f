import { createHash } from 'node:crypto';
import { sql } from 'kysely';
import type { Db } from '../db/database.ts';
import type { Owner } from '../http/calls.ts';
import { type Entry, feedIdOf } from './entries.ts';

/** Of this many comments the feed shows the text. */
const SHOWN = 3;

export const addLike = (db: Db, entry: Entry, member: Owner, createdAt: string) =>
  db
    .insertInto('feedLikes')
    .values({ ...entry, member, createdAt })
    .onConflict((known) => known.doNothing())
    .execute();

/** Of one member on one entry. All comments on an entry are counted whenever a friend opens the feed. */
const MOST_COMMENTS = 500;

export async function hasRoomForComment(db: Db, entry: Entry, member: string): Promise<boolean> {
  const { count } = await db
    .selectFrom('feedComments')
    .select(({ fn }) => fn.countAll<number>().as('count'))
    .where('owner', '=', entry.owner)
    .where('family', '=', entry.family)
    .where('key', '=', entry.key)
    .where('member', '=', member)
    .executeTakeFirstOrThrow();
  return count < MOST_COMMENTS;
}

/** A comment whose answer was lost comes again without an id: it is known by its text. */
export const addComment = (db: Db, entry: Entry, member: Owner, comment: string, createdAt: string) => {
  const id = createHash('sha256')
    .update(JSON.stringify([entry, member, comment]))
    .digest('base64url');
  return db
    .insertInto('feedComments')
    .values({ ...entry, id, member, comment, createdAt })
    .onConflict((known) => known.doNothing())
    .execute();
};

/**
 * The likes and comments of these entries, in the app's format. Returns a function that looks up those of one entry.
 */
export async function reactionsTo(db: Db, entries: Entry[], user: string) {
  const owners = [...new Set(entries.map(({ owner }) => owner))];
  const families = [...new Set(entries.map(({ family }) => family))]; // lets the query use the index
  const keys = entries.map(({ key }) => key);
  const isAsked = entries.length > 0;
  const likes = isAsked
    ? await db
        .selectFrom('feedLikes')
        .selectAll()
        .where('owner', 'in', owners)
        .where('family', 'in', families)
        .where('key', 'in', keys)
        .execute()
    : [];
  const ranked = db
    .selectFrom('feedComments')
    .innerJoin('accounts', 'accounts.id', 'member')
    .where('accounts.status', '=', 'active') // a banned member's comments go with the ban
    .select([
      'feedComments.id',
      sql<number>`count(*) over (partition by owner, family, key)`.as('total'),
      sql<number>`row_number() over (partition by owner, family, key order by "feedComments"."createdAt" desc)`.as(
        'place',
      ),
    ])
    .where('owner', 'in', owners)
    .where('family', 'in', families)
    .where('key', 'in', keys);
  const comments = isAsked
    ? await db
        .selectFrom(ranked.as('ranked'))
        .innerJoin('feedComments', 'feedComments.id', 'ranked.id')
        .innerJoin('accounts', 'accounts.id', 'member')
        .select(['feedComments.id', 'owner', 'family', 'key', 'member', 'name', 'comment', 'feedComments.createdAt'])
        .select('total')
        .where('place', '<=', SHOWN)
        .orderBy('place', 'desc')
        .execute()
    : [];
  const entryOf = (one: Entry) => `${one.family}:${feedIdOf(one)}`;
  const likesOf = Map.groupBy(likes, entryOf);
  const commentsOn = Map.groupBy(comments, entryOf);
  return (entry: Entry) => {
    const ownLikes = likesOf.get(entryOf(entry)) ?? [];
    const ownComments = commentsOn.get(entryOf(entry)) ?? [];
    return {
      begeni: ownLikes.length,
      liked_by_me: ownLikes.some(({ member }) => member === user),
      yorum_sayisi: ownComments[0]?.total ?? 0,
      yorumlar: ownComments.map((one) => ({
        id: one.id,
        user_id: one.member,
        user_name: one.name,
        comment: one.comment,
        created_at: one.createdAt,
      })),
    };
  };
}
