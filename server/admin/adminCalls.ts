import { sql } from 'kysely';
import { call } from '../http/calls.ts';
import { notFound } from '../http/refusals.ts';
import { exitRatings } from '../records/stories.ts';
import { learntFoodCalls } from './learntFoodCalls.ts';
import { findMember, listMembers } from './members.ts';
import { moderateMember } from './moderation.ts';
import { pushToolCalls } from './pushToolCalls.ts';

/** One member could send so many ratings that nobody else's would count. */
const MOST_OF_MEMBER = 100;

export const adminCalls = [
  call('GET /api/users', { session: 'administrator', answer: ({ db, now }) => listMembers(db, now) }),

  // The panel fetches both lists by their own calls at the same moment; filling these would double its download.
  call('GET /api/admin/stats', { session: 'administrator', answer: () => ({ users: [], foods: [] }) }),

  call('GET /api/admin/users/:id/detail', {
    session: 'administrator',
    answer: async ({ db, params: { id = '' }, now }) => {
      const user = await findMember(db, id, now);
      if (!user) throw notFound();
      return { success: true, user };
    },
  }),

  call('GET /api/admin/feedback', {
    session: 'administrator',
    answer: async ({ db }) => {
      const ranked = db
        .selectFrom('records')
        .select(['owner', 'data', 'at'])
        .select(sql<number>`row_number() over (partition by owner order by at desc)`.as('place'))
        .where('family', '=', sql.lit(exitRatings.name)); // a literal, for the partial index
      const rows = await db
        .selectFrom(ranked.as('ranked'))
        .select(['owner', 'data'])
        .where('place', '<=', MOST_OF_MEMBER)
        .orderBy('at', 'desc')
        .execute();
      return { success: true, ratings: rows.map(({ owner, data }) => ({ ...JSON.parse(data), userId: owner })) };
    },
  }),

  moderateMember,
  ...learntFoodCalls,
  ...pushToolCalls,
];
