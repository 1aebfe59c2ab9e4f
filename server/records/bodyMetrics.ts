import { z } from 'zod';
import type { Db } from '../db/database.ts';
import { call } from '../http/calls.ts';
import { notAhead } from '../http/days.ts';
import { dayOfMaking, maybe, time } from '../http/shapes.ts';
import { family, findRecord, listRecords, saveRecord } from './ownedRecords.ts';

const figure = z.number().positive();
/** Null: the user has emptied it. A phone that never knew it leaves it out, and then what was told before stands. */
const goalFigure = figure.nullable().optional();

/**
 * What the scales showed. The first word on a moment stands: when a phone catches up, it sends the weight that it knows
 * with the time of the last weighing, which can be another phone's.
 */
const weighings = family({
  name: 'weighing',
  row: z.object({ recordedAt: time, weight: z.number(), dayKey: dayOfMaking }),
  key: (weighing) => weighing.recordedAt,
  dated: (weighing) => weighing.recordedAt,
  at: (weighing, now) => notAhead(weighing.recordedAt, now), // the newest is what the user weighs
  again: 'keeps the first',
});

/** What the user's weight is measured by. */
const bodyGoals = family({
  name: 'body_goal',
  row: z.object({ recordedAt: time, heightCm: goalFigure, targetWeight: goalFigure, startWeight: goalFigure }),
  key: () => 'latest',
  at: (goal) => goal.recordedAt,
  again: { newest: (goal) => goal.recordedAt, merge: (older, newer) => ({ ...older, ...newer }) },
});

/** The last weighings, the newest first. */
export const lastWeighings = (db: Db, owner: string, limit?: number) => listRecords(db, weighings, owner, { limit });

/** Height and weights as far as they are known; null for one that was emptied. */
export async function bodyMetricsOf(db: Db, owner: string) {
  const [last] = await lastWeighings(db, owner, 1);
  const { heightCm, targetWeight, startWeight } = (await findRecord(db, bodyGoals, owner, 'latest')) ?? {};
  return { heightCm, currentWeight: last?.weight, targetWeight, startWeight };
}

export const bodyMetricsCalls = [
  call('POST /endpoints/body_metrics.php?action=save', {
    session: 'user',
    queued: true,
    body: bodyGoals.row.and(z.object({ currentWeight: maybe(figure), dayKey: dayOfMaking })),
    answer: async ({ db, owner, body, now }) => {
      const { currentWeight, dayKey, ...goal } = body;
      const { recordedAt, heightCm, targetWeight, startWeight } = goal;
      // A phone that has not loaded the figures yet sends none at all.
      if (currentWeight ?? heightCm ?? targetWeight ?? startWeight) {
        await saveRecord(db, bodyGoals, { owner, row: goal, now });
      }
      if (currentWeight) {
        await saveRecord(db, weighings, { owner, row: { recordedAt, weight: currentWeight, dayKey }, now });
      }
      return { success: true };
    },
  }),

  call('GET /endpoints/body_metrics.php', {
    session: 'user',
    demo: { success: true, data: { history: [] } },
    answer: async ({ db, owner }) => {
      const history = (await lastWeighings(db, owner)).map(({ userId: _, ...weighing }) => weighing);
      return { success: true, data: { ...(await bodyMetricsOf(db, owner)), history: history.reverse() } };
    },
  }),
];
