/*
 * Stores the rounds of two games and lists them again. Both families key a round by the phone's id
 * and keep the first, so a repeated save changes nothing. Jump sessions use the shared save and
 * list calls as they are; the food basket has its own list, which never returns part of a day.
 */
import { z } from 'zod';
import { call } from '../http/calls.ts';
import { dayOfMaking, id, limit, number, time } from '../http/shapes.ts';
import { dayOfRow, family, listCall, listRecords, saveCall } from './ownedRecords.ts';

// Rounds of the games. They earn no points here: the phone reports those by themselves.

const jumpSessions = family({
  name: 'jump_session',
  row: z.object({ id, jumps: number, score: number, createdAt: time, dayKey: dayOfMaking }),
  key: (round) => round.id,
  dated: (round) => round.createdAt,
  at: (round) => round.createdAt,
  again: 'keeps the first',
});

const foodBasketSessions = family({
  name: 'food_basket_session',
  row: z.object({
    id,
    score: number,
    reward: number,
    correctCount: number,
    wrongCount: number,
    createdAt: time,
    dayKey: dayOfMaking,
  }),
  key: (round) => round.id,
  dated: (round) => round.createdAt,
  at: (round) => round.createdAt,
  again: 'keeps the first',
});

export const gameCalls = [
  saveCall('/endpoints/jump_session.php?action=create', jumpSessions),
  listCall('/endpoints/jump_session.php?action=list', jumpSessions, 500),
  saveCall('/endpoints/food_basket_session.php?action=create', foodBasketSessions),

  call('GET /endpoints/food_basket_session.php?action=list', {
    session: 'user',
    demo: { success: true, sessions: [] },
    query: z.object({ limit: limit(600) }),
    answer: async ({ db, owner, query, zone }) => {
      // One more than asked for, to see whether anything is left over and from which day.
      const rounds = await listRecords(db, foodBasketSessions, owner, { limit: query.limit + 1 });
      // The phone counts whole days from them, so a day that does not fit in is left out.
      const next = rounds[query.limit];
      // Undefined when everything fits, and then no round is dropped. With a limit of 1 and two
      // rounds on the newest day, that day is cut and the list is empty.
      const cutDay = next && dayOfRow(next, zone);
      return { success: true, sessions: rounds.filter((round) => dayOfRow(round, zone) !== cutDay) };
    },
  }),
];
