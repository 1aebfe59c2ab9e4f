import { expect, test } from 'vitest';
import type { CalorieGoalSurvey } from '../../core/records/nutrition/calorieGoalRules.ts';
import { formFromSurvey, toPayload } from './surveyRules.ts';

const defaults = formFromSurvey(null, null);

test('the body’s measures go before the survey’s, and 0 hours stay 0', () => {
  const survey = { heightCm: 180, weightKg: 95, sittingHours: 0, averageDailySteps: 0 } as CalorieGoalSurvey;
  expect(formFromSurvey(survey, { heightCm: '', currentWeight: '91.5' })).toMatchObject({
    heightCm: '180',
    weightKg: '91.5',
    sittingHours: '0',
    averageDailySteps: '6000',
  });
});

test('answers are read with either decimal mark, rounded and bounded', () => {
  expect(
    toPayload({
      ...defaults,
      age: '40.6',
      weightKg: '72,5',
      weeklyExerciseDays: '9',
      sittingHours: '',
      averageDailySteps: '8.500',
    }),
  ).toMatchObject({ averageDailySteps: 8500, age: 41, weightKg: 72.5, weeklyExerciseDays: 7, sittingHours: 0 });
});

test.each([
  { age: '' },
  { age: '0' },
  { age: '400' },
  { heightCm: '1,72' },
  { heightCm: '1.2.3' },
  { weightKg: '.' },
  { weightKg: '1000' },
  { averageDailySteps: '12.5' },
])('%o gives no estimate', (answer) => {
  expect(toPayload({ ...defaults, ...answer })).toBeNull();
});
