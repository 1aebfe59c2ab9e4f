import { expect, test } from 'vitest';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { normalizeBodyMetricsState } from '../../core/records/body/bodyMetrics.ts';
import { calculateVie, consistencyOf, getVieLabel, type VieInput } from './vieRules.ts';
import { buildVieDays, buildVieStats } from './vieStats.ts';

const NOTHING: VieInput = { steps: 0, sleep: 0, water: 0, heart: 0, bmi: null, consistency: 0 };

test.each<[Partial<VieInput>, number, string]>([
  [{}, 16, 'no data'],
  [{ steps: 14_000, sleep: 9, water: 12, heart: 55, bmi: 24.9, consistency: 100 }, 100, 'full marks are the most'],
  [{ steps: 5000, sleep: 7, water: 6, heart: 72, bmi: 23.1, consistency: 75 }, 77, 'only the sum is rounded'],
  [{ heart: 45, bmi: 29.9 }, 21, 'the outer bands include their bounds'],
  [{ heart: 96, bmi: 16.9 }, 11, 'outside the bands'],
  [{ heart: 85.4, bmi: 24.93 }, 21, 'the bands test unrounded values'],
])('%j gives %d: %s', (input, vie, _why) => {
  expect(calculateVie({ ...NOTHING, ...input }).vie).toBe(vie);
});

test('levels and habits begin at their bounds', () => {
  expect([49, 50, 74, 75].map(getVieLabel)).toEqual(['low', 'medium', 'medium', 'good']);
  expect(consistencyOf({ steps: 6000, sleep: 6, water: 5.95, score: 1 })).toBe(75);
});

/** A year that ends on 31 December, with these values by days ago. */
const aYear = (values: Record<number, number> = {}) =>
  Array.from({ length: 365 }, (_, i) => ({
    dayKey: getBusinessDayKey(new Date(2026, 0, 1 + i, 12)),
    label: '',
    value: values[364 - i] ?? 0,
  }));

test('statistics come from the stored days, each with its own weight, and leave empty days out', () => {
  const trends = {
    steps: aYear({ 0: 10_000, 2: 2000, 100: 6000 }),
    sleep: aYear({ 0: 8 }),
    water: aYear(),
    heart_rate: aYear(),
    score: aYear({ 5: 20 }),
  };
  const history = [
    { recordedAt: '2026-02-01T12:00', weight: 130 },
    { recordedAt: '2026-12-30T12:00', weight: 80 },
  ];
  const days = buildVieDays(trends, normalizeBodyMetricsState({ heightCm: 200, currentWeight: 80, history }));
  const [weekly, monthly, yearly] = buildVieStats(days);

  expect(weekly?.trend.map(({ vie }) => vie)).toEqual([null, null, null, null, 18, null, 73]);
  expect(weekly?.averages).toEqual({ vie: 45.5, steps: 6000, sleep: 8, water: null });
  expect(monthly?.trend[0]).toMatchObject({ from: '2026-12-02', vie: null });
  expect(monthly?.trend[6]).toMatchObject({ from: '2026-12-28', to: '2026-12-31', vie: 45.5 });
  expect(yearly?.trend.map(({ steps }) => steps)).toEqual([null, null, null, null, null, 6000, 6000]);
});
