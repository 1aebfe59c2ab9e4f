/*
 * Tests how readings and meals from phones become one figure per day, through the same HTTP calls
 * the app uses. Each test sets the clock, signs up a new member, sends readings and mostly checks
 * the `trend` answer. The hard cases are days that differ between time zones, data that comes
 * late, twice or out of order, and several phones of one user. The clock has to be set first,
 * since both the default time of a reading and the server's idea of today follow it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
afterEach(() => void vi.useRealTimers());

const upsert = '/endpoints/health_metric.php?action=upsert';
const list = '/endpoints/health_metric.php?action=list&hours=168&limit=400&metric=';
const trend = (metric: string, days = 7) => `/endpoints/health_metric.php?action=trend&days=${days}&metric=${metric}`;

/** A member whose day is the given moment, with a way to send readings and to read the last week's figures. */
async function memberAt(now: string, zone = 'Europe/Istanbul') {
  // Only `Date` is faked, so that real timers keep the requests going. `vi.setSystemTime` can
  // later move the same clock on.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) });
  const member = await server.member({ zone });
  // Gives each reading an id of its own, so that one is a repeat only if a test passes the same
  // `id`.
  let count = 0;
  return {
    ...member,
    // `phone` can be a second device of the same user, for instance one in another time zone; the
    // `userId` stays that of the member. The fields of `reading` come last and override the
    // defaults.
    send: (reading: object, phone = member) =>
      phone.post(upsert, {
        id: `metric-${count++}`,
        userId: member.id,
        metric: 'steps',
        unit: 'step',
        source: 'device_steps',
        recordedAt: new Date().toISOString(),
        ...reading,
      }),
    // Turns the last seven days into an object by month and day, so `2026-03-25` is found under
    // `03-25`. It is empty if the server knows none of the days.
    figures: async (metric = 'steps'): Promise<Record<string, number>> => {
      const { entries } = (await member.get(trend(metric))).body;
      return Object.fromEntries(
        entries.map(({ dayKey, value }: { dayKey: string; value: number }) => [dayKey.slice(5), value]),
      );
    },
  };
}

const at = (time: string) => `2026-03-25T${time}:00.000Z`;

// The order of `readings` is the order in which they arrive, which is not always that of
// `recordedAt`. In the first case 4 glasses arrive last but were recorded before the 5, so 5
// stays. For steps neither order matters, as the highest value wins.
test.each([
  {
    why: 'a reading is the figure of the whole day: the newest counts, also when an older one comes late',
    metric: 'water',
    readings: [
      { value: 3, recordedAt: at('09:00') },
      { value: 5, recordedAt: at('11:00') },
      { value: 4, recordedAt: at('10:00') },
    ],
    figure: 5,
  },
  {
    why: 'of steps the source that counted most',
    metric: 'steps',
    readings: [
      { value: 4000, source: 'device_steps', recordedAt: at('10:00') },
      { value: 2500, source: 'walk_tracking', recordedAt: at('11:00') },
    ],
    figure: 4000,
  },
  {
    why: 'jumps are no steps',
    metric: 'steps',
    readings: [
      { value: 300, recordedAt: at('10:00') },
      { value: 900, source: 'jump_game', unit: 'jump', recordedAt: at('11:00') },
    ],
    figure: 300,
  },
  {
    why: 'a try-out of the sleep recorder is no night',
    metric: 'sleep',
    readings: [
      { value: 7, source: 'health_connect', recordedAt: at('07:00') },
      { value: 0.1, source: 'sleep_recording', recordedAt: at('11:00') },
    ],
    figure: 7,
  },
  {
    why: 'the phone that lay at home does not take back the steps of the one that was carried',
    metric: 'steps',
    readings: [
      { value: 8000, recordedAt: at('10:00') },
      { value: 20, recordedAt: at('11:00') },
    ],
    figure: 8000,
  },
  {
    why: 'of other figures the newest of all sources',
    metric: 'calories',
    readings: [
      { value: 900, source: 'food_ai:Pilav', recordedAt: at('10:00') },
      { value: 700, source: 'beverage_tracking', recordedAt: at('11:00') },
    ],
    figure: 700,
  },
  {
    why: 'the points of the day can fall below zero',
    metric: 'score',
    readings: [{ value: -5, recordedAt: at('10:00') }],
    figure: -5,
  },
  {
    why: 'a phone whose clock runs ahead does not keep later readings out',
    metric: 'water',
    readings: [
      { value: 8, recordedAt: '2027-01-01T00:00:00.000Z' },
      { value: 9, recordedAt: at('12:00') },
    ],
    figure: 9,
  },
])('$why', async ({ metric, readings, figure }) => {
  const { send, figures } = await memberAt(at('12:00'));
  for (const reading of readings) expect((await send({ metric, ...reading })).body).toEqual({ success: true });
  // The day before has no reading, yet is reported as 0, because the trend fills gaps once any day
  // is known. `toMatchObject` leaves the other five days unchecked.
  expect(await figures(metric)).toMatchObject({ '03-24': 0, '03-25': figure });
});

// `before` is the last millisecond of one local day, `after` the first moment of the next, and
// `now` half an hour later. Berlin is two hours ahead of UTC once the clocks have gone forward, so
// midnight is at 22:00 UTC; after they go back it is one hour, so 23:00 UTC.
test.each([
  {
    why: 'midnight in Istanbul is not midnight in UTC',
    zone: 'Europe/Istanbul',
    now: '2026-03-25T21:30:00.000Z',
    before: '2026-03-25T20:59:59.999Z',
    after: '2026-03-25T21:00:00.000Z',
    days: ['03-25', '03-26'],
  },
  {
    why: 'the day on which the clocks go forward has 23 hours',
    zone: 'Europe/Berlin',
    now: '2026-03-29T22:30:00.000Z',
    before: '2026-03-29T21:59:59.999Z',
    after: '2026-03-29T22:00:00.000Z',
    days: ['03-29', '03-30'],
  },
  {
    why: 'the day on which they go back has 25',
    zone: 'Europe/Berlin',
    now: '2026-10-25T23:30:00.000Z',
    before: '2026-10-25T22:59:59.999Z',
    after: '2026-10-25T23:00:00.000Z',
    days: ['10-25', '10-26'],
  },
])('$why', async ({ zone, now, before, after, days: [yesterday = '', today = ''] }) => {
  const { send, figures, post } = await memberAt(now, zone);
  // The larger value goes to the older day on purpose: if both fell on one day, the highest would
  // win and the 10 could not show up.
  await send({ value: 7000, recordedAt: before });
  await send({ value: 10, recordedAt: after });
  expect(await figures()).toMatchObject({ [yesterday]: 7000, [today]: 10 });

  // Meals add up on the same days, whatever a phone that does not know all of them says.
  for (const [id, createdAt] of Object.entries({ a: before, b: before, c: after })) {
    // Sent without a `dayKey`, so the day has to come from `createdAt`. Two meals of 300 before
    // midnight make 600, the one after it 300.
    const meal = { id, kind: 'food', title: 'Pilav', amountLabel: '1', calories: 300, waterGlasses: 0, createdAt };
    await post('/endpoints/consumption.php?action=save', meal);
  }
  expect(await figures('calories')).toMatchObject({ [yesterday]: 600, [today]: 300 });
  // This is the newest word on calories, but a sum of meals replaces a phone's reading for the
  // same day.
  await send({ metric: 'calories', value: 450, recordedAt: now });
  expect(await figures('calories')).toMatchObject({ [yesterday]: 600, [today]: 300 });
});

test('the day’s calories are those of all its meals, also of late and removed ones, whatever phones have counted', async () => {
  const { send, figures, get, post } = await memberAt(at('12:00'));
  const meal = { kind: 'food', title: 'Pilav', amountLabel: '1', waterGlasses: 0, createdAt: at('09:00') };
  const save = (id: string, calories: number) =>
    post('/endpoints/consumption.php?action=save', { ...meal, id, calories, dayKey: '2026-03-25' });
  await save('dinner', 500);
  await send({ metric: 'calories', value: 500, recordedAt: at('11:00') });
  // It is now the 26th, so the next meal arrives a day late for the 25th. The move also makes the
  // 25th a finished day, which the `days` call below needs, as that leaves out today.
  vi.setSystemTime(new Date('2026-03-26T09:00:00.000Z'));
  await save('late', 2000);
  expect(await figures('calories')).toMatchObject({ '03-25': 2500 });
  for (const id of ['dinner', 'late']) {
    await post('/endpoints/consumption.php?action=remove', { id, createdAt: meal.createdAt, dayKey: '2026-03-25' });
  }
  const { days } = (await get('/endpoints/health_metric.php?action=days&days=31')).body;
  // The removed meals still hold the day at 0. Without them the phone's reading of 500 would count
  // again.
  expect(days).toEqual([{ dayKey: '2026-03-25', metrics: { calories: 0 } }]);
});

test('a phone whose clock is a little fast begins its new day without touching the old one', async () => {
  const { send, figures, get, post } = await memberAt('2026-03-25T20:55:00.000Z'); // five to midnight in Istanbul
  // 00:05 on the 26th in Istanbul, ten minutes ahead of the server's clock.
  const later = '2026-03-25T21:05:00.000Z';
  await send({ metric: 'distance_km', value: 9 });
  await send({ metric: 'distance_km', value: 0.1, recordedAt: later });
  const meal = {
    id: 'a',
    kind: 'food',
    title: 'Süt',
    amountLabel: '1',
    calories: 90,
    waterGlasses: 0,
    createdAt: later,
  };
  await post('/endpoints/consumption.php?action=save', meal);
  vi.setSystemTime(new Date('2026-03-25T21:10:00.000Z'));
  // The server has reached the 26th, and the early reading is found there, with the 9 km of the
  // 25th intact.
  expect(await figures('distance_km')).toMatchObject({ '03-25': 9, '03-26': 0.1 });
  expect((await get('/endpoints/consumption.php?action=list&day_key=2026-03-26')).body.entries).toHaveLength(1);
});

// Each phone reports its own pair of numbers under its own name, and the second is taken off the
// first: `a: [3, 1]` stands for 2 glasses. With `b: [2, 0]` the day has 4, although no single
// reading says so.
test('glasses counted on several phones add up, however often and in whatever order they come', async () => {
  const { send, figures, get } = await memberAt(at('12:00'));
  const water = { metric: 'water', unit: 'glass', source: 'water_tracking_animated' };
  const counts = [
    { id: 'a1', value: 3, glasses: { a: [3, 0] }, recordedAt: at('09:00') },
    { id: 'b1', value: 2, glasses: { b: [2, 0] }, recordedAt: at('10:00') },
    { id: 'a2', value: 2, glasses: { a: [3, 1] }, recordedAt: at('09:30') },
  ];
  // The second round sends the old `a: [3, 0]` after `a: [3, 1]`, which must not bring the removed
  // glass back.
  for (const count of [...counts, ...counts]) expect((await send({ ...water, ...count })).body.success).toBe(true);
  expect(await figures('water')).toMatchObject({ '03-24': 0, '03-25': 4 });
  const { entries } = (await get(`${list}water`)).body;
  // The counts are merged into one entry, which has the latest `recordedAt` of them, not that of
  // the last to arrive.
  expect(entries).toMatchObject([{ value: 4, glasses: { a: [3, 1], b: [2, 0] }, recordedAt: at('10:00') }]);
  // Neither the odd phone name nor a single number instead of a pair may get through.
  expect((await send({ ...water, value: 1, glasses: { __proto__x: [1] } })).body.success).toBe(false);
});

test('glasses that arrive late count on the day on which they were drunk, also when a phone abroad counted after them', async () => {
  const { id, token, send, figures } = await memberAt('2026-03-26T09:00:00.000Z');
  const water = { metric: 'water', unit: 'glass', source: 'water_tracking_animated' };
  const inNewYork = { id, token, ...server.phone(token, 'America/New_York') };
  // 02:00 UTC is 22:00 on the 25th in New York, but already 05:00 on the 26th in Istanbul. The
  // zone of the sending phone decides, so these 2 glasses join the 1 from Istanbul on the 25th.
  await send({ ...water, value: 2, glasses: { a: [2, 0] }, recordedAt: '2026-03-26T02:00:00.000Z' }, inNewYork);
  await send({ ...water, value: 1, glasses: { b: [1, 0] }, recordedAt: at('17:00') });
  expect(await figures('water')).toMatchObject({ '03-25': 3, '03-26': 0 });
});

// The same `id` comes with three different days, the last of them going back in time.
// `constructor` is a name that plain objects already inherit, so a careless lookup would find
// something under it. That reading is refused with status 200, not with a server error.
test('no reading makes the server fail, whatever the phone calls it or itself', async () => {
  const { send, figures } = await memberAt(at('12:00'));
  for (const day of [20, 23, 21]) {
    const recordedAt = `2026-03-${day}T10:00:00.000Z`;
    expect(await send({ id: 'same', value: day, recordedAt })).toMatchObject({ status: 200 });
    const water = { metric: 'water', value: 1, glasses: { constructor: [1, 0] }, recordedAt };
    expect(await send(water)).toMatchObject({ status: 200, body: { success: false } });
  }
  expect(await figures()).toMatchObject({ '03-20': 20, '03-23': 23 });
});

test('a reading whose answer was lost stays on its day when the phone sends it again from another zone', async () => {
  const { id, token, send, figures } = await memberAt('2026-03-25T23:30:00.000Z'); // the 26th in Istanbul
  await send({ value: 9000, recordedAt: '2026-03-25T20:00:00.000Z' });
  // 02:00 on the 26th in Istanbul, but 19:00 on the 25th in New York. Sent again from there, the
  // reading must not move to the 25th or be stored there a second time.
  const night = { id: 'night', value: 40, recordedAt: '2026-03-25T23:00:00.000Z' };
  const pulse = { ...night, id: 'pulse', metric: 'heart_rate', value: 60 };
  const inNewYork = { id, token, ...server.phone(token, 'America/New_York') };
  for (const reading of [night, pulse]) {
    await send(reading);
    await send(reading, inNewYork);
  }
  expect(await figures()).toMatchObject({ '03-25': 9000, '03-26': 40 });
  // The pulse shows what the steps would hide: a second copy with 40 steps on the 25th would
  // vanish behind the 9000, but one with a pulse of 60 would turn this 0 into 60.
  expect(await figures('heart_rate')).toMatchObject({ '03-25': 0, '03-26': 60 });
});

test('heart rates are kept one by one, each once', async () => {
  const { send, get, figures } = await memberAt(at('12:00'));
  const pulse = { metric: 'heart_rate', unit: 'bpm', source: 'health_connect_sample' };
  for (const value of [24, 241]) {
    expect((await send({ ...pulse, value })).body).toMatchObject({ success: false });
  }
  // `first-again` has the same moment and value as `first` and takes its place. `too-old` is one
  // millisecond beyond the 168 hours that the list asks for.
  const samples = [
    { id: 'second', value: 80, recordedAt: at('11:00') },
    { id: 'first', value: 70, recordedAt: at('10:00') },
    { id: 'first-again', value: 70, recordedAt: at('10:00') },
    { id: 'too-old', value: 90, recordedAt: '2026-03-18T11:59:59.999Z' },
  ];
  for (const sample of samples) await send({ ...pulse, ...sample });
  const { entries } = (await get(`${list}heart_rate`)).body;
  expect(entries).toMatchObject([samples[0], samples[2]]);
  // The newest sample of the day stands for it, here the 80 from 11:00.
  expect(await figures('heart_rate')).toMatchObject({ '03-25': 80 });
});

// An empty list rather than 365 zeros, which the phone could not tell from real figures.
test('the phone shows its own trend when the server knows no day of it', async () => {
  const { get } = await memberAt(at('12:00'));
  expect((await get(trend('sleep', 365))).body.entries).toEqual([]);
});

// Each case spoils one field of a reading that is otherwise accepted. The refusal is in the body,
// while the status stays 200.
test.each([
  { reading: { metric: 'weight' }, why: 'no figure of this name' },
  { reading: { value: -1 }, why: 'fewer than no steps' },
  { reading: { recordedAt: 'yesterday' }, why: 'no time' },
])('refuses a reading for good: $why', async ({ reading }) => {
  const { send } = await memberAt(at('12:00'));
  expect(await send({ value: 1, ...reading })).toMatchObject({ status: 200, body: { success: false } });
});
