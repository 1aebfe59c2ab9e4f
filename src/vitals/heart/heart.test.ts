/*
 * Checks how heart rates are loaded, stored, merged and grouped, against a store in memory and a
 * clock that stands still until a test moves it. Most tests save camera readings or put a
 * pretended health store on `phone`, then call `load`, which uses the same service functions as
 * the screen's hook; the last one calls the rules directly. All share the one `phone` object, so
 * its store, network and health store are set anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getLocalHeartRates, saveHeartRates } from '../../core/records/body/heartRates.ts';
import { archiveStaleHealthMetrics } from '../../core/records/daily/healthMetrics.ts';
import { takeOverRecords } from '../../core/session/accountChange.ts';
import { getSyncQueue } from '../../core/sync/syncQueue.ts';
import { phone, type VelmoraHealthConnect } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import {
  buildDailyHeartRanges,
  buildHourlyHeartRanges,
  buildRecentHeartTrend,
  resolveHeartTrend,
} from './heartRules.ts';
import { describeHeart, loadHeartRate, prepareHeartConnection } from './heartService.ts';

/**
 * Month 4 is May, as `Date` counts from 0. The time is local, like the hours that the rules group
 * by.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute).getTime();
const NOW = at(20, 12, 30);
const camera = (time: number, bpm: number) => saveHeartRates('7', [{ time, bpm, source: 'phone_camera' }]);

function haveHealthStore(methods: VelmoraHealthConnect) {
  // `methods` is spread last so that a test can replace the defaults, as the one on refused access
  // does.
  phone.VelmoraHealthConnect = { getSdkStatus: async () => 3, hasHeartRatePermission: async () => true, ...methods };
}

async function load() {
  // Must come before the stored readings are read, since it saves what the sources gave.
  const sources = await loadHeartRate('7');
  return describeHeart(await getLocalHeartRates('7'), sources, Date.now());
}

beforeEach(() => {
  // Only `Date` is faked. With faked timers too, a timeout would not fire unless the test moved
  // the clock.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => false };
  // A health store left by the test before would be read in the next one.
  phone.VelmoraHealthConnect = undefined;
});

test('without a health store a camera reading stays, is not saved again and gets no invented neighbours', async () => {
  await camera(at(20, 9), 70);
  // Four minutes later with the same rate, this reading is not stored: the current one keeps its
  // time of 9:00, and the queue holds one entry.
  await camera(at(20, 9, 4), 70);
  const heart = await load();
  expect(heart).toMatchObject({ current: { bpm: 70, time: at(20, 9) }, statusKey: 'heartWatch.cachedDataHint' });
  expect(heart.trend).toHaveLength(1);
  expect(await getSyncQueue()).toHaveLength(1);
  expect(await getLocalHeartRates('8')).toEqual([]);
});

test('the ranges come from single readings, and those outlast midnight for a week', async () => {
  await camera(at(20, 10, 5), 60);
  await camera(at(20, 10, 50), 100);
  vi.setSystemTime(at(23, 8));
  await archiveStaleHealthMetrics();
  const heart = await load();
  // At 8:00 on the 23rd the readings are older than the 24 hours that count for a current rate,
  // but the ranges still have them.
  expect(heart.current).toBeUndefined();
  expect(buildDailyHeartRanges(heart.rangeSamples)).toMatchObject([{ key: '2026-05-20', min: 60, max: 100 }]);
  // Now they are more than 7 days old, and the stored list no longer gives them.
  vi.setSystemTime(at(28, 8));
  expect((await load()).rangeSamples).toEqual([]);
});

test('the demo’s readings of earlier days become the new account’s and are sent', async () => {
  await saveHeartRates('0', [{ time: at(18, 9), bpm: 66, source: 'phone_camera' }]);
  await archiveStaleHealthMetrics();
  await takeOverRecords('0', '7');
  expect(await getLocalHeartRates('7')).toMatchObject([{ bpm: 66 }]);
  // The reading was saved under '0', so the queued payload has to carry the new account's id.
  const sent = { userId: '7', value: 66, recordedAt: new Date(at(18, 9)).toISOString() };
  expect((await getSyncQueue()).map(({ payload }) => payload)).toContainEqual(expect.objectContaining(sent));
});

test('the newest 240 samples of the health store are saved once', async () => {
  // Ten minutes apart, the 300 samples reach back 50 hours; the last lies ten minutes before `NOW`
  // and has a rate of 89.
  const series = Array.from({ length: 300 }, (_, i) => ({ time: NOW - (300 - i) * 600_000, bpm: 60 + (i % 30) }));
  // 250 is not a valid rate, so the newest sample becomes the latest value and brings its time
  // along.
  haveHealthStore({ readRecentHeartRateSamples: async () => series, readLatestHeartRate: async () => 250 });
  expect(await load()).toMatchObject({ current: series.at(-1), hintKey: 'heartWatch.chartHintHealthConnect' });
  const queue = await getSyncQueue();
  expect(queue).toHaveLength(240);
  vi.setSystemTime(at(20, 14));
  await load();
  expect(await getSyncQueue()).toEqual(queue);
});

test('a latest value without a time is a new reading only when it has changed', async () => {
  // The second round repeats 72 and stores nothing; 80 differs from the last reading of the same
  // source and is stored at 15:00. Each round still shows its rate as the current one.
  for (const [hour, bpm] of [
    [13, 72],
    [14, 72],
    [15, 80],
  ] as const) {
    vi.setSystemTime(at(20, hour));
    haveHealthStore({ readLatestHeartRate: async () => bpm });
    expect((await load()).current?.bpm).toBe(bpm);
  }
  expect(await getLocalHeartRates('7')).toMatchObject([
    { time: at(20, 13), bpm: 72, source: 'health_connect' },
    { time: at(20, 15), bpm: 80, source: 'health_connect' },
  ]);
});

test('a camera reading that is newer than the watch’s last sample is the current one', async () => {
  const sample = { time: at(20, 8), bpm: 64 };
  // The latest rate equals that of the last sample and so takes over its time, without which the
  // camera reading could not be compared with it.
  haveHealthStore({ readRecentHeartRateSamples: async () => [sample], readLatestHeartRate: async () => 64 });
  expect(await load()).toMatchObject({ current: sample, statusKey: 'heartWatch.connectedHint' });
  await camera(NOW, 88);
  expect(await load()).toMatchObject({ current: { bpm: 88 }, statusKey: 'heartWatch.cachedDataHint' });
});

test('refused access is told, and leads to the settings', async () => {
  const refuse = async () => false;
  haveHealthStore({ hasHeartRatePermission: refuse, requestHeartRateAccess: refuse, openSettings: async () => true });
  // Nothing is stored here; a stored reading of the last 24 hours would put the hint about cached
  // data before the refusal.
  expect((await load()).statusKey).toBe('heartWatch.healthConnectPermissionDenied');
  expect(await prepareHeartConnection()).toBe('storeRefused');
});

test('the chart has hourly means of 24 hours, and the hourly list the latest day', () => {
  const samples = [
    { time: at(19, 12, 59), bpm: 90 },
    { time: at(19, 13), bpm: 65 },
    { time: at(20, 9, 10), bpm: 70 },
    { time: at(20, 9, 59), bpm: 73 },
    { time: at(20, 10), bpm: 80 },
    { time: at(20, 11), bpm: 250 },
  ];
  // The hours count back from 12:00, with 12:00 of the day before left out, so 12:59 drops and
  // 13:00 stays. At 9 the mean of 70 and 73 is 71.5, rounded to 72; 250 is invalid.
  expect(resolveHeartTrend(null, samples, NOW).trend.map(({ bpm }) => bpm)).toEqual([65, 72, 80]);
  expect(buildHourlyHeartRanges(samples)).toMatchObject([
    { key: '2026-05-20-09', min: 70, max: 73, latest: 73 },
    { key: '2026-05-20-10', min: 80, max: 80 },
  ]);
  const days = Array.from({ length: 13 }, (_, i) => ({ time: at(i + 1, 8), bpm: 60 }));
  // Of 13 days the last 7 remain, the 7th to the 13th.
  expect(buildDailyHeartRanges(days)[0]?.key).toBe('2026-05-07');
  // Pick k takes the index k * 12 / 11, rounded: 5 gives 5 and 6 gives 7, so index 6 is the one
  // left out.
  expect(buildRecentHeartTrend(days)).toEqual(days.toSpliced(6, 1));
});
