import { z } from 'zod';
import type { LearntFoodRow } from '../db/schema.ts';
import { call } from '../http/calls.ts';
import { notFound, Refusal } from '../http/refusals.ts';
import { label, line, number, text, textUpTo } from '../http/shapes.ts';

const edit = z.object({
  name: line,
  sampleCount: number,
  averageCalories: number,
  averagePortionGrams: number,
  averageConfidence: number,
  latestNotes: textUpTo(2000),
  latestIngredients: z.array(label).max(100),
  latestModel: label,
});

const amount = number.min(0).max(100_000);
const inRange = z.object({
  name: text.pipe(z.string().min(1)),
  sampleCount: z.int().min(1).max(1_000_000_000),
  averageCalories: amount,
  averagePortionGrams: amount,
  averageConfidence: number.min(0).max(1),
});

const toFood = (row: LearntFoodRow) => ({ ...row, latestIngredients: JSON.parse(row.latestIngredients) as string[] });

function replyWith(row: LearntFoodRow | undefined) {
  if (!row) throw notFound();
  return { success: true, food: toFood(row) };
}

export const learntFoodCalls = [
  call('GET /api/admin/ai-foods', {
    session: 'administrator',
    answer: async ({ db }) =>
      (await db.selectFrom('learntFoods').selectAll().orderBy('lastUsedAt', 'desc').execute()).map(toFood),
  }),

  call('GET /api/admin/ai-foods/:id', {
    session: 'administrator',
    answer: async ({ db, params: { id = '' } }) =>
      replyWith(await db.selectFrom('learntFoods').selectAll().where('id', '=', id).executeTakeFirst()),
  }),

  call('POST /api/admin/ai-foods/:id', {
    session: 'administrator',
    body: edit,
    answer: async ({ db, params: { id = '' }, body, now }) => {
      if (!inRange.safeParse(body).success) throw new Refusal(400, 'app.server.admin.badFood');
      const changed = { ...body, latestIngredients: JSON.stringify(body.latestIngredients), updatedAt: now };
      return replyWith(
        await db.updateTable('learntFoods').set(changed).where('id', '=', id).returningAll().executeTakeFirst(),
      );
    },
  }),

  call('POST /api/admin/ai-foods/:id/delete', {
    session: 'administrator',
    answer: async ({ db, params: { id = '' } }) => {
      await db.deleteFrom('learntFoods').where('id', '=', id).execute();
      return { success: true };
    },
  }),
];
