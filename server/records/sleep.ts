/*
 * Stores nights and days of sleep as two families and offers calls to save and list both. A night
 * is one row by its id, and a newer save replaces it. A day is one row by its date: each save is
 * cut to its span and merged with what is stored, and the row is cut again when it is listed.
 */
import { z } from 'zod';
import { cutToSleepSpan, isTryOut } from '../../src/shared/sleepNight.ts';
import { call } from '../http/calls.ts';
import { day, dayOfMaking, id, label, limit, list, maybe, number, time } from '../http/shapes.ts';
import { family, listCall, listRecords, saveCall } from './ownedRecords.ts';

/** Nights that a phone listened to. */
const nights = family({
  name: 'sleep_session',
  row: z.object({
    id,
    startedAt: time,
    endedAt: time,
    avgDb: number,
    peakDb: number,
    thresholdDb: number,
    snoreCount: number,
    totalSnoreMinutes: number,
    totalDurationMinutes: number,
    sleepScore: number,
    segments: list(
      z.object({
        start: number,
        end: number,
        peakDb: maybe(number),
        avgDb: maybe(number),
        durationSec: maybe(number),
        startLabel: maybe(label),
        endLabel: maybe(label),
        durationLabel: maybe(label),
      }),
    ),
    createdAt: time,
    updatedAt: time,
    dayKey: dayOfMaking,
  }),
  key: (night) => night.id,
  // The day is that of the end, though lists go by the start: in UTC, a night from 24 March 20:00
  // to 25 March 04:00 belongs to the 25th.
  dated: (night) => night.endedAt,
  at: (night) => night.startedAt,
  again: { newest: (night) => night.updatedAt },
});

const sleepDay = z.object({
  dayKey: day,
  sourceUpdatedAt: number,
  startTime: maybe(time),
  endTime: maybe(time),
  durationMinutes: number,
  sleepScore: number,
  sleepHours: number,
  sleepSessionCount: number,
  stageCount: number,
  cycleCount: number,
  awakeMinutes: number,
  lightMinutes: number,
  deepMinutes: number,
  remMinutes: number,
  snoreCount: number,
  totalSnoreMinutes: number,
  avgDb: number,
  peakDb: number,
  createdAt: time,
  updatedAt: time,
});
type SleepDay = z.output<typeof sleepDay>;

/** What is known of a day's sleep. Several sources each know a part, and the phone sends them side by side. */
const sleepDays = family({
  name: 'sleep_day_history',
  row: sleepDay.transform(cutToSleepSpan),
  key: ({ dayKey }) => dayKey,
  at: ({ dayKey }) => dayKey,
  again: { newest: ({ updatedAt }) => updatedAt, merge: mergeSleepDays },
});

/** The longest span, and of every figure the larger one. */
function mergeSleepDays(older: SleepDay, newer: SleepDay): SleepDay {
  // Times are sorted as text, which needs one format for all of them.
  const starts = [older.startTime, newer.startTime].filter((start) => start !== undefined);
  const ends = [older.endTime, newer.endTime].filter((end) => end !== undefined);
  // Strings are skipped here and come from the newer row below, as updatedAt does. With the larger
  // figure a repeated save changes nothing, and 20 after 90 leaves 90.
  const figures = Object.entries(newer).flatMap(([name, value]) =>
    typeof value === 'number' ? [[name, Math.max(value, Number(older[name as keyof SleepDay]))]] : [],
  );
  // Figures of one source meet the times of another here, such as 600 minutes without times and a
  // span of 8 hours, so the cut is made again.
  return cutToSleepSpan({
    ...newer,
    ...Object.fromEntries(figures),
    startTime: starts.sort()[0],
    endTime: ends.sort().at(-1),
    createdAt: [older.createdAt, newer.createdAt].sort()[0] as string,
  });
}

const MOST_DAYS = 420;

export const sleepCalls = [
  saveCall('/endpoints/sleep_session.php?action=save', nights),
  listCall('/endpoints/sleep_session.php?action=list', nights, 180),
  saveCall('/endpoints/sleep_day_history.php?action=save', sleepDays),
  call('GET /endpoints/sleep_day_history.php?action=list', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({ limit: limit(MOST_DAYS) }),
    answer: async ({ db, owner, query }) => {
      const days = await listRecords(db, sleepDays, owner, query);
      // Short days are dropped after the limit was applied, so a reply may hold fewer days than
      // asked for although more are stored.
      return { success: true, entries: days.map(cutToSleepSpan).filter((day) => !isTryOut(day)) };
    },
  }),
];
