import { setImmediate } from 'node:timers/promises';
import { circleOf } from '../friends/friendships.ts';
import { type Ask, call } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';
import { goalOf } from '../records/calorieGoal.ts';
import { dayFigures } from './dayFigures.ts';
import { plausible } from './plausible.ts';
import type { Metric } from './readings.ts';

export const SHOWN_TO_FRIENDS: Metric[] = ['steps', 'water', 'calories', 'sleep'];

/** A member's figures of the last 7 days, oldest first, and today's calorie goal. */
async function weekOf({ db, zone, now }: Ask, owner: string) {
  const to = dayOf(now, zone);
  const from = addDays(to, -6);
  const days = Array.from({ length: 7 }, (_, i) => addDays(from, i));
  const trends = SHOWN_TO_FRIENDS.map(async (metric) => {
    const figures = await dayFigures(db, metric, { owner, from, to, zone });
    return [metric, days.map((day) => plausible(metric, figures.get(day)) ?? 0)] as const;
  });
  return {
    userId: owner,
    ...Object.fromEntries(await Promise.all(trends)),
    calorieGoal: plausible('calories', (await goalOf(db, owner, to))?.value),
  };
}

/** The user's and all active friends' weeks in one reply: five requests for each friend would take seconds. */
export const friendsWeekCall = call('GET /endpoints/health_metric.php?action=friends', {
  session: 'user',
  demo: { success: true, data: [] },
  answer: async (ask) => {
    const weeks = [];
    for (const member of await circleOf(ask.db, ask.owner)) {
      try {
        weeks.push(await weekOf(ask, member));
      } catch (error) {
        ask.request.log.error(error, 'week of a friend left out');
      }
      await setImmediate(); // SQLite blocks the event loop: other requests get their turn after each friend
    }
    return { success: true, data: weeks };
  },
});
