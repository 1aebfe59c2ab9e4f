/*
 * Sends rows of several record families through the save and list calls of a running server and
 * compares what comes back. One parametrised block holds what four families have in common; the
 * tests after it cover days in a zone with a clock change, competing saves of one drink and short
 * lists. Members are made anew in each test, so rows left by another do not show.
 */
import { describe, expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

const at = '2026-03-25T18:00:00.000Z';
const aMeal = {
  id: 'meal-1',
  kind: 'food',
  title: 'Mercimek',
  amountLabel: '1 kase',
  calories: 180,
  waterGlasses: 0,
  createdAt: at,
};
const aDrink = {
  id: 'drink-1',
  title: 'Ihlamur',
  amountLabel: '200 ml',
  emoji: '🍵',
  calories: 2,
  createdAt: at,
  updatedAt: at,
};

/**
 * The list path ends in an open day_key, to which a test adds the day.
 */
const meals = {
  save: '/endpoints/consumption.php?action=save',
  list: '/endpoints/consumption.php?action=list&day_key=',
};
const drinks = {
  save: '/endpoints/custom_beverage.php?action=save',
  list: '/endpoints/custom_beverage.php?action=list',
};

const aWalk = {
  id: 'walk-1',
  tarih: at,
  adim: 4200,
  mesafe: 3.1,
  sure: 40,
  walkMode: 'burn-food',
  burnCompleted: false,
  heartSamples: [{ time: at, bpm: 110 }],
  createdAt: at,
};
const walks = {
  save: '/endpoints/walk_history.php?action=save',
  list: '/endpoints/walk_history.php?action=list',
};

/**
 * The figures agree with each other: from 20:00 to 04:00 are 480 minutes, and the one segment
 * lasts 12,000 ms, which is 12 seconds or 0.2 minutes.
 */
const aNight = {
  id: 'night-1',
  startedAt: '2026-03-24T20:00:00.000Z',
  endedAt: '2026-03-25T04:00:00.000Z',
  avgDb: 38.5,
  peakDb: 71,
  thresholdDb: 60,
  snoreCount: 1,
  totalSnoreMinutes: 0.2,
  totalDurationMinutes: 480,
  sleepScore: 88,
  segments: [{ start: 1774386000000, end: 1774386012000, peakDb: 71, avgDb: 64, durationSec: 12, startLabel: '00:00' }],
  createdAt: '2026-03-24T20:00:00.000Z',
  updatedAt: at,
};
const nights = {
  save: '/endpoints/sleep_session.php?action=save',
  list: '/endpoints/sleep_session.php?action=list',
};

/** What holds for every family: one line each. */
describe.each([
  { family: 'meals', save: meals.save, list: `${meals.list}2026-03-25`, row: aMeal, other: { title: 'mine' } },
  { family: 'own drinks', ...drinks, row: aDrink, other: { amountLabel: 'mine' } },
  { family: 'walks', ...walks, row: aWalk, other: { sure: 41 } },
  { family: 'nights', ...nights, row: aNight, other: { sleepScore: 87 } },
])('$family', ({ save, list, row, other }) => {
  test('come back as they were sent, once, to their owner alone', async () => {
    const [ayse, mehmet] = [await server.member(), await server.member()];
    for (let time = 0; time < 2; time++) {
      // The fields syncStatus and more must be gone when the row is listed, and the repeated save
      // must not add a second row.
      const sent = { ...row, userId: ayse.id, syncStatus: 'pending', more: 1 };
      expect(await ayse.post(save, sent)).toEqual({ status: 200, body: { success: true } });
    }
    expect((await ayse.get(list)).body.entries).toEqual([{ ...row, userId: ayse.id }]);
    expect((await mehmet.get(list)).body.entries).toEqual([]);

    // The same id on another phone is another row.
    await mehmet.post(save, { ...row, ...other });
    expect((await mehmet.get(list)).body.entries).toEqual([{ ...row, ...other, userId: mehmet.id }]);
    expect((await ayse.get(list)).body.entries).toEqual([{ ...row, userId: ayse.id }]);
  });
});

test('meals are listed by the day of the phone, newest first', async () => {
  const { post, get } = await server.member({ zone: 'America/New_York' });
  // In New York 8 March begins at 05:00 UTC and, with summer time in force by then, ends at 04:00
  // UTC on the 9th. Two rows lie on the inner edges of that day, one a millisecond before it and
  // one exactly on its end.
  for (const [id, createdAt] of Object.entries({
    before: '2026-03-08T04:59:59.999Z',
    first: '2026-03-08T05:00:00.000Z',
    last: '2026-03-09T03:59:59.999Z', // the clocks went forward: the day has 23 hours
    after: '2026-03-09T04:00:00.000Z',
  })) {
    await post(meals.save, { ...aMeal, id, createdAt });
  }
  const { entries } = (await get(`${meals.list}2026-03-08`)).body;
  expect(entries.map((entry: { id: string }) => entry.id)).toEqual(['last', 'first']);
});

test('of two saves of a drink the newest counts, whatever the order and the letter case', async () => {
  const { post, get } = await server.member();
  // The id follows the calories, so these drinks can only meet by their title: 'ILIK SÜT' and
  // 'ılık süt ' have to give one key.
  const save = (calories: number, title: string, updatedAt: string) =>
    post(drinks.save, { ...aDrink, id: `${calories}`, calories, title, updatedAt });
  const kept = async () => (await get(drinks.list)).body.entries.map((drink: { calories: number }) => drink.calories);

  await save(2, 'ILIK SÜT', '2026-03-25T18:00:00.000Z');
  await save(1, 'ılık süt ', '2026-03-25T17:00:00.000Z');
  expect(await kept()).toEqual([2]);
  // At equal times the later arrival wins.
  await save(3, 'ılık süt', '2026-03-25T18:00:00.000Z');
  expect(await kept()).toEqual([3]);

  // A phone whose clock runs ahead must not keep later saves out.
  await save(4, 'ılık süt', '2099-01-01T00:00:00.000Z');
  // Had 2099 been stored as it was sent, this save would count as older and 4 would stay.
  await save(5, 'ılık süt', new Date(Date.now() + 1000).toISOString());
  expect(await kept()).toEqual([5]);
});

test('a list gives the newest rows when the phone asks for fewer', async () => {
  const { post, get } = await server.member();
  // The months are saved in neither rising nor falling order, so the expected answer cannot come
  // from the order of arrival. The titles differ too, or the rows would replace each other.
  for (const month of ['02', '03', '01']) {
    await post(drinks.save, { ...aDrink, id: month, title: month, createdAt: `2026-${month}-01T00:00:00.000Z` });
  }
  const { entries } = (await get(`${drinks.list}&limit=2`)).body;
  expect(entries.map((entry: { id: string }) => entry.id)).toEqual(['03', '02']);
});
