import { z } from 'zod';
import { bodyMassIndex } from '../../src/shared/bodyMassIndex.ts';
import { roundTo } from '../../src/shared/numbers.ts';
import { identityOf, looksOf } from '../accounts/accounts.ts';
import { type Ask, call } from '../http/calls.ts';
import { addDays, boundsOfDay, dayOf } from '../http/days.ts';
import { day, maybe } from '../http/shapes.ts';
import { bodyMetricsOf, lastWeighings } from '../records/bodyMetrics.ts';
import { goalOf } from '../records/calorieGoal.ts';
import { emergencyContactsOf } from '../records/emergency.ts';
import { globalPlace, podium } from '../score/points.ts';
import { figureOf } from './dayFigures.ts';
import { listReadings, type Metric } from './readings.ts';

// Figures of today, one by one or several at once. Targets of steps and water are known to the phone alone. This version
// of the app works most of them out from its own records, but others may still ask.

type Asker = Pick<Ask, 'db' | 'owner' | 'zone' | 'now'>;

const today = ({ db, owner, zone, now }: Asker, metric: Metric, day = dayOf(now, zone)) =>
  figureOf(db, metric, { owner, zone, day });

const calorieTarget = async ({ db, owner, zone, now }: Asker, day = dayOf(now, zone)) =>
  (await goalOf(db, owner, day))?.value;

/** What the phone takes for today: its clock may be past midnight before the server's is. */
const dayOfPhone = z.object({ day_key: maybe(day) });

/** The last heart rates of the week, oldest first. */
async function heartRates({ db, owner, zone, now }: Asker) {
  const { from } = boundsOfDay(addDays(dayOf(now, zone), -6), zone);
  return (await listReadings(db, { owner, metric: 'heart_rate', from, limit: 48 })).map(({ value }) => value).reverse();
}

const eaten = async (ask: Asker) => ({
  gunluk_alinan: (await today(ask, 'calories')) ?? 0,
  hedef: await calorieTarget(ask),
});

const profileOf = ({ user }: Ask) => ({
  id: user.id,
  name: user.name,
  email: user.email,
  username: user.username,
  ...looksOf(user),
  ...identityOf(user),
});

const bmiOf = (kg = 0, cm?: number | null) => {
  const bmi = bodyMassIndex(kg, cm ?? 0);
  return bmi === null ? undefined : roundTo(bmi, 1);
};

/** A call that returns one figure of today, 0 when there is none. */
const readOut = (path: `/${string}`, field: string, metric: Metric) =>
  call(`GET ${path}`, {
    session: 'user',
    demo: { [field]: 0 },
    answer: async (ask) => ({ [field]: (await today(ask, metric)) ?? 0 }),
  });

export const readOutCalls = [
  readOut('/endpoints/su_son.php', 'bardak_sayisi', 'water'),
  readOut('/endpoints/su_bugun.php', 'bardak', 'water'),
  readOut('/endpoints/adim_son.php', 'adim_sayisi', 'steps'),
  readOut('/endpoints/adim_bugun.php', 'adim', 'steps'),
  call('GET /endpoints/kalori_bugun.php', { session: 'user', demo: { gunluk_alinan: 0 }, answer: eaten }),

  call('GET /endpoints/kilo_son_iki.php', {
    session: 'user',
    demo: {},
    answer: async ({ db, owner }) => {
      const [last, before] = await lastWeighings(db, owner, 2);
      return { bugun: last?.weight, onceki: before?.weight };
    },
  }),

  call('GET /endpoints/nabiz_hafta.php', {
    session: 'user',
    demo: { values: [] },
    answer: async (ask) => ({ values: await heartRates(ask) }),
  }),

  // These two replace what the phone shows, so they leave out what is not known here.
  call('GET /get_daily_stats.php', {
    session: 'user',
    demo: {},
    query: dayOfPhone,
    answer: async ({ query: { day_key }, ...ask }) => ({
      adim: await today(ask, 'steps', day_key),
      su: await today(ask, 'water', day_key),
      kalori: await today(ask, 'calories', day_key),
      uyku: await today(ask, 'sleep', day_key),
    }),
  }),
  call('GET /get_gunluk_veriler.php', {
    session: 'user',
    demo: {},
    query: dayOfPhone,
    answer: async ({ query: { day_key }, ...ask }) => ({
      adim: await today(ask, 'steps', day_key),
      su: await today(ask, 'water', day_key),
      kalori: await today(ask, 'calories', day_key),
      hedefKalori: await calorieTarget(ask, day_key),
    }),
  }),

  call('GET /get_user_data.php', { session: 'user', demo: {}, answer: profileOf }),

  call('GET /endpoints/profile_summary.php?action=get', {
    session: 'user',
    demo: { success: true, data: {} },
    answer: async (ask) => {
      const { currentWeight, heightCm } = await bodyMetricsOf(ask.db, ask.owner);
      const { contacts } = await emergencyContactsOf(ask.db, ask.owner);
      const overview = {
        nabiz: await heartRates(ask),
        su: { bardak: (await today(ask, 'water')) ?? 0 },
        kalori: await eaten(ask),
        adim: { adim: (await today(ask, 'steps')) ?? 0 },
        uyku: { saat: (await today(ask, 'sleep')) ?? 0 },
        podium: await podium(ask.db, ask),
        global: { sira: await globalPlace(ask.db, ask) },
        // An empty list would hide the contacts that the phone has.
        acil: contacts.length > 0 ? contacts.map(({ name, phone, email }) => ({ name, phone, email })) : undefined,
      };
      const bodyMetrics = { currentWeight, heightCm: heightCm ?? undefined, bmi: bmiOf(currentWeight, heightCm) };
      return { success: true, data: { user: profileOf(ask), bodyMetrics, overview } };
    },
  }),
];
