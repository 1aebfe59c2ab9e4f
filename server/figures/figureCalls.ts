import { z } from 'zod';
import { isFriend } from '../friends/friendships.ts';
import { call } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';
import { dayFigures } from './dayFigures.ts';
import { friendsWeekCall, SHOWN_TO_FRIENDS } from './friendsWeek.ts';
import { plausible } from './plausible.ts';
import { metric, readingCalls } from './readings.ts';
import { readOutCalls } from './readOuts.ts';

/** What sources measure and count, and how the days went by it. */
export const figureCalls = [
  ...readingCalls,
  ...readOutCalls,
  friendsWeekCall,

  call('GET /endpoints/health_metric.php?action=trend', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({ metric, days: z.coerce.number().int().min(1).max(366) }),
    // What the table of friends needs.
    mayAskFor: ({ query, ...ask }) => query.days <= 7 && SHOWN_TO_FRIENDS.includes(query.metric) && isFriend(ask),
    answer: async ({ db, owner, user, query, zone, now }) => {
      const today = dayOf(now, zone);
      const from = addDays(today, 1 - query.days);
      const figures = await dayFigures(db, query.metric, { owner, from, to: today, zone });
      if (figures.size === 0) return { success: true, entries: [] }; // the phone then shows its own
      const days = Array.from({ length: query.days }, (_, i) => addDays(from, i));
      const shown = (value?: number) => (owner === user.id ? value : plausible(query.metric, value)) ?? 0;
      return { success: true, entries: days.map((dayKey) => ({ dayKey, value: shown(figures.get(dayKey)) })) };
    },
  }),
];
