import { expect, test } from 'vitest';
import { formatDuration, minutesToBurn, readCalories } from '../burn/burnRates.ts';
import { north } from '../testing.ts';
import { judgeMove } from './trackRules.ts';
import { estimateMinutes, figuresOf, reachedMilestones, toGoal } from './walkFigures.ts';
import { resolveWalkDurationMinutes, resolveWalkRecordTimestamp } from './walkRecord.ts';

test.each([
  { metres: 10, seconds: 8, accuracy: 25, kind: 'walked' },
  { metres: 10, seconds: 8, accuracy: 25.1, kind: 'inaccurate' },
  { metres: 6.9, seconds: 8, accuracy: 5, kind: 'near' },
  { metres: 67.9, seconds: 20, accuracy: 5, kind: 'walked' },
  { metres: 70, seconds: 20, accuracy: 5, kind: 'tooFast' },
  { metres: 13.5, seconds: -5, accuracy: 5, kind: 'walked' },
  { metres: 14, seconds: 0, accuracy: 5, kind: 'tooFast' },
  { metres: 900, seconds: 59, accuracy: 5, kind: 'tooFast' },
  { metres: 900, seconds: 60, accuracy: 5, kind: 'begins' },
])('$metres m in $seconds s at an accuracy of $accuracy m: $kind', ({ metres, seconds, accuracy, kind }) => {
  expect(judgeMove(north(0), north(metres, { accuracy, capturedAt: 1000 + seconds * 1000 })).kind).toBe(kind);
});

const figures = (mesafe: number, params = {}, targetKmInput = '3.0') =>
  figuresOf({ mesafe, adimSayisi: 0, velmoraScore: 130, targetKmInput }, toGoal(params, 'Walk'));

test.each([
  [figures(19), { steps: 0 }],
  [figures(20), { steps: 26 }],
  [figures(3000), { calories: 157.5 }],
  [figures(3000, { kilo: 35 }), { calories: 90 }],
  [figures(0, {}, '4,5'), { targetKm: 4.5 }],
  [figures(0, {}, '0.5'), { targetKm: 1 }],
  [figures(0, {}, ''), { targetKm: 3 }],
  [figures(0, { walkMode: 'burn-food', kilo: 50 }), { targetKm: 6.7 }],
  [figures(5700, { walkMode: 'burn-food' }), { targetKm: 5.7, isBurnDone: true }],
  [figures(5690, { walkMode: 'burn-food' }), { isBurnDone: false }],
])('figures of a walk, case %#', (actual, expected) => {
  expect(actual).toMatchObject(expected);
});

test('milestones follow the target, and only the highest level counts', () => {
  const reached = reachedMilestones(figures(2250, {}, '4.5'));
  expect(reached.map(({ value }) => value)).toEqual(['500 m', '1 km', 25, 50, 2]);
});

const at = (day: number, hour: number, minute = 0, second = 0) => new Date(2026, 4, day, hour, minute, second);

test.each([
  { from: at(4, 10), to: at(4, 10, 40), filed: at(4, 10, 20), minutes: 40 },
  { from: at(4, 23, 30), to: at(5, 0, 50), filed: at(5, 0, 25), minutes: 80 },
  { from: at(4, 23), to: at(5, 1), filed: at(5, 0, 30), minutes: 120 },
  { from: at(4, 23), to: at(5, 0, 10), filed: at(4, 23, 30), minutes: 70 },
  { from: at(4, 11), to: at(4, 10), filed: at(4, 10), minutes: 1 },
])('a walk is filed in the middle of its longest part of a day, case %#', ({ from, to, filed, minutes }) => {
  expect(resolveWalkRecordTimestamp(from.toISOString(), to.getTime())).toBe(filed.toISOString());
  expect(resolveWalkDurationMinutes(from.toISOString(), to.getTime())).toBe(minutes);
});

test('a walk takes 13.5 minutes a kilometre, and never less than 15', () => {
  expect([1, 1.5, 3, 5.7, 6, 20].map(estimateMinutes)).toEqual([15, 20, 41, 77, 81, 270]);
});

test('the burn calculator reads amounts and writes durations', () => {
  expect(['1,5', '12a3', '-50', '1.250', '1.234,5', '', '0'].map(readCalories)).toEqual([
    1.5,
    123,
    50,
    1250,
    null,
    null,
    null,
  ]);
  const unit = (key: string) => (key.includes('hour') ? 'hr' : 'min');
  const durations = [0.04, 59.6, 80].map((minutes) => formatDuration(minutes, unit));
  expect(durations).toEqual(['1 min', '1 hr', '1 hr 20 min']);
  expect(minutesToBurn(300, 12.3, 70)).toBe(21);
});
