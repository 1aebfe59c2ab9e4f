import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { writeJSON } from '../../store/json.ts';
import { readRows } from '../../sync/rowList.ts';
import { flushPendingSyncOperations, getSyncQueue } from '../../sync/syncQueue.ts';
import { saveHeartRates } from '../body/heartRates.ts';
import { changeWaterGlasses, getLocalWaterGlasses } from '../habits/waterDay.ts';
import { aReading, startBackend, startOffline } from '../testing.ts';
import { getDailyArchives } from './dailyArchives.ts';
import { getDailyWellnessSummaryCache } from './dailySummary.ts';
import { getHeartRateOfToday } from './dayTrends.ts';
import {
  getDaySteps,
  getLatestHealthMetricValue,
  getLatestHealthMetricValueBySource,
  getRecentHealthMetricSnapshots,
  HEALTH_METRICS,
  saveHealthMetricSnapshot,
} from './healthMetrics.ts';
import { getDailyMetricTrend } from './metricTrend.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const save = (reading: Parameters<typeof aReading>[0]) => saveHealthMetricSnapshot(aReading(reading));
const at = (day: number, hour: number, minute = 0) => vi.setSystemTime(new Date(2026, 2, day, hour, minute));

beforeEach(() => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ toFake: ['Date'] });
  at(28, 22);
  startOffline();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe('a saved reading', () => {
  test('takes the place of the earlier one of its source, and the highest source gives the day’s steps', async () => {
    await save({ value: 3000 });
    await save({ value: 3500 });
    await save({ value: 2000, source: 'walk_tracking' });
    expect(await readRows(HEALTH_METRICS)).toHaveLength(2);
    expect(await getLatestHealthMetricValue('7', 'steps')).toBe(2000);
    expect(await getLatestHealthMetricValueBySource('7', 'steps', 'device_steps')).toBe(3500);
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps: 3500 });
  });

  test('of the jump game is sent, but is no figure of the day', async () => {
    await save({ value: 4000 });
    await save({ value: 90, unit: 'jump', source: 'jump_game' });
    await save({ metric: 'calories', value: 12, unit: 'kcal', source: 'jump_game' });
    expect(await getLatestHealthMetricValue('7', 'steps')).toBe(4000);
    expect(await getLatestHealthMetricValue('7', 'calories')).toBeNull();
    expect(await getLatestHealthMetricValueBySource('7', 'steps', 'jump_game')).toBe(90);
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps: 4000, calories: 0 });
    expect(await getSyncQueue()).toHaveLength(3);
    at(29, 8);
    expect((await getDailyMetricTrend('7', 'steps', 2)).map(({ value }) => value)).toEqual([4000, 0]);
  });

  test.each([
    [24.6, 25],
    [240.4, 240],
    [240.6, undefined],
    [0, undefined],
    [Number.NaN, undefined],
  ])('of %d beats per minute is stored as %s', async (value, stored) => {
    expect((await save({ metric: 'heart_rate', value }))?.value).toBe(stored);
    expect(await readRows(HEALTH_METRICS)).toHaveLength(stored ? 1 : 0);
  });

  test('is kept once when the same heart rate comes twice, also at the same moment', async () => {
    const heartRate = { metric: 'heart_rate', value: 71, source: 'device' };
    const [first, second] = await Promise.all([save(heartRate), save(heartRate)]);
    expect(second).toEqual(first);
    at(28, 22, 6);
    await save(heartRate);
    expect(await readRows(HEALTH_METRICS)).toHaveLength(2);
    expect(await getSyncQueue()).toHaveLength(2);
  });

  test('is not pushed out of the day by hundreds of heart rates', async () => {
    await save({ metric: 'sleep', value: 7.5 });
    for (let i = 0; i < 240; i += 1) await save({ metric: 'heart_rate', value: 60 + (i % 50), source: `s${i}` });
    await save({ metric: 'water', value: 4 });
    expect(await readRows(HEALTH_METRICS)).toHaveLength(150);
    expect(await getLatestHealthMetricValue('7', 'sleep')).toBe(7.5);
    expect(await getLatestHealthMetricValueBySource('7', 'heart_rate', 's239')).toBe(60 + (239 % 50));
  });
});

describe('when the day changes', () => {
  test('every figure lands on its day, also over a clock change and without a network', async () => {
    await save({ value: 8000 });
    at(28, 23, 59);
    await save({ value: 9000 });
    at(29, 0, 1); // the day on which summer time begins
    await save({ value: 40 });
    at(29, 23, 30);
    await save({ value: 5000 });
    at(30, 0, 1);
    expect(await getLatestHealthMetricValue('7', 'steps')).toBeNull();
    await save({ value: 70 });
    expect(await getDailyMetricTrend('7', 'steps', 4)).toEqual([
      { dayKey: '2026-03-27', label: '27.03', value: 0 },
      { dayKey: '2026-03-28', label: '28.03', value: 9000 },
      { dayKey: '2026-03-29', label: '29.03', value: 5000 },
      { dayKey: '2026-03-30', label: '30.03', value: 70 },
    ]);
    // The last reading of each day still waits to be sent.
    expect((await getSyncQueue()).map(({ payload }) => payload.value)).toEqual([70, 5000, 9000]);
  });

  test('a heart rate like the last one before midnight is the first of the new day', async () => {
    at(28, 23, 58);
    await save({ metric: 'heart_rate', value: 71 });
    at(29, 0, 1);
    await save({ metric: 'heart_rate', value: 71 });
    expect(await getLatestHealthMetricValue('7', 'heart_rate')).toBe(71);
  });

  test('the archive keeps the highest source of the steps', async () => {
    await save({ value: 9000 });
    await save({ value: 2000, source: 'walk_tracking' });
    await save({ metric: 'water', value: 6 });
    at(29, 7);
    await Promise.all([getLatestHealthMetricValue('7', 'steps'), getLatestHealthMetricValue('7', 'water')]);
    expect(await getDailyArchives()).toMatchObject([
      { userId: '7', dayKey: '2026-03-28', metrics: { steps: 9000, water: 6 } },
    ]);
    at(31, 7);
    await save({ value: 10 });
    at(32, 7);
    expect(await getLatestHealthMetricValue('7', 'steps')).toBeNull();
    const days = (await readRows(HEALTH_METRICS)).map(({ dayKey }) => dayKey);
    expect(new Set(days)).toEqual(new Set(['2026-03-28', '2026-03-31'])); // flying west or a corrected clock could bring them back
  });

  test('a day that flying west brings back goes on from its figures, and the night’s glasses wait for theirs', async () => {
    vi.stubEnv('TZ', 'Europe/Istanbul');
    vi.setSystemTime('2026-03-25T18:00Z');
    await changeWaterGlasses('7', 6);
    await save({ value: 8000 });
    vi.setSystemTime('2026-03-25T21:30Z'); // half past midnight
    expect(await getLocalWaterGlasses('7')).toBe(0);
    await changeWaterGlasses('7', 2);
    vi.stubEnv('TZ', 'America/New_York');
    vi.setSystemTime('2026-03-26T01:00Z'); // nine in the evening, once more
    expect([await getLocalWaterGlasses('7'), await getDaySteps('7')]).toEqual([6, 8000]);
    expect(await changeWaterGlasses('7', 1)).toEqual([6, 7]);
    vi.setSystemTime('2026-03-26T12:00Z');
    expect(await changeWaterGlasses('7', 1)).toEqual([2, 3]);
    expect((await getDailyMetricTrend('7', 'water', 2)).map(({ value }) => value)).toEqual([7, 3]);
    expect((await getSyncQueue()).map(({ payload }) => [payload.metric, payload.dayKey, payload.value])).toEqual([
      ['water', '2026-03-26', 3],
      ['water', '2026-03-25', 7],
      ['steps', '2026-03-25', 8000],
    ]);
  });

  test('a pulse of a day to come does not hide today’s', async () => {
    const pulse = (bpm: number) => saveHeartRates('7', [{ time: Date.now(), bpm, source: 'phone_camera' }]);
    at(29, 12); // a day ahead
    await pulse(150);
    await save({ value: 900 });
    at(28, 13);
    await getLatestHealthMetricValue('7', 'steps');
    await pulse(70);
    expect(await getHeartRateOfToday('7')).toBe(70);
    at(29, 18);
    expect(await getHeartRateOfToday('7')).toBe(150);
  });

  test.each([
    { days: 1, why: 'a day ahead' },
    { days: 20, why: 'weeks ahead' },
    { days: -1, why: 'a day behind' },
    { days: -5, why: 'days behind, as after an empty battery' },
  ])('under a clock that is $why everything counts on the day it shows, and the real day goes on', async ({ days }) => {
    const drunk: Record<number, number> = {};
    const drink = async (day: number, glasses: number) => {
      at(day, 9 + (drunk[day] ?? 0));
      expect(await changeWaterGlasses('7', glasses)).toEqual([drunk[day] ?? 0, (drunk[day] ?? 0) + glasses]);
      drunk[day] = (drunk[day] ?? 0) + glasses;
    };
    for (let day = 1; day <= 10; day += 1) await drink(day, 1 + (day % 3));
    await drink(10 + days, 4);
    await drink(10, 2);
    await drink(11, 1);
    at(12, 8);
    const trend = await getDailyMetricTrend('7', 'water', 12);
    expect(trend.map(({ value }) => value)).toEqual(Array.from({ length: 12 }, (_, i) => drunk[i + 1] ?? 0));
  });

  test('a reading of yesterday that comes today changes yesterday only', async () => {
    at(29, 9);
    await save({ value: 7000, recordedAt: new Date(2026, 2, 28, 21).toISOString() });
    await save({ value: 100 });
    expect(await getDailyWellnessSummaryCache('7')).toMatchObject({ steps: 100 });
    expect((await getDailyMetricTrend('7', 'steps', 2)).map(({ value }) => value)).toEqual([7000, 100]);
  });
});

test('the steps of a day are at least those of its walks, but the demo user has none', async () => {
  const walk = (userId: string, day: number, adim: number) => ({ userId, adim, tarih: new Date(2026, 2, day, 23, 30) });
  await writeJSON(keyInTest('VE_WALK_HISTORY'), [
    walk('7', 27, 3000),
    walk('7', 27, 2200),
    walk('0', 27, 9),
    walk('7', 28, 10),
    // Both across midnight, the second one in another time zone: the readings have each day's part.
    { ...walk('7', 27, 9000), createdAt: new Date(2026, 2, 28, 0, 1), sure: 61 },
    { ...walk('7', 27, 9000), crossesMidnight: true },
    // Walked on the 27th, and since then the phone has travelled east.
    { ...walk('7', 28, 100), dayKey: '2026-03-27', crossesMidnight: false },
  ]);
  await save({ value: 400 });
  expect((await getDailyMetricTrend('7', 'steps', 2)).map(({ value }) => value)).toEqual([5300, 400]);
  expect((await getDailyMetricTrend('0', 'steps', 2)).map(({ value }) => value)).toEqual([0, 0]);
});

test('ten figures asked for at once cost one read of the list', async () => {
  await save({});
  const read = vi.spyOn(phone.store, 'get');
  await Promise.all(Array.from({ length: 10 }, () => getLatestHealthMetricValue('7', 'steps')));
  expect(read).toHaveBeenCalledOnce();
});

describe('with a backend', () => {
  test('the trend is its own, or the phone’s when it has none', async () => {
    await save({ metric: 'water', value: 4 });
    const answers: Record<string, unknown> = { 'action=trend': { entries: [{ dayKey: '2026-03-28', value: 9 }] } };
    const sent = startBackend(answers);
    expect(await getDailyMetricTrend('7', 'water', 2)).toEqual([{ dayKey: '2026-03-28', label: '28.03', value: 9 }]);
    expect(sent.map(({ path }) => path)).toEqual([
      '/endpoints/health_metric.php?action=upsert',
      '/endpoints/health_metric.php?action=trend&user_id=7&metric=water&days=2',
    ]);
    for (const none of [{ entries: [] }, 500]) {
      answers['action=trend'] = none;
      expect((await getDailyMetricTrend('7', 'water', 2)).map(({ value }) => value)).toEqual([0, 4]);
    }
  });

  test('recent readings are the phone’s and its own together, oldest first', async () => {
    const hour = (n: number) => new Date(2026, 2, 28, n).toISOString();
    const own = await save({ metric: 'heart_rate', value: 70, recordedAt: hour(21) });
    startBackend({
      'action=list': {
        entries: [
          { id: 'a', value: 64, recordedAt: hour(22) },
          { id: own?.id, value: 99, recordedAt: hour(21) },
          { id: 'b', value: 80, recordedAt: hour(3) },
          { id: 'c', value: 20, recordedAt: hour(4) },
          { value: 60, recordedAt: hour(5) },
        ],
      },
    });
    const readings = await getRecentHealthMetricSnapshots('7', 'heart_rate');
    expect(readings.map(({ value }) => value)).toEqual([80, 70, 64]);
  });

  test('a reading is marked once it is there, and the demo user’s stays on the phone', async () => {
    const sent = startBackend();
    await save({});
    await save({ userId: '0' });
    await flushPendingSyncOperations('https://velmora.test');
    expect((await readRows(HEALTH_METRICS)).map(({ syncStatus }) => syncStatus)).toEqual(['pending', 'synced']);
    expect(sent.map(({ body }) => body.userId)).toEqual(['7']);
  });
});
