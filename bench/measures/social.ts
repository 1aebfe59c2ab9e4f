import { openSession } from '../../server/accounts/sessions.ts';
import { befriend } from '../../server/friends/friendships.ts';
import { createMember } from '../../tests/servicePage.ts';
import { afterAYear, cardIsThere, fromHome, fromTapTo, type Measure, type Place } from '../measuring.ts';

const FRIENDS = 50;
const BOARD = '[data-screen="Leaderboard"]';

/** A year of the user's own records, and friends who have a week of figures each. */
async function withFriends(place: Place) {
  const used = await afterAYear(place, false);
  for (let i = 0; i < FRIENDS; i += 1) {
    const { id } = await createMember(place.db, `Friend ${i}`);
    await befriend(place.db, used.member.id, id);
    const headers = { Authorization: `Bearer ${await openSession(place.db, id)}`, 'Content-Type': 'application/json' };
    const day = { steps: 100_000 + i, water: 8, calories: 2000, sleep: 7 };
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

const leaderboard = (what: string, atMost: number, sign: string): Measure =>
  fromHome(
    `leaderboard with ${FRIENDS} friends, from tap to ${what}`,
    async (page) => {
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
];
