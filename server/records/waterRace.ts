/*
 * Keeps one row per user and day of a water race and builds a day's leaderboard from the rows of
 * the asking user's circle. Saves of the same day are merged, so the stored row holds the highest
 * totals sent, whatever order they arrive in.
 */
import { z } from 'zod';
import { plausible } from '../figures/plausible.ts';
import { circleOf } from '../friends/friendships.ts';
import { call } from '../http/calls.ts';
import { day, number, time } from '../http/shapes.ts';
import { family, recordsOf, saveCall } from './ownedRecords.ts';

const raceDay = z.object({
  dayKey: day,
  totalGlasses: number,
  bestMinuteGlasses: number,
  lastRoundGlasses: number,
  roundCount: number,
  updatedAt: time,
});

/** How a user's day in the water race went. Its days are those of UTC. */
const raceDays = family({
  name: 'water_race',
  row: raceDay,
  key: ({ dayKey }) => dayKey,
  at: ({ dayKey }) => dayKey,
  again: {
    newest: ({ updatedAt }) => updatedAt,
    // lastRoundGlasses is not a maximum: it comes from the newer row, even when it is smaller.
    merge: (older, newer) => ({
      ...newer,
      totalGlasses: Math.max(older.totalGlasses, newer.totalGlasses),
      bestMinuteGlasses: Math.max(older.bestMinuteGlasses, newer.bestMinuteGlasses),
      roundCount: Math.max(older.roundCount, newer.roundCount),
    }),
  },
});

export const waterRaceCalls = [
  saveCall('/endpoints/water_race.php?action=save', raceDays),

  call('GET /endpoints/water_race.php?action=leaderboard', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({ day_key: day }),
    answer: async ({ db, owner, query }) => {
      const found = await recordsOf(db, await circleOf(db, owner), raceDays)
        .where('key', '=', query.day_key)
        .execute();
      const entries = found.flatMap(({ owner: userId, name, data }) => {
        const { dayKey, ...figures } = JSON.parse(data) as z.output<typeof raceDay>;
        // updatedAt is a string and drops out here.
        const counts = Object.values(figures).filter((value) => typeof value === 'number');
        // One implausible figure hides another user's whole row, while the asking user still sees
        // their own.
        const isShown = userId === owner || counts.every((count) => plausible('raceFigure', count) !== undefined);
        return isShown ? [{ userId, name, ...figures }] : [];
      });
      return { success: true, entries };
    },
  }),
];
