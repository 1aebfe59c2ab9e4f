import { beforeEach, expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { saveCalorieGoalSurvey } from '../nutrition/calorieGoalSurvey.ts';
import { isLosingAnAimNow } from './bodyFigures.ts';
import { type BodyMetricsState, saveBodyMetricsSnapshot } from './bodyMetrics.ts';

type Survey = Parameters<typeof saveCalorieGoalSurvey>[1];
interface Case {
  answers: Partial<Survey>;
  body?: Partial<BodyMetricsState>;
  weighedAt?: string;
  isAim: boolean;
  why: string;
}

beforeEach(() => {
  phone.store = memoryStore();
});

test.each<Case>([
  { answers: { weightKg: 60 }, isAim: true, why: 'a healthy weight' },
  { answers: { weightKg: 42 }, isAim: false, why: 'a weight that is too low' },
  { answers: { weightKg: 42 }, body: { currentWeight: '60' }, isAim: true, why: 'a weight that was measured' },
  {
    answers: { weightKg: 42 },
    body: { currentWeight: '60' },
    weighedAt: '2020-01-01T10:00:00.000Z',
    isAim: false,
    why: 'a weight that has become too low since the last weighing',
  },
  { answers: { weightKg: 60, goalMode: 'gain' }, isAim: false, why: 'the wish to gain' },
  {
    answers: { weightKg: 70, goalMode: 'gain' },
    body: { currentWeight: '70', targetWeight: '62' },
    isAim: true,
    why: 'a target weight, which says more',
  },
])('who has told the calorie survey $why: losing is an aim is $isAim', async ({ answers, body, weighedAt, isAim }) => {
  await saveCalorieGoalSurvey('0', { age: 25, sex: 'female', heightCm: 165, goalMode: 'lose', ...answers } as Survey);
  if (body) await saveBodyMetricsSnapshot('0', body, weighedAt);
  expect(await isLosingAnAimNow()).toBe(isAim);
});
