/*
 * Checks the jump detector at the edges of its time windows and gyroscope band, then the daily
 * sums that saving writes. The detector gets its times as plain numbers, so only the saving test
 * has to set the clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getDaySteps, getLatestHealthMetricValueBySource } from '../../core/records/daily/healthMetrics.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { handleAccelerometer, type JumpCounter, newJumpCounter } from './jumpRules.ts';
import { saveScore } from './jumpService.ts';

// The saving test sets the system time, which would otherwise stay set for later tests.
afterEach(() => void vi.useRealTimers());

/**
 * From a gravity of 9.8, a sample of 3 filters to about -5.58, a clear take-off. The 20 after it
 * gives about 9.37, a clear landing.
 */
const [AIR, LAND] = [3, 20];
type Samples = [ms: number, acceleration: number][];
/**
 * With the default flight, jumpAt(0) lands at 270 and its cooldown of 350 ends at 620. Hence a
 * take-off at 619 is missed and one at 620 is noticed.
 */
const jumpAt = (start: number, flightMs = 270): Samples => [
  [start, AIR],
  [start + flightMs, LAND],
];

test.each<[why: string, samples: Samples, gyro: number | undefined, count: number]>([
  ['a landing at the end of the window counts', jumpAt(0, 1200), 1, 1],
  ['a later one does not', jumpAt(0, 1201), 1, 0],
  ['a spike without a take-off is a knock', [[0, LAND]], 1, 0],
  ['a take-off within the cooldown is missed', [...jumpAt(0), ...jumpAt(619)], 1, 1],
  ['one at its end is noticed', [...jumpAt(0), ...jumpAt(620)], 1, 2],
  ['the phone lies still', jumpAt(0), 0.15, 0],
  ['the phone spins', jumpAt(0), 12, 0],
  ['the phone has no gyroscope', jumpAt(0), undefined, 1],
  ['a broken sample does not spoil the filter', [[0, Number.NaN], ...jumpAt(90)], 1, 1],
])('%s', (_, samples, gyro, count) => {
  const start: JumpCounter = { ...newJumpCounter(), gyro };
  expect(samples.reduce((counter, [ms, value]) => handleAccelerometer(counter, value, ms), start).count).toBe(count);
});

// User 7 has 20 and 10 jumps today, so 30, and 7 plus 4 kcal. The 500 of the day before count
// towards the total of 530 alone.
test("the readings carry the user's sums of the day, and are not the day's steps", async () => {
  phone.store = memoryStore();
  vi.setSystemTime(new Date(2026, 2, 27, 12));
  await saveScore('7', 500);
  vi.setSystemTime(new Date(2026, 2, 28, 12));
  await saveScore('8', 70);
  await saveScore('7', 20);
  expect(await saveScore('7', 10)).toEqual({ score: 10, totalJumps: 530 });
  expect(await getLatestHealthMetricValueBySource('7', 'steps', 'jump_game')).toBe(30);
  expect(await getLatestHealthMetricValueBySource('7', 'calories', 'jump_game')).toBe(11);
  expect(await getDaySteps('7')).toBe(0);
});
