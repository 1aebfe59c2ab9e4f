import { afterEach, expect, test, vi } from 'vitest';
import { startServer } from './testServer.ts';

const server = await startServer();
afterEach(() => void vi.useRealTimers());
const at = (time: string) => `2026-03-25T${time}:00.000Z`;

const count = { lastRoundGlasses: 1, totalGlasses: 9, bestMinuteGlasses: 3, roundCount: 3 };
const night = Object.fromEntries(
  ['durationMinutes', 'sleepScore', 'sleepHours', 'sleepSessionCount', 'stageCount', 'cycleCount', 'awakeMinutes']
    .concat('lightMinutes', 'deepMinutes', 'remMinutes', 'snoreCount', 'totalSnoreMinutes', 'avgDb', 'peakDb')
    .map((field) => [field, 1]),
);
const habits = { sex: 'other', goalMode: 'lose', occupationActivity: 'desk', sittingHours: 8, workHoursPerDay: 8 };
const survey = { ...habits, heightCm: 170, weightKg: 70, weeklyExerciseDays: 1, averageDailySteps: 1 };

/** Each record as one phone sends it at 8 and the other one at 9. */
const records: [path: string, common: object, early: object, late: object][] = [
  [
    '/endpoints/custom_beverage.php?action=save',
    { title: 'Ayran', amountLabel: '1', emoji: '🥛', createdAt: at('07:00') },
    { id: 'a', calories: 80 },
    { id: 'b', calories: 90 },
  ],
  [
    '/endpoints/body_metrics.php?action=save',
    {},
    { heightCm: 170, currentWeight: 71 },
    { heightCm: 171, currentWeight: 70 },
  ],
  ['/goals/calorie', { dayKey: '2026-03-25', source: 'manual' }, { value: 1800 }, { value: 1700 }],
  ['/goals/calorie', { dayKey: '2026-03-25', source: 'recommended' }, { value: 2100 }, { value: 2000 }],
  ['/goals/calorie/survey', survey, { age: 34 }, { age: 35 }],
  ['/endpoints/emergency_settings.php?action=save', {}, { contacts: [] }, { contacts: [{ phone: '112' }] }],
  ...[
    { metric: 'steps', values: [4000, 6000] },
    { metric: 'sleep', values: [7, 6.5] },
    { metric: 'heart_rate', values: [60, 70] },
  ].map(({ metric, values: [early, late] }): (typeof records)[0] => [
    '/endpoints/health_metric.php?action=upsert',
    { metric, unit: '', source: 'device' },
    { id: `${metric}-a`, value: early },
    { id: `${metric}-b`, value: late },
  ]),
  [
    '/endpoints/water_race.php?action=save',
    { ...count, dayKey: '2026-03-25' },
    {},
    { totalGlasses: 5, bestMinuteGlasses: 4, lastRoundGlasses: 4 },
  ],
  [
    '/endpoints/sleep_day_history.php?action=save',
    { ...night, dayKey: '2026-03-25' },
    { sourceUpdatedAt: 1, deepMinutes: 90, createdAt: at('05:00') },
    { sourceUpdatedAt: 2, startTime: at('01:00'), createdAt: at('06:00') },
  ],
];
const sent = records.flatMap(([path, common, early, late]) =>
  [early, late].map((row, i): [string, object] => {
    const time = at(i === 0 ? '08:00' : '09:00');
    return [path, { recordedAt: time, updatedAt: time, ...common, ...row }];
  }),
);

const lists = [
  '/endpoints/custom_beverage.php?action=list',
  '/endpoints/body_metrics.php',
  '/goals/calorie',
  '/goals/calorie/survey',
  '/endpoints/emergency_settings.php?action=get',
  '/endpoints/health_metric.php?action=list&metric=steps&hours=24',
  '/endpoints/health_metric.php?action=list&metric=heart_rate&hours=24',
  '/endpoints/water_race.php?action=leaderboard&day_key=2026-03-25',
  '/endpoints/sleep_day_history.php?action=list',
  '/get_daily_stats.php',
  '/endpoints/nabiz_hafta.php',
];

/** What a new member reads after all of it has arrived in this order. */
async function readAfter(order: typeof sent) {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(at('12:00')) });
  const { id, get, post } = await server.member();
  for (const [path, body] of order) expect((await post(path, { userId: id, ...body })).body.success).toBe(true);
  const replies = await Promise.all(lists.map(async (path) => [path, (await get(path)).body]));
  return JSON.parse(JSON.stringify(Object.fromEntries(replies)).replaceAll(`"${id}"`, '"me"'));
}

test.each([
  { why: 'each thing twice', order: sent.flatMap((one) => [one, one]) },
  { why: 'the older ones late', order: sent.toReversed() },
  { why: 'all of it again after a lost connection', order: [...sent, ...sent] },
  { why: 'one phone after the other', order: [...sent.filter((_, i) => i % 2), ...sent.filter((_, i) => i % 2 === 0)] },
])('two phones of an account leave the same behind: $why', async ({ order }) => {
  const expected = await readAfter(sent);
  expect(expected['/endpoints/custom_beverage.php?action=list'].entries).toMatchObject([{ calories: 90 }]);
  expect(expected['/get_daily_stats.php']).toEqual({ adim: 6000, uyku: 6.5 });
  expect(await readAfter(order)).toEqual(expected);
});
