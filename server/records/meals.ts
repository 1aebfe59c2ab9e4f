import { z } from 'zod';
import { comparableTitle } from '../../src/shared/titles.ts';
import type { Db } from '../db/database.ts';
import { call, type Owner } from '../http/calls.ts';
import { day, dayOfMaking, id, label, maybe, number, shortText, time } from '../http/shapes.ts';
import { family, findRecord, listCall, listDays, saveCall, saveRecord } from './ownedRecords.ts';

/** What the user ate and drank. */
export const meals = family({
  name: 'consumption',
  row: z.object({
    id,
    kind: z.enum(['food', 'water']),
    title: label,
    titleKey: maybe(label),
    amountLabel: label,
    calories: number,
    waterGlasses: number,
    createdAt: time,
    dayKey: dayOfMaking,
  }),
  key: (meal) => meal.id,
  dated: (meal) => meal.createdAt,
  at: (meal) => meal.createdAt,
  again: 'keeps the first',
});

/** Tombstones of removed meals, under the time of the meal. */
export const removedMeals = family({
  name: 'consumption_removed',
  row: z.object({ id, createdAt: time, dayKey: dayOfMaking }),
  key: (meal) => meal.id,
  dated: (meal) => meal.createdAt,
  at: (meal) => meal.createdAt,
  again: 'keeps the first',
});

const deleteMeal = (db: Db, owner: Owner, id: string) =>
  db.deleteFrom('records').where('owner', '=', owner).where('family', '=', meals.name).where('key', '=', id).execute();

/** Drinks that the user added to the list of drinks. */
const ownDrinks = family({
  name: 'custom_beverage',
  row: z.object({
    id,
    title: shortText,
    amountLabel: label,
    emoji: label,
    calories: number,
    createdAt: time,
    updatedAt: time,
  }),
  key: (drink) => comparableTitle(drink.title),
  at: (drink) => drink.createdAt,
  again: { newest: (drink) => drink.updatedAt },
});

export const mealCalls = [
  // Save and removal each write before they look at the other's row, so the meal is gone in any order, without a lock.
  call('POST /endpoints/consumption.php?action=save', {
    session: 'user',
    queued: true,
    body: meals.row,
    answer: async ({ db, owner, body, now }) => {
      await saveRecord(db, meals, { owner, row: body, now });
      if (await findRecord(db, removedMeals, owner, body.id)) await deleteMeal(db, owner, body.id);
      return { success: true };
    },
  }),
  call('POST /endpoints/consumption.php?action=remove', {
    session: 'user',
    queued: true,
    budgeted: false, // removing a meal frees more than it takes
    body: removedMeals.row,
    answer: async ({ db, owner, body, now, withinBudget }) => {
      const remove = async () => {
        await saveRecord(db, removedMeals, { owner, row: body, now });
        await deleteMeal(db, owner, body.id);
        return { success: true };
      };
      const known =
        (await findRecord(db, meals, owner, body.id)) ?? (await findRecord(db, removedMeals, owner, body.id));
      // A removal can overtake its meal, so those of unknown meals are stored too.
      return known ? remove() : withinBudget(owner, body, remove);
    },
  }),
  call('GET /endpoints/consumption.php?action=list', {
    session: 'user',
    demo: { success: true, entries: [] },
    query: z.object({ day_key: day }),
    answer: async ({ db, owner, query, zone }) => {
      const days = { owner, from: query.day_key, to: query.day_key, zone };
      const removed = await listDays(db, removedMeals, days);
      return { success: true, entries: await listDays(db, meals, days), removedIds: removed.map((meal) => meal.id) };
    },
  }),
  saveCall('/endpoints/custom_beverage.php?action=save', ownDrinks),
  listCall('/endpoints/custom_beverage.php?action=list', ownDrinks),
];
