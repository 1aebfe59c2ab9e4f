import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

test('what several sources know of a night becomes one day, though the phone sends it side by side', async () => {
  const { id, get, post } = await server.member();
  const nothing = Object.fromEntries(
    ['durationMinutes', 'sleepScore', 'sleepHours', 'sleepSessionCount', 'stageCount', 'cycleCount', 'awakeMinutes']
      .concat('lightMinutes', 'deepMinutes', 'remMinutes', 'snoreCount', 'totalSnoreMinutes', 'avgDb', 'peakDb')
      .map((field) => [field, 0]),
  );
  const times = { createdAt: '2026-03-25T05:00:00.000Z', updatedAt: '2026-03-25T05:00:00.000Z' };
  const day = { userId: id, dayKey: '2026-03-25', startTime: null, endTime: null, sourceUpdatedAt: 1, ...times };
  const sources = [
    { deepMinutes: 90, remMinutes: 80, startTime: '2026-03-24T20:30:00.000Z', endTime: '2026-03-25T04:30:00.000Z' },
    { snoreCount: 4, avgDb: 38.5, startTime: '2026-03-24T20:00:00.000Z', endTime: '2026-03-25T04:00:00.000Z' },
    { durationMinutes: 480, sourceUpdatedAt: 5 },
    { durationMinutes: 450, deepMinutes: 20 },
  ];
  const path = '/endpoints/sleep_day_history.php?action=';
  const saves = [...sources, ...sources].map((source) => post(`${path}save`, { ...day, ...nothing, ...source }));
  for (const { body } of await Promise.all(saves)) expect(body).toEqual({ success: true });

  const { startTime, endTime, ...rest } = day;
  expect((await get(`${path}list&limit=420`)).body.entries).toEqual([
    {
      ...rest,
      ...nothing,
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
