import { z } from 'zod';
import { type Db, withLock } from '../db/database.ts';
import type { ChallengeRow } from '../db/schema.ts';
import { call, type Owner } from '../http/calls.ts';
import { notAhead } from '../http/days.ts';
import { malformed, notFound, notYours } from '../http/refusals.ts';
import { id, line, list, maybe, time } from '../http/shapes.ts';
import type { Translate } from '../i18n/texts.ts';
import { sendPush } from '../push/sendPush.ts';
import { circleOf, friendsOf } from './friendships.ts';

const status = z.enum(['pending', 'joined', 'declined', 'completed']);

const challenge = z.object({
  id,
  creatorUserId: id,
  title: line.pipe(z.string().min(1)),
  activityType: line,
  startAt: time,
  endAt: time,
  participants: list(z.object({ userId: id, status, respondedAt: maybe(time), completedAt: maybe(time) })),
  createdAt: time,
});

/** By the phone's clock, which has also decided whether its user is asked. */
const isDuring = ({ startAt, endAt }: Pick<ChallengeRow, 'startAt' | 'endAt'>, time = '') =>
  time >= startAt && time <= endAt;

/** Stores a challenge with its participants. Returns who was invited: nobody when the challenge was known already. */
async function addChallenge(
  db: Db,
  creator: Owner,
  { participants, creatorUserId, ...sent }: z.output<typeof challenge>,
): Promise<string[]> {
  const friends = (await circleOf(db, creator)).slice(1);
  const invited = new Set(participants.map(({ userId }) => userId).filter((userId) => friends.includes(userId)));
  return withLock(db, `challenges of ${creator}`, async (tx) => {
    const { numInsertedOrUpdatedRows } = await tx
      .insertInto('challenges')
      .values({ ...sent, creator })
      .onConflict((known) => known.columns(['creator', 'id']).doNothing())
      .executeTakeFirstOrThrow();
    if (numInsertedOrUpdatedRows === 0n) return [];
    // Everybody answers for themselves; the creator may have done so before the phone could send this.
    const { status = 'pending', respondedAt, completedAt } = participants.find((one) => one.userId === creator) ?? {};
    const isUntimely = status === 'completed' && !isDuring(sent, completedAt);
    const answer = {
      status: isUntimely ? 'joined' : status,
      respondedAt: respondedAt ?? null,
      completedAt: (!isUntimely && completedAt) || null,
    } as const;
    const unanswered = { status: 'pending', respondedAt: null, completedAt: null } as const;
    const challengers = [{ member: creator, ...answer }, ...[...invited].map((member) => ({ member, ...unanswered }))];
    await tx
      .insertInto('challengers')
      .values(
        challengers.map((one, place) => ({ ...one, place, creator, challenge: sent.id, invitedAt: sent.createdAt })),
      )
      .execute();
    return [...invited];
  });
}

const MOST_LISTED = 1000;
/** A friend's clock may be ahead of this one. */
const CLOCK_TOLERANCE_MS = 60 * 60 * 1000;

/**
 * The challenges that the user made or is asked to by an active friend, newest first, as the app gets them, with those
 * who still are the maker's friends. One that is dated ahead follows when its time has come, or it would stand before
 * all others for good.
 */
async function challengesOf(db: Db, user: string) {
  const listed = db
    .selectFrom('challengers')
    .select(['creator', 'challenge'])
    .where('member', '=', user)
    .where('creator', 'in', await circleOf(db, user))
    .where('invitedAt', '<=', new Date(Date.now() + CLOCK_TOLERANCE_MS).toISOString())
    .orderBy('invitedAt', 'desc')
    .limit(MOST_LISTED);
  const rows = await db
    .selectFrom(listed.as('listed'))
    .innerJoin('challenges', (join) =>
      join.onRef('challenges.creator', '=', 'listed.creator').onRef('challenges.id', '=', 'listed.challenge'),
    )
    .innerJoin('challengers', (join) =>
      join.onRef('challengers.creator', '=', 'listed.creator').onRef('challengers.challenge', '=', 'listed.challenge'),
    )
    .innerJoin('accounts', 'accounts.id', 'challengers.member')
    .select(['challenges.creator', 'challenges.id', 'title', 'activityType', 'startAt', 'endAt'])
    .select(['challenges.createdAt', 'challengers.member', 'name', 'challengers.status', 'challengers.invitedAt'])
    .select(['challengers.respondedAt', 'challengers.completedAt'])
    .where(({ or, exists, ref, eb }) =>
      or([
        eb('challengers.member', '=', ref('challenges.creator')),
        exists(friendsOf(db, ref('challenges.creator')).where('mine.friend', '=', ref('challengers.member'))),
      ]),
    )
    .orderBy('challenges.createdAt', 'desc')
    .orderBy('challengers.place')
    .execute();
  return [...Map.groupBy(rows, ({ creator, id }) => `${creator} ${id}`).values()].map((people) => {
    const [{ creator, id, name, title, activityType, startAt, endAt, createdAt }] = people as [(typeof rows)[0]];
    const participants = people.map((one) => ({
      userId: one.member,
      userName: one.name,
      status: one.status,
      invitedAt: one.invitedAt,
      respondedAt: one.respondedAt ?? undefined,
      completedAt: one.completedAt ?? undefined,
    }));
    return {
      id,
      creatorUserId: creator,
      creatorName: name,
      title,
      activityType,
      startAt,
      endAt,
      participants,
      createdAt,
    };
  });
}

const change = z.object({
  challengeId: id,
  editorUserId: id,
  title: maybe(line),
  activityType: maybe(line),
  startAt: maybe(time.or(z.literal(''))),
  endAt: maybe(time.or(z.literal(''))),
});

/** Fields left empty keep their value. */
const changeChallenge = (db: Db, creator: Owner, { challengeId, editorUserId, ...sent }: z.output<typeof change>) =>
  withLock(db, `challenges of ${creator}`, async (tx) => {
    const known = await tx
      .selectFrom('challenges')
      .select(['title', 'activityType', 'startAt', 'endAt'])
      .where('creator', '=', creator)
      .where('id', '=', challengeId)
      .executeTakeFirst();
    if (!known) throw notFound();
    const filled = Object.fromEntries(Object.entries(sent).filter(([, value]) => value));
    const changed: Pick<ChallengeRow, 'startAt' | 'endAt'> = { ...known, ...filled };
    if (changed.endAt <= changed.startAt) throw malformed();
    await tx
      .updateTable('challenges')
      .set(changed)
      .where('creator', '=', creator)
      .where('id', '=', challengeId)
      .execute();
  });

const response = z.object({ challengeId: id, status, respondedAt: time });

/**
 * Notes the user's own answer, in whatever challenge of that id lists the user: nobody joins uninvited, and nobody
 * completes one before it begins or after it has ended.
 */
async function respond(
  db: Db,
  member: Owner,
  now: string,
  { challengeId, status, ...sent }: z.output<typeof response>,
) {
  const listed = await db
    .selectFrom('challengers')
    .innerJoin('challenges', (join) =>
      join.onRef('challenges.creator', '=', 'challengers.creator').onRef('challenges.id', '=', 'challengers.challenge'),
    )
    .select(['startAt', 'endAt'])
    .where('member', '=', member)
    .where('challenge', '=', challengeId)
    .execute();
  if (listed.length === 0) throw notFound();
  if (status === 'completed' && !listed.some((one) => isDuring(one, sent.respondedAt))) throw malformed();
  const respondedAt = notAhead(sent.respondedAt, now);
  await db
    .updateTable('challengers')
    .set({ status, respondedAt, ...(status === 'completed' && { completedAt: respondedAt }) })
    .where('member', '=', member)
    .where('challenge', '=', challengeId)
    .where((known) => known.or([known('respondedAt', 'is', null), known('respondedAt', '<=', respondedAt)]))
    .execute();
}

/** The user and the active friends by their challenge points, best first. Wellness points are another matter. */
async function challengeTable(db: Db, user: string) {
  const counted = db
    .selectFrom('challengers')
    .select(({ fn }) => [
      'member as userId',
      fn.countAll<number>().filterWhereRef('creator', '=', 'member').as('createdCount'),
      fn.countAll<number>().filterWhere('status', 'in', ['joined', 'completed']).as('joinedCount'),
      fn.countAll<number>().filterWhere('status', '=', 'completed').as('completedCount'),
    ])
    .where('member', 'in', await circleOf(db, user))
    .groupBy('member');
  const found = await db
    .selectFrom(counted.as('counted'))
    .innerJoin('accounts', 'accounts.id', 'userId')
    .select(['userId', 'name as userName', 'createdCount', 'joinedCount', 'completedCount'])
    .execute();
  const rows = found.map((row) => ({
    ...row,
    score: 3 * row.createdCount + 2 * row.joinedCount + 5 * row.completedCount,
  }));
  return rows.sort(
    (a, b) =>
      b.score - a.score ||
      b.completedCount - a.completedCount ||
      b.joinedCount - a.joinedCount ||
      a.userName.localeCompare(b.userName, 'tr'),
  );
}

const none = { success: false, data: [] };

export const challengeCalls = [
  call('POST /endpoints/friend_challenge.php?action=create', {
    session: 'user',
    queued: true,
    body: challenge,
    answer: async (ask) => {
      const { db, user, body } = ask;
      if (body.creatorUserId !== user.id) throw notYours();
      if (body.endAt <= body.startAt) throw malformed();
      const invited = await addChallenge(db, user.id, body);
      const push = (t: Translate) => ({
        title: t('app.server.push.challengeTitle'),
        body: t('app.server.push.challengeBody', { name: user.name, title: body.title }),
      });
      ask.inBackground(() => sendPush(ask, invited, push));
      return { success: true };
    },
  }),

  call('POST /endpoints/friend_challenge.php?action=update', {
    session: 'user',
    queued: true,
    body: change,
    answer: async ({ db, user, body }) => {
      if (body.editorUserId !== user.id) throw notYours();
      await changeChallenge(db, user.id, body);
      return { success: true };
    },
  }),

  call('POST /endpoints/friend_challenge.php?action=respond', {
    session: 'user',
    queued: true,
    body: response,
    answer: async ({ db, user, body, now }) => {
      await respond(db, user.id, now, body);
      return { success: true };
    },
  }),

  call('GET /endpoints/friend_challenge.php?action=list', {
    session: 'user',
    demo: none,
    answer: async ({ db, owner }) => ({ success: true, data: await challengesOf(db, owner) }),
  }),

  call('GET /endpoints/friend_challenge.php?action=leaderboard', {
    session: 'user',
    demo: none,
    answer: async ({ db, owner }) => ({ success: true, data: await challengeTable(db, owner) }),
  }),
];
