import { sql } from 'kysely';
import { call } from '../http/calls.ts';
import { notFound } from '../http/refusals.ts';
import { exitRatings } from '../records/stories.ts';
import { learntFoodCalls } from './learntFoodCalls.ts';
import { findMember, listMembers } from './members.ts';
import { moderateMember } from './moderation.ts';
import { pushToolCalls } from './pushToolCalls.ts';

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
      const rows = await db
        .selectFrom('records')
        .select(['owner', 'data'])
        .where('family', '=', sql.lit(exitRatings.name)) // a literal, for the partial index
        .orderBy('at', 'desc')
        .execute();
      return { success: true, ratings: rows.map(({ owner, data }) => ({ ...JSON.parse(data), userId: owner })) };
    },
  }),

  moderateMember,
  ...learntFoodCalls,
  ...pushToolCalls,
];
