/*
 * Measures what the whole app rests on: the first and later visits, the home screen, opening a
 * screen, storing a record, sending waiting records and the server's saving. Some entries need a
 * phone with a year of use, which their prepare step supplies; others start from a new visitor.
 * The entries about waiting writes fill the phone's queue through a service page before they
 * measure. Timing is mostly done inside the page, by functions that carry all they need with them.
 */
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import { openSession } from '../../server/accounts/sessions.ts';
import { createMember } from '../../tests/servicePage.ts';
import {
  afterAYear,
  codeFetched,
  FIRST_SCREEN,
  firstVisit,
  fromHome,
  fromTapTo,
  HOME_FIGURES,
  type Measure,
  median,
} from '../measuring.ts';
import { waitingWrites } from '../year.ts';

/** A tap that opens a screen while the phone is at work may take this long. */
const STILL_USABLE_MS = 300;
const WATER_FIGURES = '[data-screen="SuTakipAnimasyon"] dd';

/** Milliseconds from a tap on the water screen until its figure is updated and the phone has stored the record. */
async function fromTapToRecord(button: string, figure: string): Promise<number> {
  const screen = document.querySelector('[data-screen="SuTakipAnimasyon"]') as HTMLElement;
  const buttons = [...screen.querySelectorAll('button')];
  // The label counts before the text and must match in full, so a button whose label only contains
  // the name is not taken.
  const tapped = buttons.find(({ ariaLabel, textContent }) => (ariaLabel ?? textContent) === button) as HTMLElement;
  tapped.scrollIntoView({ block: 'center' });
  await new Promise((resolve) => setTimeout(resolve, 2000)); // the last tap has had its effects
  // The method is replaced on the prototype so that the app's own write can be watched without
  // changing the app. It has to be in place before the tap.
  const { put } = IDBObjectStore.prototype;
  const stored = new Promise((resolve) => {
    IDBObjectStore.prototype.put = function (value, key) {
      // A finished put is not yet stored; the end of its transaction is. Writes under other keys
      // do not count as the record.
      if (key === 'VE_SYNC_QUEUE') this.transaction.addEventListener('complete', resolve);
      return put.call(this, value, key);
    };
  });
  const shown = () => screen.querySelector(figure)?.textContent;
  // Read before the tap, because the wait below ends when the text differs from it.
  const before = shown();
  const start = performance.now();
  tapped.click();
  do await new Promise(requestAnimationFrame);
  while (shown() === before);
  // Drawing and storing run side by side, so the result is the later of the two: drawn after 20 ms
  // and stored after 35 ms gives at least 35.
  await Promise.all([stored, new Promise((resolve) => setTimeout(resolve))]);
  // Put back so that the next call wraps the browser's own method and not this wrapper.
  IDBObjectStore.prototype.put = put;
  return performance.now() - start;
}

/** When the page began to send its waiting writes. */
const firstSendAt = () => {
  // Gives undefined as long as no save was sent, which keeps the caller waiting. Adding the time
  // origin turns the page's clock into epoch milliseconds, which can be compared with Date.now()
  // outside the page.
  const sends = performance.getEntriesByType('resource').filter(({ name }) => name.includes('action=save'));
  return sends[0] && performance.timeOrigin + sends[0].startTime;
};

export const measures: Measure[] = [
  {
    what: 'first visit: first screen usable',
    atMost: 1.6 * 0.36,
    unit: 's',
    measure: (place) => firstVisit(place, (page) => page.usable()),
  },
  {
    what: 'code fetched before the first screen is there, compressed',
    atMost: 135,
    unit: 'kB',
    runs: 1,
    measure: (place) =>
      firstVisit(place, async (page) => {
        // The count is read only when the screen is usable, so what was fetched on the way there
        // is in it.
        await page.usable();
        return (await page.run(codeFetched)) / 1000;
      }),
  },
  {
    what: 'later visits: home screen usable, its figures shown',
    atMost: 1.6 * 0.36,
    unit: 's',
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      await page.goTo(url);
      const seconds = await page.usable();
      await page.close();
      return seconds;
    },
  },
  {
    what: 'home screen with a year of records, from tap to figures',
    atMost: 0.3,
    unit: 's',
    prepare: (place) => afterAYear(place, true),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(FIRST_SCREEN);
      await page.goTo(url);
      await page.usable();
      const ms = await page.run(fromTapTo, 'Start Demo', HOME_FIGURES);
      await page.close();
      // The tap is timed in milliseconds but the limit is in seconds.
      return ms / 1000;
    },
  },
  fromHome('opening a screen whose code is there', async (page) => {
    // The first opening loads the screen's code and is not timed; the return home and the pause
    // come before the one that counts.
    await page.run(fromTapTo, 'Water Tracking', WATER_FIGURES);
    await page.run(fromTapTo, 'Home', '[data-screen="AnaSayfaCanliEntegre"]:not([inert])');
    await new Promise((resolve) => setTimeout(resolve, 700));
    return page.run(fromTapTo, 'Water Tracking', WATER_FIGURES);
  }),
  {
    what: 'a saved record of the slowest kind stored, 1,000 writes waiting',
    atMost: 50,
    unit: 'ms',
    runs: 3,
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone, member }) {
      const page = await phone.openPage();
      const call = await page.services(url);
      // Offline before the queue is filled, so nothing is sent and the 1,000 writes are still
      // waiting while each record is saved.
      await page.goOffline();
      await call('writeJSON', 'VE_SYNC_QUEUE', waitingWrites(member.id, 1000));
      const slowest = await page.run(saveEachKind, member.id);
      // Empties the queue, so that a later page of this phone does not begin with these writes.
      await call('writeJSON', 'VE_SYNC_QUEUE', []);
      await page.close();
      return slowest;
    },
  },
  fromHome(
    'a saved record shown and stored: a glass or a drink, from the tap',
    async (page) => {
      await page.run(fromTapTo, 'Water Tracking', '[data-screen="SuTakipAnimasyon"] li');
      const times = { glass: 0, drink: 0 };
      // Both rounds write to the same two fields, so the first round only warms up and the second
      // one's times remain.
      for (const _ of ['the first of the day', 'the next']) {
        // A glass shows in the figures and a drink in an output, so each waits for a change in its
        // own place.
        times.glass = await page.run(fromTapToRecord, 'Add water', 'dd');
        times.drink = await page.run(fromTapToRecord, 'Add: Ayran', 'output');
      }
      return Math.max(times.glass, times.drink);
    },
    { atMost: 50, runs: 5 },
  ),
  {
    what: '1,000 waiting writes sent to the local server, the screen staying usable',
    atMost: 15,
    unit: 's',
    runs: 3,
    prepare: (place) => afterAYear(place, false),
    async measure({ url, db }, { phone, member }) {
      const page = await phone.openPage(HOME_FIGURES);
      const call = await page.services(url);
      const writes = waitingWrites(member.id, 1000);
      // Stored before the app is opened, so the app finds the writes at its start and begins to
      // send them by itself.
      await call('writeJSON', 'VE_SYNC_QUEUE', writes);
      await page.goTo(url);
      await page.usable();
      const begun = await page.until(firstSendAt);
      await new Promise((resolve) => setTimeout(resolve, 2000));
      const tap = await page.run(fromTapTo, 'Water Tracking', WATER_FIGURES);
      // The first write of the list is taken as the one that arrives last, so its row in the
      // database marks the end.
      const last = String(writes[0]?.payload.id);
      const hasArrived = () => db.selectFrom('records').select('key').where('key', '=', last).executeTakeFirst();
      // The tap has to fall within the sending; if the end is already there, its time would say
      // nothing about a busy phone.
      if (await hasArrived()) throw new Error('The tap came when all had been sent.');
      while (!(await hasArrived())) await new Promise((resolve) => setTimeout(resolve, 100));
      const seconds = (Date.now() - begun) / 1000;
      await page.close();
      // A tap of 300 ms or more makes the result infinite, which exceeds any limit: 9 s of sending
      // with a tap of 320 ms still fails.
      return tap < STILL_USABLE_MS ? seconds : Infinity;
    },
  },
  {
    what: 'server: one save, median, 50 at once',
    atMost: 12,
    unit: 'ms',
    async measure({ url, db }) {
      const { id } = await createMember(db);
      const token = await openSession(db, id);
      // The worker answers with one message that holds all its times; once gives the event's
      // arguments as an array, so the first is taken out.
      const phones = new Worker(new URL('../savingPhones.ts', import.meta.url), { workerData: { url, id, token } });
      const [times] = (await once(phones, 'message')) as [number[]];
      return median(times);
    },
  },
];

/** Runs in the page: the slowest kind of record, from the call until it is stored. */
async function saveEachKind(userId: string): Promise<number> {
  const now = () => new Date().toISOString();
  const meal = { userId, kind: 'food', title: 'Elma', amountLabel: '1', calories: 50, waterGlasses: 0 };
  const pulse = { userId, metric: 'heart_rate', unit: 'bpm', source: 'device' };
  const task = { id: '', code: '', title: '', description: '', reward: 5, createdAt: '', createdBy: 'admin' };
  // The index goes into the ids and values, so repeated saves of the walks, pulses and tasks are
  // records of their own.
  const kinds: ((i: number) => unknown)[] = [
    (i) => callService('saveConsumptionEntry', [meal, i]),
    (i) =>
      callService('saveWalkHistoryEntry', [{ id: `${now()}${i}`, userId, tarih: now(), adim: 1, mesafe: 1, sure: 1 }]),
    (i) => callService('saveHealthMetricSnapshot', [{ ...pulse, value: 60 + i }]),
    (i) => callService('completeDailyTask', [{ ...task, id: `${now()}${i}` }, userId]),
    () => callService('changeWaterGlasses', [userId, 1]),
  ];
  const medians: number[] = [];
  for (const save of kinds) {
    const times: number[] = [];
    for (let i = 0; i < 9; i += 1) {
      const start = performance.now();
      await save(i);
      times.push(performance.now() - start);
      // The pause lies outside the timing and keeps the work after one save from running into the
      // next.
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    medians.push(times.sort((a, b) => a - b)[4] as number);
  }
  return Math.max(...medians);
}
