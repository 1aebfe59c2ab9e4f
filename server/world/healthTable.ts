import { setImmediate } from 'node:timers/promises';
import { COUNTRY_OPTIONS, getCountryCodeFromValue } from '../../src/shared/countries.ts';
import type { DayKey } from '../../src/shared/days.ts';
import type { Db } from '../db/database.ts';
import { dayFigures } from '../figures/dayFigures.ts';
import { plausible } from '../figures/plausible.ts';
import type { Metric } from '../figures/readings.ts';
import { call } from '../http/calls.ts';
import { addDays, dayOf } from '../http/days.ts';
import { bodyMetricsOf } from '../records/bodyMetrics.ts';
import type { Services } from '../services.ts';

const DAYS = 30;
const LASTS_MS = 60 * 60 * 1000;
/**
 * The mean of fewer tells too much of each: with four invented accounts beside a real member, a stranger could work out
 * what that person weighs.
 */
const LEAST_MEMBERS = 50;
/** Exact means of large figures would still tell it. The others are small: a whole number is coarse enough. */
const ROUNDED_TO: Record<string, number> = { avg_steps: 100, avg_calories: 100 };
/** So many tell the mean of a country; measuring everybody would take minutes. */
const MOST_MEMBERS = 200;

type Figures = Record<string, number | undefined>;

const mean = (values: number[]) =>
  values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : undefined;

/** A member's daily means, as far as there are any. */
async function figuresOf(db: Db, owner: string, today: DayKey): Promise<Figures> {
  const from = addDays(today, 1 - DAYS);
  const to = addDays(today, 1); // east of here it has begun already
  const daily = async (metric: Metric) => {
    const days = await dayFigures(db, metric, { owner, from, to, zone: 'UTC' });
    return [...days.values()].flatMap((value) => plausible(metric, value) ?? []);
  };
  const points = await db
    .selectFrom('points')
    .select('points')
    .where('owner', '=', owner)
    .where('day', '>=', from)
    .execute();
  const jumps = await db
    .selectFrom('readings')
    .select('value')
    .where('owner', '=', owner)
    .where('metric', '=', 'steps')
    .where('source', '=', 'jump_game')
    .where('slot', '>=', from)
    .execute();
  const { currentWeight, heightCm } = await bodyMetricsOf(db, owner);
  return {
    avg_vie: mean(points.map((day) => day.points)),
    avg_steps: mean(await daily('steps')),
    avg_sleep_min: mean((await daily('sleep')).map((hours) => hours * 60)),
    avg_water: mean(await daily('water')),
    avg_jump: mean(jumps.flatMap((day) => plausible('jumps', day.value) ?? [])),
    avg_calories: mean(await daily('calories')),
    avg_weight: plausible('weightKg', currentWeight),
    avg_height: plausible('heightCm', heightCm),
  };
}

/** What the members of each country make of their days, on average. */
async function measureCountries(db: Db, today: DayKey) {
  const members = await db
    .selectFrom('accounts')
    .select(['id', 'country'])
    .where('status', '=', 'active')
    .where('country', 'is not', null)
    .orderBy('usedAt', 'desc')
    .execute();
  const countries = new Map<string, Figures[]>();
  for (const { id, country } of members) {
    const code = getCountryCodeFromValue(country);
    const measured = countries.get(code) ?? [];
    if (measured.length === MOST_MEMBERS) continue;
    const figures = await figuresOf(db, id, today);
    if (Object.values(figures).some((figure) => figure !== undefined)) countries.set(code, [...measured, figures]);
    await setImmediate(); // others are waiting for their answers
  }
  return [...countries]
    .filter(([, { length }]) => length >= LEAST_MEMBERS)
    .map(([country_code, all]) => {
      const meanOf = (field: string) => {
        const known = all.map((figures) => figures[field]).filter((figure) => figure !== undefined);
        const step = ROUNDED_TO[field] ?? 1;
        return known.length >= LEAST_MEMBERS ? Math.round((mean(known) as number) / step) * step : undefined;
      };
      const country_name = COUNTRY_OPTIONS.find(({ code }) => code === country_code)?.name;
      const means = Object.fromEntries(Object.keys(all[0] ?? {}).map((field) => [field, meanOf(field)]));
      return { country_code, country_name, ...means, users: all.length };
    });
}

type Table = Awaited<ReturnType<typeof measureCountries>>;
const measuring = new WeakMap<Db, Promise<Table>>();

/** The new table, measured once however many ask. It is stored, so that nobody waits for it after a restart. */
function measure(db: Db, at: string): Promise<Table> {
  const running = measuring.get(db);
  if (running) return running;
  const run = async () => {
    const table = await measureCountries(db, dayOf(at, 'UTC'));
    const data = JSON.stringify({ at, table });
    await db
      .insertInto('serviceSettings')
      .values({ name: 'worldTable', data })
      .onConflict((known) => known.column('name').doUpdateSet({ data }))
      .execute();
    return table;
  };
  const next = run().finally(() => measuring.delete(db));
  measuring.set(db, next);
  return next;
}

/** The table of the last hour. While a new one is made, the old one is shown. */
async function readTable({ db, inBackground }: Services, now: string): Promise<Table> {
  const stored = await db
    .selectFrom('serviceSettings')
    .select('data')
    .where('name', '=', 'worldTable')
    .executeTakeFirst();
  const known = stored && (JSON.parse(stored.data) as { at: string; table: Table });
  if (known && Date.parse(now) - Date.parse(known.at) < LASTS_MS) return known.table;
  const next = measure(db, now);
  if (!known) return next;
  inBackground(() => next);
  return known.table;
}

export const worldCalls = [
  call('GET /dunya_saglik_tablosu.php', {
    session: 'none',
    demo: { ulkeler: [] },
    answer: async (ask) => {
      const { user, now } = ask;
      const own = user?.country && getCountryCodeFromValue(user.country);
      const isOwn = (country: { country_code: string }) => country.country_code === own;
      // The app selects the first one.
      const table = (await readTable(ask, now)).toSorted((a, b) => Number(isOwn(b)) - Number(isOwn(a)));
      return { ulkeler: table };
    },
  }),
];
