/*
 * Measures the leaderboard on the phone and the server under a heavy read. For the leaderboard,
 * friends and their figures are prepared once and shared by the runs, which then tap through from
 * home. The server measure needs no browser: it fills the store directly, starts one slow request
 * and times small saves by another member until that request has ended.
 */
import { sql } from 'kysely';
import { openSession } from '../../server/accounts/sessions.ts';
import { befriend } from '../../server/friends/friendships.ts';
import { ownerInTest } from '../../server/testing/ownerInTest.ts';
import { createMember } from '../../tests/servicePage.ts';
import { afterAYear, cardIsThere, fromHome, fromTapTo, type Measure, type Place } from '../measuring.ts';

const FRIENDS = 50;
const BOARD = '[data-screen="Leaderboard"]';

/** A year of the user's own records, and friends who have a week of figures each. */
async function withFriends(place: Place) {
  const used = await afterAYear(place, false);
  for (let i = 0; i < FRIENDS; i += 1) {
    const { id } = await createMember(place.db, `Friend ${i}`);
    await befriend(place.db, ownerInTest(used.member.id), id);
    // Each friend posts with a session of his own, since the readings belong to him.
    const headers = { Authorization: `Bearer ${await openSession(place.db, id)}`, 'Content-Type': 'application/json' };
    // The step counts differ by friend, from 100,000 to 100,049, so no two friends tie.
    const day = { steps: 100_000 + i, water: 8, calories: 2000, sleep: 7 };
    // Four metrics over seven days make 28 readings a friend, sent together; the friends
    // themselves follow one after another.
    const readings = Object.entries(day).flatMap(([metric, value]) =>
      Array.from({ length: 7 }, (_, daysAgo) => {
        const recordedAt = new Date(Date.now() - daysAgo * 86_400_000).toISOString();
        return { id: `${metric}-${daysAgo}`, userId: id, metric, value, unit: metric, source: 'device', recordedAt };
      }),
    );
    const address = `${place.url}/endpoints/health_metric.php?action=upsert`;
    await Promise.all(
      readings.map((reading) => fetch(address, { method: 'POST', headers, body: JSON.stringify(reading) })),
    );
  }
  return used;
}

const EATERS = 20;
const MEALS = 20_000;

/** The slowest save of somebody else while the week of friends who have recorded far too much is read. */
async function saveBesideWeek({ url, db }: Place): Promise<number> {
  const [reader, other] = [await createMember(db), await createMember(db)];
  const createdAt = new Date().toISOString();
  const meal = { kind: 'food', title: 'Elma', amountLabel: '1', calories: 50, waterGlasses: 0, createdAt };
  for (let i = 0; i < EATERS; i += 1) {
    const { id } = await createMember(db);
    await befriend(db, reader.id, id);
    // Written straight into the table, because 20 times 20,000 meals would take 400,000 requests.
    // The numbers 1 to 20,000 serve as keys, so they are unique for each owner.
    await sql`
      with recursive numbers (number) as (select 1 union all select number + 1 from numbers where number < ${MEALS})
      insert into records (owner, family, key, at, "changedAt", data)
      select ${id}, 'consumption', number, ${createdAt}, ${createdAt}, ${JSON.stringify(meal)} from numbers`.execute(
      db,
    );
  }
  const headersOf = async ({ id }: { id: string }) => ({
    Authorization: `Bearer ${await openSession(db, id)}`,
    'Content-Type': 'application/json',
  });
  const headers = await headersOf(other);
  let isRead = false;
  // Not awaited here, so that the saves below run while the week is being read. The flag is set in
  // finally, so a failed read ends the loop too.
  const week = fetch(`${url}/endpoints/health_metric.php?action=friends`, { headers: await headersOf(reader) })
    .then((reply) => reply.json())
    .finally(() => {
      isRead = true;
    });
  let slowest = 0;
  for (let i = 0; !isRead; i += 1) {
    const start = performance.now();
    const body = JSON.stringify({ ...meal, id: `meal-${i}` });
    // Reading the body to its end makes the time cover the whole reply.
    await (await fetch(`${url}/endpoints/consumption.php?action=save`, { method: 'POST', headers, body })).text();
    slowest = Math.max(slowest, performance.now() - start);
  }
  // For 20 friends 21 entries must come. Otherwise the saves were timed beside a read that did not
  // do its full work, and the figure would mean nothing.
  if (((await week) as { data: object[] }).data.length !== EATERS + 1) throw new Error('The week is not whole.');
  return slowest;
}

const leaderboard = (what: string, atMost: number, sign: string): Measure =>
  fromHome(
    `leaderboard with ${FRIENDS} friends, from tap to ${what}`,
    async (page) => {
      // The card comes after the rest of home, and fromTapTo throws when its button is not there
      // yet.
      await cardIsThere(page, 'Awards and Leaderboard');
      await page.run(fromTapTo, 'Awards and Leaderboard', '[data-screen="Oduller"] h1');
      await new Promise((resolve) => setTimeout(resolve, 1500)); // the badges have had their refresh
      return page.run(fromTapTo, 'View Podium', sign);
    },
    { atMost, runs: 3, prepare: withFriends },
  );

export const measures: Measure[] = [
  leaderboard('the own row', 300, `${BOARD} li[aria-current]`),
  leaderboard('all figures', 1000, `${BOARD} ol[aria-label="Step ranking"] li:nth-child(3)`),
  {
    what: `server: a save while a week of ${EATERS} friends with ${MEALS} meals each is read`,
    atMost: 300,
    unit: 'ms',
    runs: 1,
    measure: saveBesideWeek,
  },
];
