/*
 * Posts calorie goals and surveys and checks which one a read returns. The table of cases plays
 * with the source, time and day of a goal and with the order of arrival; the last test does the
 * same for the survey. Times are counted back from the present, because the server only returns
 * the goal of the current day.
 */
import { expect, test } from 'vitest';
import { addDays, dayOf } from '../http/days.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
/**
 * The read picks the goal by the current day in the member's zone, so the cases hold only while
 * that is the same day as in Istanbul.
 */
const today = dayOf(Date.now(), 'Europe/Istanbul');
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

test.each([
  {
    why: 'the goal set last holds',
    sent: [
      { value: 1800, source: 'manual', updatedAt: minutesAgo(5) },
      { value: 1900, source: 'detailed_recommendation', updatedAt: minutesAgo(9) },
    ],
    holds: 1800,
  },
  {
    why: 'a recommendation never replaces a goal that was set',
    sent: [
      { value: 1800, source: 'manual', updatedAt: minutesAgo(9) },
      { value: 2000, source: 'recommended', updatedAt: minutesAgo(5) },
    ],
    holds: 1800,
  },
  {
    why: 'nor when it arrives first',
    sent: [
      { value: 2000, source: 'recommended', updatedAt: minutesAgo(5) },
      { value: 1800, source: 'manual', updatedAt: minutesAgo(9) },
    ],
    holds: 1800,
  },
  {
    why: 'a goal without a time is one of now',
    sent: [{ value: 1800, source: 'manual', updatedAt: minutesAgo(5) }, { value: 1700 }],
    holds: 1700,
  },
  { why: 'yesterday is over', sent: [{ value: 1800, dayKey: addDays(today, -1) }], holds: undefined },
  { why: 'there is no goal of 0', sent: [{ value: 0 }], holds: undefined },
])('$why', async ({ sent, holds }) => {
  const { id, get, post } = await server.member();
  // `goal` is spread last, so a case with its own `dayKey`, such as yesterday's, replaces today's.
  for (const goal of sent) await post('/goals/calorie', { userId: id, dayKey: today, ...goal });
  const { body } = await get(`/goals/calorie?user_id=${id}`);
  expect(body).toMatchObject(holds ? { success: true, value: holds, dayKey: today } : { success: false });
});

test('the survey answered last is the one that every phone gets back', async () => {
  const { id, get, post } = await server.member();
  const path = '/goals/calorie/survey';
  expect((await get(path)).body).toEqual({ success: false });
  const survey = {
    userId: id,
    age: 34,
    heightCm: 171,
    weightKg: 72.5,
    sex: 'other',
    goalMode: 'maintain',
    occupationActivity: 'desk',
    sittingHours: 8,
    workHoursPerDay: 8,
    weeklyExerciseDays: 2,
    averageDailySteps: 6000,
    updatedAt: minutesAgo(5),
  };
  expect((await post(path, survey)).body).toEqual({ success: true, data: survey });
  const older = { ...survey, age: 33, updatedAt: minutesAgo(9) };
  // The answer carries the survey that is stored, not the one just sent: age 34 stays although 33
  // came later.
  expect((await post(path, older)).body).toEqual({ success: true, data: survey });
  expect((await get(path)).body).toEqual({ success: true, data: survey });
});
