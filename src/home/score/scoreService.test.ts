import { expect, test } from 'vitest';
import { saveBodyMetricsSnapshot } from '../../core/records/body/bodyMetrics.ts';
import { getLocalDayTrends, mergeDayTrends } from '../../core/records/daily/dayTrends.ts';
import { getTodayFigure, saveHealthMetricSnapshot } from '../../core/records/daily/healthMetrics.ts';
import { saveFoodBasketSession, saveJumpSession } from '../../core/records/games/gameSessions.ts';
import { aReading } from '../../core/records/testing.ts';
import { getCurrentUser, setUserInfo } from '../../core/session/session.ts';
import { loadScoreCard, saveDayTotal } from './scoreService.ts';

test('the card counts steps once, only own games, and prefers the body figures to the profile', async () => {
  await setUserInfo({ id: '7', name: 'Deniz', email: 'deniz@example.com', kilo: 100, boy: 150 });
  await saveHealthMetricSnapshot(aReading({ value: 4000 }));
  await saveHealthMetricSnapshot(aReading({ value: 4000, source: 'walk_tracking' }));
  await saveJumpSession('7', 30);
  for (const other of ['Deniz', 'demo-user']) await saveJumpSession(other, 500);
  for (const score of [12, -5]) await saveFoodBasketSession('7', { score, correctCount: 1, wrongCount: 1 });
  await saveBodyMetricsSnapshot('7', { heightCm: '200', currentWeight: '82' }, '2020-01-01T10:00:00.000Z');
  await saveBodyMetricsSnapshot('7', { heightCm: '200', currentWeight: '80' });

  expect((await loadScoreCard(await getCurrentUser())).inputs).toMatchObject({
    adim: { adim_sayisi: 4000 },
    ziplama: { jumps: 30, score: 30 },
    gidaSepeti: { sessions: 2, score: 12 },
    kilo: { ilk: 82, son: 80 },
    bmi: { deger: 20 },
    podium: { sira: undefined }, // alone, and without points
  });
});

test('who wants to gain earns what was gained since the goal began, not since the first weighing', async () => {
  const body = { heightCm: '165', startWeight: '42', targetWeight: '52' };
  await saveBodyMetricsSnapshot('7', { ...body, currentWeight: '50' }, '2020-01-01T10:00:00.000Z');
  await saveBodyMetricsSnapshot('7', { ...body, currentWeight: '43' });
  const { inputs } = await loadScoreCard({ ...(await getCurrentUser()), id: '7' });
  expect(inputs).toMatchObject({ isLosingAnAim: false, kilo: { ilk: 42, son: 43 } });
});

test('the day total replaces the one before it, and the demo user’s is not kept', async () => {
  for (const total of [300, 120]) await saveDayTotal('7', total);
  await saveDayTotal('0', 50);
  expect([await getTodayFigure('7', 'score'), await getTodayFigure('0', 'score')]).toEqual([120, 0]);
});

test('the server adds past days, but never replaces today’s figure', async () => {
  await saveHealthMetricSnapshot(aReading({ metric: 'water', value: 3 }));
  const local = await getLocalDayTrends('7', { water: 2 });
  const remote = { water: local.water.map((day) => ({ ...day, value: 9 })) };
  expect(mergeDayTrends(local, remote).water.map(({ value }) => value)).toEqual([9, 3]);
});
