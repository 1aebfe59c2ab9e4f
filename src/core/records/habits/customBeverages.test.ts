/*
 * Checks how a user's own drinks are saved, capped and merged with the backend's copies. The tests
 * save by title with a faked clock, then read the user's list, the raw stored rows of all users or
 * the sync queue. Which of two copies survives depends on their update times, so most tests set
 * these to the minute.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import { CUSTOM_BEVERAGES, type CustomBeverage, getCustomBeverages, saveCustomBeverage } from './customBeverages.ts';

// Must run before the imports, whose modules may need a location while loading.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

/**
 * The base for all times here, in UTC because the stamps are compared as ISO strings.
 */
const noon = new Date(Date.UTC(2026, 2, 28, 12)).getTime();
const minutesPast = (minutes: number) => new Date(noon + minutes * 60_000).toISOString();
const save = (title: string, calories = 0, userId = '7') => saveCustomBeverage({ userId, title, calories });
/**
 * Reads the raw list with every user's rows, which getCustomBeverages would not show.
 */
const stored = () => readOptionalJSON<CustomBeverage[]>(CUSTOM_BEVERAGES.key);

beforeEach(() => {
  vi.useFakeTimers({ now: noon, toFake: ['Date'] });
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a user has one drink of a name, as Turkish reads it', async () => {
  const [first] = await save('Ayran', 80);
  vi.setSystemTime(noon + 60_000);
  const { id, createdAt } = first as CustomBeverage;
  // Spaces and case make no new drink: the id and creation time stay, while title, calories and
  // update time change.
  expect(await save(' ayran ', 90)).toMatchObject([
    { id, createdAt, title: 'ayran', calories: 90, amountLabel: '1 bardak', emoji: '🧃', updatedAt: minutesPast(1) },
  ]);
  await save('AYRAN', 70, '8');
  expect(await save('')).toHaveLength(1);
  await save('ICE TEA');
  expect((await save('ice tea')).map(({ title }) => title)).toEqual(['ayran', 'ICE TEA', 'ice tea']);
  // Five saves had a title, but the two of Ayran by user 7 share one entry, which leaves four.
  expect(await getSyncQueue()).toHaveLength(4);
});

test('the drink changed longest ago goes when there are more than 400', async () => {
  const drinks = Array.from({ length: 400 }, (_, i) => ({ id: `${i}`, userId: '8', title: `${i}` }));
  // Drink 0 was changed 500 minutes before noon and drink 399 only 101, so 0 is the oldest.
  await writeJSON(
    CUSTOM_BEVERAGES.key,
    drinks.map((drink, i) => ({ ...drink, updatedAt: minutesPast(i - 500) })),
  );
  // The 401st row belongs to user 7, yet it is a row of user 8 that goes: the cap covers all users
  // together.
  await save('Ayran');
  const ids = (await stored())?.map(({ id }) => id);
  expect(ids).toHaveLength(400);
  expect(ids).not.toContain('0');
});

test('a change counts also after that of a phone whose clock was ahead', async () => {
  // Stamped 12:30 while the phone's clock says 12:00. A change stamped by that clock alone would
  // lose to this copy at the next fetch.
  const entry = { id: 'a', title: 'Ayran', calories: 5, updated_at: minutesPast(30) };
  startBackend({ 'action=list': { entries: [entry] }, 'action=save': 500 });
  await getCustomBeverages('7');
  await save('Ayran', 80);
  expect(await getCustomBeverages('7')).toMatchObject([{ calories: 80 }]);
});

// The number is how many minutes the backend's copy is later than the phone's; only an earlier one
// loses.
test.each([
  { changed: 0, calories: 5, why: 'the backend’s copy on equal times' },
  { changed: 1, calories: 5, why: 'the backend’s newer copy' },
  { changed: -1, calories: 80, why: 'the phone’s newer copy' },
])('of two copies stays $why', async ({ changed, calories }) => {
  await save('Ayran', 80);
  await save('Ayran', 70, '8');
  // Comes without an id, so it can meet the phone's Ayran only by its name. The entry with a blank
  // title must be dropped.
  const entry = { title: 'AYRAN', calories: 5, amount_label: '1 kutu', updated_at: minutesPast(changed) };
  startBackend({ 'action=list': { entries: [entry, { title: ' ' }] }, 'action=save': 500 });
  expect(await getCustomBeverages('7')).toMatchObject([{ calories, userId: '7' }]);
  // The other user's drink of the same name keeps its 70 calories whichever copy wins.
  expect((await stored())?.map((drink) => [drink.userId, drink.calories])).toEqual([
    ['7', calories],
    ['8', 70],
  ]);
});

test('what comes for a user who has left meanwhile is not put on the phone of the next one', async () => {
  await phone.store.set('user-token', 'of 7');
  startBackend();
  // The token changes while the request is under way, so the reply arrives when another user is
  // signed in and must be discarded.
  vi.stubGlobal('fetch', async () => {
    await phone.store.set('user-token', 'of 8');
    return Response.json({ entries: [{ id: 'a', title: 'Ayran' }] });
  });
  expect(await getCustomBeverages('7')).toEqual([]);
  expect(await stored()).toEqual([]);
});
