/*
 * Checks how the parts of a day's sleep from several sources become one row, and how durations
 * that are too long or too short are cut or dropped. The days are sent through the save call and
 * read back through the list call; one row goes straight into the table, to test the reading side
 * alone.
 */
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

const NOTHING = Object.fromEntries(
  ['durationMinutes', 'sleepScore', 'sleepHours', 'sleepSessionCount', 'stageCount', 'cycleCount', 'awakeMinutes']
    .concat('lightMinutes', 'deepMinutes', 'remMinutes', 'snoreCount', 'totalSnoreMinutes', 'avgDb', 'peakDb')
    .map((field) => [field, 0]),
);
const TIMES = { createdAt: '2026-03-25T05:00:00.000Z', updatedAt: '2026-03-25T05:00:00.000Z' };
const PATH = '/endpoints/sleep_day_history.php?action=';

test('what several sources know of a night becomes one day, though the phone sends it side by side', async () => {
  const { id, get, post } = await server.member();
  const day = { userId: id, dayKey: '2026-03-25', startTime: null, endTime: null, sourceUpdatedAt: 1, ...TIMES };
  const sources = [
    { deepMinutes: 90, remMinutes: 80, startTime: '2026-03-24T20:30:00.000Z', endTime: '2026-03-25T04:30:00.000Z' },
    { snoreCount: 4, avgDb: 38.5, startTime: '2026-03-24T20:00:00.000Z', endTime: '2026-03-25T04:00:00.000Z' },
    { durationMinutes: 480, sourceUpdatedAt: 5 },
    { durationMinutes: 450, deepMinutes: 20 },
  ];
  // Eight saves of one day run at once, each source twice. The merge must therefore give the same
  // row in whatever order they arrive, and no save may overwrite what another has just added.
  const saves = [...sources, ...sources].map((source) => post(`${PATH}save`, { ...day, ...NOTHING, ...source }));
  for (const { body } of await Promise.all(saves)) expect(body).toEqual({ success: true });

  const { startTime, endTime, ...rest } = day;
  // The span runs from the earliest start to the latest end, 20:00 to 04:30, and each figure is
  // the largest sent: 90 deep minutes, not 20. The span has 510 minutes, so the 480 are not cut.
  expect((await get(`${PATH}list&limit=420`)).body.entries).toEqual([
    {
      ...rest,
      ...NOTHING,
      startTime: '2026-03-24T20:00:00.000Z',
      endTime: '2026-03-25T04:30:00.000Z',
      sourceUpdatedAt: 5,
      durationMinutes: 480,
      deepMinutes: 90,
      remMinutes: 80,
      snoreCount: 4,
      avgDb: 38.5,
    },
  ]);
});

test('a day has no more minutes than its span, and one under 30 minutes is none, also where they are stored', async () => {
  const { id, get, post } = await server.member();
  // The span is 8 hours, so 960 minutes become 480.
  const aDay = (dayKey: string, durationMinutes: number) => ({
    ...{ ...NOTHING, ...TIMES, dayKey, durationMinutes, sleepHours: durationMinutes / 60, sourceUpdatedAt: 1 },
    ...{ startTime: `${dayKey}T00:00:00.000Z`, endTime: `${dayKey}T08:00:00.000Z` },
  });
  for (const minutes of [400, 960]) await post(`${PATH}save`, { userId: id, ...aDay('2026-03-25', minutes) });
  await post(`${PATH}save`, { userId: id, ...aDay('2026-03-24', 12) });
  // This row skips the cut made on saving, so only the one on listing can bring 900 down to 480.
  const old = aDay('2026-03-23', 900);
  const row = { owner: id, family: 'sleep_day_history', key: old.dayKey, at: old.dayKey, changedAt: TIMES.updatedAt };
  await server.db
    .insertInto('records')
    .values({ ...row, data: JSON.stringify(old) })
    .execute();
  const { entries } = (await get(`${PATH}list&limit=420`)).body;
  expect(entries).toMatchObject([
    { dayKey: '2026-03-25', durationMinutes: 480, sleepHours: 8 },
    { dayKey: '2026-03-23', durationMinutes: 480 },
  ]);
});
