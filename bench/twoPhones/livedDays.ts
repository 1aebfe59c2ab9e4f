import { dayFigures } from '../../server/figures/dayFigures.ts';
import type { Metric } from '../../server/figures/readings.ts';
import { addDays, boundsOfDay, dayOf } from '../../server/http/days.ts';
import type { startServer } from '../../server/testing/testServer.ts';
import {
  dayOfWalk,
  getAllLocalWalksForUser,
  saveWalkHistoryEntry,
} from '../../src/core/records/activity/walkHistory.ts';
import { getDaySteps, saveHealthMetricSnapshot } from '../../src/core/records/daily/healthMetrics.ts';
import { getLocalDailyMetricTrend } from '../../src/core/records/daily/metricTrend.ts';
import {
  getLocalFoodBasketDailySummaries,
  refreshGameRounds,
  saveFoodBasketSession,
} from '../../src/core/records/games/gameSessions.ts';
import { getLocalMoodHistory, refreshMoodHistory, ruhHaliKaydet } from '../../src/core/records/habits/moods.ts';
import { changeWaterGlasses } from '../../src/core/records/habits/waterDay.ts';
import { saveConsumptionEntry, shareTodayCalories } from '../../src/core/records/nutrition/consumptionLog.ts';
import { getLocalSleepDayHistory, refreshSleep, saveSleepSession } from '../../src/core/records/sleep/sleep.ts';
import { aNight } from '../../src/core/records/sleep/testing.ts';
import { aMeal } from '../../src/core/records/testing.ts';
import { refreshDayFigures, refreshLatestWalk } from '../../src/home/homeRefresh.ts';
import type { DayKey } from '../../src/shared/days.ts';
import { simulatePhones } from './simulatedPhones.ts';

// Days lived with two phones, through what the app's screens call, and what every record says of them afterwards.

const HOUR = 3_600_000;

export interface Life {
  days: number;
  firstDay: DayKey;
  home: string;
  /** Where the person is from a day on. Flights leave at 14:00 to the east, and half an hour after midnight to the west. */
  flights: Record<number, string>;
  /** Days on which a phone's clock is wrong until the evening, and by how many days. Its records count on its own day. */
  wrongClocks: Record<number, [phone: 0 | 1, daysAhead: number]>;
  /** Days on which a phone has no network. */
  offline: Record<number, 0 | 1>;
  walksADay: (day: number) => number;
}

type Figures = Record<string, number>;
const METRICS = ['calories', 'water', 'steps', 'sleep'] as const satisfies Metric[];
type Days = Record<(typeof METRICS)[number] | 'moods' | 'basket' | 'km', Figures>;

const noDays = (): Days => ({ calories: {}, water: {}, steps: {}, sleep: {}, moods: {}, basket: {}, km: {} });
const add = (figures: Figures, day: string, value: number) => {
  figures[day] = (figures[day] ?? 0) + value;
};

export async function liveWithTwoPhones(server: Awaited<ReturnType<typeof startServer>>, life: Life) {
  const member = await server.member();
  const { id } = member;
  const { newPhone, use } = simulatePhones(server, member);
  const phones = [await newPhone(), await newPhone()] as const;
  const truth = noDays();
  let zone = life.home;
  let at = 0;
  let taps = 0;

  /** Uses one phone at this hour of the day. The record of it belongs to the day that the phone shows. */
  const act = (day: DayKey, hour: number, which: 0 | 1, work: (day: string) => Promise<unknown>) => {
    at = Date.parse(boundsOfDay(day, zone).from) + hour * HOUR;
    return use(phones[which], at, zone, () => work(dayOf(Date.now(), zone)));
  };
  const eat = (calories: number) => async (day: string) => {
    await saveConsumptionEntry(aMeal({ userId: id, title: `Yemek ${++taps}`, calories }));
    await shareTodayCalories(id);
    add(truth.calories, day, calories);
  };
  const drink = (glasses: number) => async (day: string) => {
    await changeWaterGlasses(id, glasses);
    add(truth.water, day, glasses);
  };
  const step = (steps: number) => async (day: string) => {
    const value = (await getDaySteps(id)) + steps;
    await saveHealthMetricSnapshot({ userId: id, metric: 'steps', value, unit: 'step', source: 'device_steps' });
    add(truth.steps, day, steps);
  };
  const walk = (km: number) => async (day: string) => {
    const tarih = new Date().toISOString();
    await saveWalkHistoryEntry({
      id: `walk-${++taps}`,
      userId: id,
      tarih,
      adim: 900,
      mesafe: km,
      sure: 12,
      createdAt: tarih,
    });
    add(truth.km, day, km);
  };
  const wakeUp = (minutes: number) => async (day: string) => {
    await saveSleepSession(aNight(Date.now() - minutes * 60_000, minutes, { userId: id }));
    add(truth.sleep, day, minutes / 60);
  };
  const play = (score: number) => async (day: string) => {
    await saveFoodBasketSession(id, { score, correctCount: 5, wrongCount: 1 });
    add(truth.basket, day, score);
  };
  const feltAt: Figures = {};
  const feel = (moods: string[]) => async (day: string) => {
    await ruhHaliKaydet(id, moods);
    if (Date.now() < (feltAt[day] ?? 0)) return; // of a day's choices the latest counts
    feltAt[day] = Date.now();
    truth.moods[day] = moods.length;
  };
  /** What the screens do when they are opened. */
  const open = async () => {
    await refreshDayFigures(id);
    await refreshLatestWalk(id);
    await Promise.all([refreshSleep(id), refreshGameRounds(id), refreshMoodHistory(id)]);
  };

  async function morning(day: DayKey, i: number, other: 0 | 1) {
    await act(day, 7, 0, wakeUp(420 + (i % 5) * 12));
    await act(day, 8, other, eat(300 + (i % 7) * 10));
    await act(day, 8.2, 0, drink(2));
    await act(day, 9, 0, step(3000 + i));
  }
  async function evening(day: DayKey, i: number, other: 0 | 1) {
    await act(day, 18, 0, eat(700 + (i % 3) * 100));
    await act(day, 18.5, other, drink(3 + (i % 3)));
    await act(day, 19, 0, step(4000));
    for (let n = 0; n < life.walksADay(i); n += 1) await act(day, 19.5 + n / 10, 0, walk(2.5));
    await act(day, 21, other, play(10 + (i % 9)));
    await act(day, 22, 0, feel(i % 2 ? ['harika'] : ['normal', 'yorgun']));
  }

  for (let i = 0; i < life.days; i += 1) {
    const day = addDays(life.firstDay, i);
    const other = i % 2 ? 1 : 0;
    const offline = life.offline[i];
    phones.forEach((one, which) => {
      one.isOnline = offline !== which;
    });
    await morning(day, i, other);
    const wrongClock = life.wrongClocks[i];
    if (wrongClock) {
      const [clock, daysAhead] = wrongClock;
      phones[clock].aheadMs = daysAhead * 24 * HOUR + i; // no two records at the very same moment
      await act(day, 12, clock, open);
      await act(day, 12.2, clock, play(7));
      await act(day, 12.5, clock, drink(4));
      await act(day, 12.6, clock, feel(['uykulu']));
      await act(day, 12.8, clock, eat(80));
      await act(day, 13, clock, walk(1));
      if (clock === 0) await act(day, 13.2, clock, step(2000)); // the phone that is carried
      phones[clock].aheadMs = 0;
      await act(day, 15, clock, open);
    }
    const next = life.flights[i];
    const isEast = next && Date.parse(boundsOfDay(day, next).from) < Date.parse(boundsOfDay(day, zone).from);
    if (isEast) {
      zone = next; // lands the next morning
      continue;
    }
    await evening(day, i, other);
    if (next) {
      await act(day, 24.5, other, drink(1)); // the new day has begun, and ends again with the flight
      zone = next;
      await act(day, 20, other, open);
      await act(day, 20.5, other, drink(2));
      await act(day, 21.5, 0, eat(150));
    }
    for (const which of [0, 1] as const) await act(day, 23 + which / 10, which, open);
  }

  const lastDay = addDays(life.firstDay, life.days);
  phones.forEach((one) => {
    one.isOnline = true;
  });
  for (const which of [0, 1, 0, 1] as const) await act(lastDay, 6 + which / 10, which, open);

  /** What a phone shows without a network. */
  async function readPhone(which: 0 | 1): Promise<Days> {
    const days = noDays();
    phones[which].isOnline = false;
    await act(lastDay, 6.5, which, async () => {
      for (const metric of METRICS) {
        const trend = await getLocalDailyMetricTrend(id, metric, life.days + 2);
        days[metric] = Object.fromEntries(trend.map(({ dayKey, value }) => [dayKey, value]));
      }
      const nights = await getLocalSleepDayHistory(id);
      days.sleep = Object.fromEntries(nights.map(({ dayKey, durationMinutes }) => [dayKey, durationMinutes / 60]));
      const rounds = await getLocalFoodBasketDailySummaries(id);
      days.basket = Object.fromEntries(rounds.map(({ dayKey, totalScore }) => [dayKey, totalScore]));
      const moods = Object.entries(await getLocalMoodHistory(id));
      days.moods = Object.fromEntries(moods.map(([dayKey, ids]) => [dayKey, ids.length]));
      for (const one of await getAllLocalWalksForUser(id)) add(days.km, dayOfWalk(one), one.mesafe);
    });
    return days;
  }

  /** What the server tells a new phone, where it adds days up by itself. */
  async function readServer(): Promise<Partial<Days>> {
    const span = { owner: id, from: addDays(life.firstDay, -40), to: lastDay, zone };
    const days: Partial<Days> = {};
    for (const metric of METRICS) days[metric] = Object.fromEntries(await dayFigures(server.db, metric, span));
    return days;
  }

  const accounts = {
    'first phone': await readPhone(0),
    'second phone': await readPhone(1),
    server: await readServer(),
  };
  return { truth, accounts, lastDay };
}

/** Every figure of the days so far that differs from the truth, and how many were compared. */
export function compare({ truth, accounts, lastDay }: Awaited<ReturnType<typeof liveWithTwoPhones>>) {
  const wrong: string[] = [];
  let compared = 0;
  for (const [who, days] of Object.entries(accounts)) {
    for (const [what, told] of Object.entries(days) as [keyof Days, Figures][]) {
      const real = truth[what];
      for (const day of [...new Set([...Object.keys(told), ...Object.keys(real)])].filter((one) => one <= lastDay)) {
        const [is, should] = [told[day] ?? 0, real[day] ?? 0];
        if (is || should) compared += 1;
        // The server's rankings round sleep to a tenth of an hour.
        if (Math.abs(is - should) > (what === 'sleep' ? 0.051 : 0.001)) {
          wrong.push(`${who}, ${what} on ${day}: ${is}, truth ${should}`);
        }
      }
    }
  }
  return { compared, wrong: wrong.sort() };
}
