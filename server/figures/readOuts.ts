import { z } from 'zod';
import { identityOf, looksOf } from '../accounts/accounts.ts';
import { type Ask, call } from '../http/calls.ts';
import { dayOf } from '../http/days.ts';
import { day, maybe } from '../http/shapes.ts';
import { goalOf } from '../records/calorieGoal.ts';
import { figureOf } from './dayFigures.ts';
import type { Metric } from './readings.ts';

/** The day that the phone takes for today: its clock may be past midnight before the server's is. */
const dayOfPhone = z.object({ day_key: maybe(day) });
type Asker = Pick<Ask<'user', unknown, z.output<typeof dayOfPhone>>, 'db' | 'owner' | 'zone' | 'now' | 'query'>;

const today = ({ query, zone, now }: Asker) => query.day_key ?? dayOf(now, zone);
const figure = (ask: Asker, metric: Metric) => figureOf(ask.db, metric, { ...ask, day: today(ask) });

/** These replace what the phone shows, so they leave out what is not known here. */
export const readOutCalls = [
  call('GET /get_daily_stats.php', {
    session: 'user',
    demo: {},
    query: dayOfPhone,
    answer: async (ask) => ({
      adim: await figure(ask, 'steps'),
      su: await figure(ask, 'water'),
      kalori: await figure(ask, 'calories'),
      uyku: await figure(ask, 'sleep'),
    }),
  }),

  call('GET /get_gunluk_veriler.php', {
    session: 'user',
    demo: {},
    query: dayOfPhone,
    answer: async (ask) => ({
      adim: await figure(ask, 'steps'),
      su: await figure(ask, 'water'),
      kalori: await figure(ask, 'calories'),
      hedefKalori: (await goalOf(ask.db, ask.owner, today(ask)))?.value,
    }),
  }),

  call('GET /get_user_data.php', {
    session: 'user',
    demo: {},
    answer: ({ user }) => ({
      id: user.id,
      name: user.name,
      email: user.email,
      ...looksOf(user),
      ...identityOf(user),
    }),
  }),
];
