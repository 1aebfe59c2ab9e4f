import { expect, test, vi } from 'vitest';
import { bmiCategory, buildProfileShareText, findWeightDrop } from './profileRules.ts';

vi.mock('../../core/i18n/i18n.ts', () => ({ i18n: { language: 'tr' } }));

test.each([
  [18.4, 'Gain'],
  [18.5, 'Fit'],
  [25, 'Fit'],
  [25.1, 'Lose'],
  [0, 'Fit'],
])('a BMI of %s is advised with %s', (bmi, category) => {
  expect(bmiCategory(bmi)).toBe(category);
  expect(bmiCategory(bmi, false)).toBe(category === 'Lose' ? 'Fit' : category);
});

const NOW = Date.parse('2026-05-04T12:00Z');

test.each([
  { weights: [80, 78.5], lostKg: 1.5, why: 'lighter than the weighing before' },
  { weights: [81], lostKg: 1, why: 'a first weighing is compared with the start weight' },
  { weights: [80, 88.5, 78.5], daysApart: 0, lostKg: 3.5, why: 'a typing error of the same day counts for nothing' },
  { weights: [80, 79], daysApart: 7, lostKg: 1, why: 'as much in a week as doctors advise' },
  { weights: [80, 78.5], daysApart: 7, why: 'the weight screen warns of it' },
  { weights: [80, 78.5], minutesAgo: 31, why: 'the weighing is old' },
  { weights: [78, 79], why: 'heavier than before, although below the start' },
  { weights: [80, 78.5], targetWeight: '90', why: 'the goal is to gain' },
  { weights: [80, 78.5], targetWeight: '', why: 'there is no goal' },
  { weights: [60, 59], targetWeight: '50', why: 'the BMI is under 18.5' },
])('weight drop of $weights: $why', ({ weights, minutesAgo = 10, daysApart = 1, targetWeight = '70', lostKg }) => {
  const timeOf = (index: number) => NOW - (minutesAgo + (weights.length - 1 - index) * daysApart * 1440) * 60_000;
  const history = weights.map((weight, i) => ({ recordedAt: new Date(timeOf(i)).toISOString(), weight }));
  const body = { heightCm: '180', startWeight: '82', currentWeight: String(weights.at(-1)), targetWeight, history };
  expect(findWeightDrop(body, NOW)?.lostKg).toBe(lostKg);
});

test('the share text leaves out what is unknown, and writes numbers in the interface language', () => {
  const t = (key: string, values = {}) => [key.replace('profileScreen.share', ''), ...Object.values(values)].join(' ');
  const empty = { bmi: 0, steps: 0, glasses: 0, sleepHours: 0, calories: 0, calorieTarget: 2000, heartRate: 0 };
  const linesOf = (figures = {}) => buildProfileShareText({ ...empty, ...figures }, 'link', t as never).split('\n');

  expect(linesOf()).toEqual(['JoinUs', 'Fit', 'StatsCalories 0 2.000', 'link']);
  expect(linesOf({ bmi: 24, lostKg: 1.5, steps: 4000 }).slice(1, 5)).toEqual([
    'Lose',
    'StatsBmi 24,0',
    'StatsWeightLoss 1,5',
    'StatsSteps 4.000',
  ]);
});
