import { z } from 'zod';
import { id, label, number, shortText, time } from '../http/shapes.ts';
import { family, listCall, listDayCall, saveCall } from './ownedRecords.ts';

/** What the user ate and drank. */
export const meals = family({
  name: 'consumption',
  row: z.object({
    id,
    kind: z.enum(['food', 'water']),
    title: label,
    amountLabel: label,
    calories: number,
    waterGlasses: number,
    createdAt: time,
  }),
  key: (meal) => meal.id,
  at: (meal) => meal.createdAt,
  again: 'keeps the first',
});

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
  key: (drink) => drink.title.trim().toLocaleLowerCase('tr'),
  at: (drink) => drink.createdAt,
  again: { newest: (drink) => drink.updatedAt },
});

export const mealCalls = [
  saveCall('/endpoints/consumption.php?action=save', meals),
  listDayCall('/endpoints/consumption.php?action=list', meals),
  saveCall('/endpoints/custom_beverage.php?action=save', ownDrinks),
  listCall('/endpoints/custom_beverage.php?action=list', ownDrinks),
];
