/*
 * Keeps one row for each food, found by a slug of its name, with running means of all estimates
 * made of it. The first sample creates the row and is its own mean; a later one meets the same
 * slug and moves the means. Single samples are not kept, so a mean cannot be worked out again from
 * the table.
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'kysely';
import type { Db } from '../db/database.ts';

export interface FoodSample {
  food: string;
  calories: number;
  estimatedPortionGrams: number;
  confidence: number;
  ingredients: string[];
  notes: string;
  model: string;
}

/** "Izgara Köfte" and "ızgara kofte" are one food. Letters of every script stay. */
const foodSlugOf = (name: string) =>
  name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replaceAll('ı', 'i')
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '-')
    .replace(/^-|-$/g, '') || name;

/** Adds one estimate to its food's running means. One statement, so that samples at the same moment all count. */
export async function learnFood(db: Db, sample: FoodSample, now: string): Promise<void> {
  // Written on insert and on update alike. The name, id and creation time are not among these, so
  // they stay those of the first sample.
  const latest = {
    latestNotes: sample.notes,
    latestIngredients: JSON.stringify(sample.ingredients),
    latestModel: sample.model,
    updatedAt: now,
    lastUsedAt: now,
  };
  // With a mean of 400 from one sample, a new 501 gives 400 + (501 - 400) / 2 = 450.5. The count
  // read here is the one before the update, although the same statement raises it, hence the + 1.
  const meanWithSample = (column: string) => {
    const mean = sql.ref(`learntFoods.${column}`);
    return sql<number>`${mean} + (${sql.ref(`excluded.${column}`)} - ${mean}) / (${sql.ref('learntFoods.sampleCount')} + 1)`;
  };
  await db
    .insertInto('learntFoods')
    .values({
      ...latest,
      id: randomUUID(),
      foodSlug: foodSlugOf(sample.food),
      name: sample.food,
      sampleCount: 1,
      averageCalories: sample.calories,
      averagePortionGrams: sample.estimatedPortionGrams,
      averageConfidence: sample.confidence,
      createdAt: now,
    })
    .onConflict((known) =>
      known.column('foodSlug').doUpdateSet((old) => ({
        ...latest,
        sampleCount: old('learntFoods.sampleCount', '+', 1),
        averageCalories: meanWithSample('averageCalories'),
        averagePortionGrams: meanWithSample('averagePortionGrams'),
        averageConfidence: meanWithSample('averageConfidence'),
      })),
    )
    .execute();
}
