import { avatarCalls } from './avatar.ts';
import { bodyMetricsCalls } from './bodyMetrics.ts';
import { calorieGoalCalls } from './calorieGoal.ts';
import { emergencyCalls } from './emergency.ts';
import { gameCalls } from './games.ts';
import { mealCalls } from './meals.ts';
import { moodCalls } from './moods.ts';
import { quizCalls } from './quizzes.ts';
import { sleepCalls } from './sleep.ts';
import { storyCalls } from './stories.ts';
import { walkCalls } from './walks.ts';
import { waterRaceCalls } from './waterRace.ts';

/** What phones keep here for their users. */
export const recordCalls = [
  ...avatarCalls,
  ...mealCalls,
  ...bodyMetricsCalls,
  ...walkCalls,
  ...sleepCalls,
  ...calorieGoalCalls,
  ...moodCalls,
  ...waterRaceCalls,
  ...gameCalls,
  ...quizCalls,
  ...storyCalls,
  ...emergencyCalls,
];
