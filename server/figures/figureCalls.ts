/*
 * Gathers the calls about figures and adds two that report on days. Both get their values from
 * `dayFigures`, so they agree with each other on every day they share. `days` gives many metrics
 * for the finished days and leaves out what is unknown, while `trend` gives one metric up to today
 * and fills gaps with 0.
 */
import { z } from 'zod';
import { isFriend } from '../friends/friendships.ts';
import { call } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';
import { dayFigures } from './dayFigures.ts';
import { friendsWeekCall, SHOWN_TO_FRIENDS } from './friendsWeek.ts';
import { plausible } from './plausible.ts';
import { type Figure, metric, readingCalls } from './readings.ts';
import { readOutCalls } from './readOuts.ts';

const KEPT_BY_PHONES: Figure[] = ['steps', 'water', 'calories', 'sleep', 'score', 'score_card', 'distance_km'];

/** What sources measure and count, and how the days went by it. */
export const figureCalls = [
  ...readingCalls,
  ...readOutCalls,
  friendsWeekCall,

  // A phone keeps these for when it is offline: only here are the rows of all its user's phones added up.
  call('GET /endpoints/health_metric.php?action=days', {
    session: 'user',
    demo: { success: true, days: [] },
    query: z.object({ days: z.coerce.number().int().min(1).max(366) }),
    // Ends yesterday, as today is still changing. With 31 days asked on 26 March, it covers 23
    // February to 25 March. Days without a figure are missing, and the rest come in the order in
    // which the metrics first name them, not by date.
    answer: async ({ db, owner, query, zone, now }) => {
      const to = addDays(dayOf(now, zone), -1);
      const days = new Map<string, Partial<Record<Figure, number>>>();
      for (const metric of KEPT_BY_PHONES) {
        const figures = await dayFigures(db, metric, { owner, from: addDays(to, 1 - query.days), to, zone });
        // Adds this metric to what earlier rounds found for the day; a plain `set` would lose the
        // other metrics.
        for (const [day, value] of figures) days.set(day, { ...days.get(day), [metric]: value });
      }
      return { success: true, days: [...days].map(([dayKey, metrics]) => ({ dayKey, metrics })) };
    },
  }),

  call('GET /endpoints/health_metric.php?action=trend', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({ metric, days: z.coerce.number().int().min(1).max(366) }),
    // What the table of friends needs.
    mayAskFor: ({ query, ...ask }) => query.days <= 7 && SHOWN_TO_FRIENDS.includes(query.metric) && isFriend(ask),
    // Includes today: 7 days asked on 25 March begin on the 19th. One known day is enough to get
    // an entry for each of the 7.
    answer: async ({ db, owner, user, query, zone, now }) => {
      const today = dayOf(now, zone);
      const from = addDays(today, 1 - query.days);
      const figures = await dayFigures(db, query.metric, { owner, from, to: today, zone });
      if (figures.size === 0) return { success: true, entries: [] }; // the phone then shows its own
      const days = Array.from({ length: query.days }, (_, i) => addDays(from, i));
      // Friends get the value by way of `plausible`, the owner gets it as it is. Only a missing
      // value becomes 0, so a score of -5 stays -5.
      const shown = (value?: number) => (owner === user.id ? value : plausible(query.metric, value)) ?? 0;
      return { success: true, entries: days.map((dayKey) => ({ dayKey, value: shown(figures.get(dayKey)) })) };
    },
  }),
];
