import { z } from 'zod';
import { call } from '../http/calls.ts';
import { dayOf } from '../http/days.ts';
import { day, maybe, text, time } from '../http/shapes.ts';
import { family, listRecords, saveRecord } from './ownedRecords.ts';

const MOODS = [
  'harika',
  'normal',
  'yorgun',
  'stresli',
  'uykulu',
  'sinirli',
  'bitkin',
  'moralsiz',
  'uzgun',
  'endiseli',
  'neseli',
];

/** How the user felt on a day. */
const moodDays = family({
  name: 'mood',
  row: z.object({ day, moods: z.array(text), savedAt: maybe(time) }),
  key: (mood) => mood.day,
  at: (mood) => mood.day,
  // A phone that was offline may send an older choice last.
  again: { newest: ({ savedAt = '9999' }) => savedAt },
});

export const moodCalls = [
  // The phone sends it again until it is a success, so whatever it does not get right is left out.
  call('POST /endpoints/ruhhali_kaydet.php', {
    session: 'user',
    budgeted: true,
    demo: { success: true },
    body: z.object({ mood: text.catch(''), date: maybe(day).catch(undefined), savedAt: maybe(time).catch(undefined) }),
    answer: async ({ db, owner, body, now, zone }) => {
      const moods = [...new Set(body.mood.split(','))].filter((mood) => MOODS.includes(mood));
      const row = { day: body.date ?? dayOf(now, zone), moods, savedAt: body.savedAt };
      await saveRecord(db, moodDays, { owner, row, now });
      return { success: true };
    },
  }),

  call('GET /endpoints/ruhhali_getir.php', {
    session: 'user',
    demo: { history: {} },
    query: z.object({ month: maybe(z.string().regex(/^\d{4}-\d\d$/)) }),
    answer: async ({ db, owner, query: { month } }) => {
      const span = month ? { from: month, before: `${month}-99` } : {};
      const days = await listRecords(db, moodDays, owner, span);
      return { history: Object.fromEntries(days.map(({ day, moods }) => [day, moods])) };
    },
  }),
];
