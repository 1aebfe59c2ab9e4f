import type { Expression } from 'kysely';
import type { Db } from '../db/database.ts';
import type { FriendLinkRow } from '../db/schema.ts';
import type { Owner } from '../http/calls.ts';

export type LinkStatus = FriendLinkRow['status'];

/**
 * Both sides of friendships, as pairs. Each user changes the own side only, and a friendship is active while both sides
 * are: so the deleted friend cannot restore it alone.
 */
const pairs = (db: Db) =>
  db
    .selectFrom('friendLinks as mine')
    .innerJoin('friendLinks as theirs', (join) =>
      join.onRef('theirs.owner', '=', 'mine.friend').onRef('theirs.friend', '=', 'mine.owner'),
    );

/** Whom an administrator has banned or suspended is nobody's active friend meanwhile. */
const activePairs = (db: Db) =>
  pairs(db)
    .innerJoin('accounts', 'accounts.id', 'mine.friend')
    .where('mine.status', '=', 'active')
    .where('theirs.status', '=', 'active')
    .where('accounts.status', '=', 'active');

export async function areFriends(db: Db, user: string, other: string): Promise<boolean> {
  const found = await activePairs(db)
    .select('mine.friend')
    .where('mine.owner', '=', user)
    .where('mine.friend', '=', other)
    .executeTakeFirst();
  return found !== undefined;
}

/** For calls that also answer active friends: `mayAskFor: isFriend`. */
export const isFriend = ({ db, user, owner }: { db: Db; user: { id: string }; owner: string }) =>
  areFriends(db, user.id, owner);

/** The ids of a user's active friends, also of a user that an outer query names. */
export const friendsOf = (db: Db, user: string | Expression<string>) =>
  activePairs(db).select('mine.friend').where('mine.owner', '=', user);

/** The ids of the user and of all active friends. */
export async function circleOf(db: Db, user: string): Promise<string[]> {
  const friends = await friendsOf(db, user).execute();
  return [user, ...friends.map(({ friend }) => friend)];
}

const STRICTNESS: LinkStatus[] = ['active', 'suspended', 'deleted'];
const strictest = (...given: LinkStatus[]) => STRICTNESS.findLast((status) => given.includes(status));

/** Rows of friend lists as the app gets them, newest first: all of a user, or the one to a friend. */
export async function linksOf(db: Db, user: string, friend?: string) {
  const found = await pairs(db)
    .innerJoin('accounts', 'accounts.id', 'mine.friend')
    .select(['mine.friend', 'mine.status', 'theirs.status as theirStatus', 'mine.createdAt'])
    .select(['name', 'email', 'avatarEmoji', 'country', 'friendCode', 'accounts.status as accountStatus'])
    .where('mine.owner', '=', user)
    .$if(friend !== undefined, (query) => query.where('mine.friend', '=', friend as string))
    .orderBy('mine.createdAt', 'desc')
    .execute();
  return found.map((link) => ({
    id: `${user}-${link.friend}`,
    userId: user,
    friendUserId: link.friend,
    friendName: link.name,
    friendEmail: link.email,
    friendAvatarEmoji: link.avatarEmoji ?? undefined,
    friendCountry: link.country ?? undefined,
    sourceCode: (link.theirStatus === 'active' && link.friendCode) || undefined,
    status: strictest(link.status, link.theirStatus, link.accountStatus === 'active' ? 'active' : 'suspended'),
    createdAt: link.createdAt,
  }));
}

/** Makes two users friends unless there is a friendship of theirs, whatever its status. Returns whether it is new. */
export async function befriend(db: Db, user: Owner, friend: string, status: LinkStatus = 'active'): Promise<boolean> {
  const createdAt = new Date().toISOString();
  const sides: FriendLinkRow[] = [
    { owner: user, friend, status, createdAt },
    { owner: friend, friend: user, status: 'active', createdAt },
  ];
  const { numInsertedOrUpdatedRows } = await db
    .insertInto('friendLinks')
    .values(sides.sort((a, b) => (a.owner < b.owner ? -1 : 1))) // two who add each other at once must not lock each other out
    .onConflict((known) => known.columns(['owner', 'friend']).doNothing())
    .executeTakeFirstOrThrow();
  return numInsertedOrUpdatedRows === 2n;
}

/** Sets the user's own side, or only one that is `from`. Returns whether there is such a friendship. */
export async function setStatus(
  db: Db,
  owner: string,
  friend: string,
  status: LinkStatus,
  from?: LinkStatus,
): Promise<boolean> {
  const { numUpdatedRows } = await db
    .updateTable('friendLinks')
    .set({ status })
    .where('owner', '=', owner)
    .where('friend', '=', friend)
    .$if(from !== undefined, (query) => query.where('status', '=', from as LinkStatus))
    .executeTakeFirstOrThrow();
  return numUpdatedRows > 0n;
}
