import { bodyMetricsCalls } from './bodyMetrics.ts';
import { calorieGoalCalls } from './calorieGoal.ts';
import { emergencyCalls } from './emergency.ts';
import { mealCalls } from './meals.ts';
import { walkCalls } from './walks.ts';

/** What phones keep here for their users. */
export const recordCalls = [...mealCalls, ...bodyMetricsCalls, ...walkCalls, ...calorieGoalCalls, ...emergencyCalls];
