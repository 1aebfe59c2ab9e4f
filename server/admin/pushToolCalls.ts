import { z } from 'zod';
import { findAccount } from '../accounts/accounts.ts';
import { call } from '../http/calls.ts';
import { dayOf } from '../http/days.ts';
import { Refusal } from '../http/refusals.ts';
import { address, line, textUpTo } from '../http/shapes.ts';
import { sendBroadcast } from '../push/broadcast.ts';
import { statusOf } from './members.ts';

/** Whoever knows a whole endpoint can push to it. */
const SUFFIX_LENGTH = 6;

export const pushToolCalls = [
  call('POST /api/admin/push/broadcast', {
    session: 'administrator',
    body: z.object({ title: line, body: textUpTo(2000).transform((typed) => typed.trim()) }),
    answer: async (ask) => {
      if (!ask.body.title || !ask.body.body) throw new Refusal(400, 'app.server.fillAll');
      const counts = await sendBroadcast(ask, dayOf(ask.now, ask.zone), ask.body);
      if (counts.targetTokenCount > 0) return { success: true, ...counts };
      throw new Refusal(409, 'app.server.notFound', { fields: { reason: 'no_active_devices' } });
    },
  }),

  call('POST /api/admin/push/debug-user', {
    session: 'administrator',
    body: z.object({ email: address }),
    answer: async ({ db, body, now }) => {
      const account = await findAccount(db, body.email);
      if (!account) throw new Refusal(404, 'app.server.notFound', { fields: { reason: 'user_not_found' } });
      const rows = await db
        .selectFrom('pushTokens')
        .select(['id', 'platform', 'deviceName', 'appBuild', 'lastSeenAt', 'endpoint', 'goneAt'])
        .where('owner', '=', account.id)
        .orderBy('lastSeenAt', 'desc')
        .execute();
      const tokens = rows.map(({ endpoint, goneAt, ...token }) => ({
        ...token,
        isActive: goneAt === null,
        tokenSuffix: endpoint.slice(-SUFFIX_LENGTH),
      }));
      return {
        success: true,
        user: { name: account.name, email: account.email, status: statusOf(account, now) },
        tokenCount: tokens.length,
        activeTokenCount: tokens.filter(({ isActive }) => isActive).length,
        tokens,
      };
    },
  }),
];
