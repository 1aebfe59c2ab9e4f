import { z } from 'zod';
import type { DayKey } from '../../src/shared/days.ts';
import { type Db, withLock } from '../db/database.ts';
import { circleOf } from '../friends/friendships.ts';
import { call, type Owner } from '../http/calls.ts';
import { addDays, dayOf, ownDay } from '../http/days.ts';
import { dayOfMaking, number } from '../http/shapes.ts';

const MOST_A_DAY = 5000;

const award = z.object({ points: number, lifetime: number, dayKey: dayOfMaking });

/**
 * Adds what a phone has awarded. Its total makes up for awards that it could not report; the lower total of a second
 * phone takes nothing away.
 */
const addPoints = (db: Db, owner: Owner, day: DayKey, { points, lifetime }: z.output<typeof award>) =>
  withLock(db, `points of ${owner}`, async (tx) => {
    const days = await tx.selectFrom('points').select(['day', 'points']).where('owner', '=', owner).execute();
    const total = days.reduce((sum, one) => sum + one.points, 0);
    const today = days.find((one) => one.day === day)?.points ?? 0;
    const gain = Math.min(Math.max(points, lifetime - total), MOST_A_DAY - today);
    if (gain <= 0) return;
    await tx
      .insertInto('points')
      .values({ owner, day, points: gain })
      .onConflict((known) => known.columns(['owner', 'day']).doUpdateSet({ points: today + gain }))
      .execute();
  });

/** What each user has earned from a day on. Banned and suspended members are not ranked. */
const earned = (db: Db, from: string) =>
  db
    .selectFrom('points')
    .innerJoin('accounts', 'accounts.id', 'points.owner')
    .select(({ fn }) => ['accounts.id', 'name', fn.sum<number>('points').as('points')])
    .where('day', '>=', from)
    .where('status', '=', 'active')
    .groupBy(['accounts.id', 'name'])
    .having(({ fn }) => fn.sum('points'), '>', 0);

interface Asker {
  owner: string;
  zone: string;
  now: string;
}

const weekOf = ({ zone, now }: Asker) => addDays(dayOf(now, zone), -6);

/** The user's place among all, by the points of the last 7 days. Nobody has one without points. */
export async function globalPlace(db: Db, asker: Asker): Promise<number | undefined> {
  const week = earned(db, weekOf(asker));
  const own = await week.where('accounts.id', '=', asker.owner).executeTakeFirst();
  if (!own) return undefined;
  const { ahead } = await db
    .selectFrom(week.as('ranked'))
    .select(({ fn }) => fn.countAll<number>().as('ahead'))
    .where('points', '>', own.points)
    .executeTakeFirstOrThrow();
  return ahead + 1;
}

/** The best three of the user and the active friends, and the user's place among them. */
export async function podium(db: Db, asker: Asker) {
  const ranked = await earned(db, weekOf(asker))
    .where('accounts.id', 'in', await circleOf(db, asker.owner))
    .orderBy('points', 'desc')
    .orderBy('name')
    .execute();
  const own = ranked.find(({ id }) => id === asker.owner);
  return {
    top3: ranked.slice(0, 3).map(({ id, name }) => ({ id, name })),
    sira: own && ranked.filter(({ points }) => points > own.points).length + 1,
  };
}

export const scoreCalls = [
  call('POST /saveScore.php', {
    session: 'user',
    body: award,
    answer: async ({ db, owner, body, zone, now }) => {
      // Rankings are of the last days: a phone whose clock is wrong earns today.
      await addPoints(db, owner, ownDay({ ...body, time: now }) ?? dayOf(now, zone), body);
      return { success: true };
    },
  }),

  call('GET /endpoints/leaderboard.php', {
    session: 'user',
    demo: {},
    answer: async (ask) => ({ sira: await globalPlace(ask.db, ask) }),
  }),

  call('GET /endpoints/podium.php?action=get', {
    session: 'user',
    demo: { top3: [] },
    answer: (ask) => podium(ask.db, ask),
  }),
];
