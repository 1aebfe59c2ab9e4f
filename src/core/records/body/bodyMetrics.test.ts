import { beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import {
  type BodyMetricsState,
  getBodyMetrics,
  getCachedBodyMetrics,
  mergeBodyMetricsHistory,
  normalizeBodyMetricsState,
  refreshBodyMetricsFromRemote,
  saveBodyMetricsSnapshot,
} from './bodyMetrics.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const onDay = (day: number) => new Date(Date.UTC(2026, 2, day, 8)).toISOString();
const aState = (state: Partial<BodyMetricsState> = {}) =>
  normalizeBodyMetricsState({ heightCm: '175', currentWeight: '80', targetWeight: '72', startWeight: '84', ...state });

beforeEach(startOffline);

describe('a saved state', () => {
  test('adds its weighing to the stored ones and waits to be sent', async () => {
    await saveBodyMetricsSnapshot('1007', aState(), onDay(2));
    await saveBodyMetricsSnapshot('1007', aState({ currentWeight: '79.5' }), onDay(1));
    const history = [
      { recordedAt: onDay(1), weight: 79.5 },
      { recordedAt: onDay(2), weight: 80 },
    ];
    expect(await getBodyMetrics('1007')).toMatchObject({ currentWeight: '79.5', startWeight: '84', history });
    expect((await getSyncQueue()).map(({ payload }) => payload)).toMatchObject([
      { userId: '1007', user_id: '1007', recordedAt: onDay(1), heightCm: 175, currentWeight: 79.5, startWeight: 84 },
      { recordedAt: onDay(2), currentWeight: 80 },
    ]);
  });

  test('without a weight adds none and tells the backend so', async () => {
    const saved = await saveBodyMetricsSnapshot('1007', { heightCm: '175', currentWeight: '0' });
    expect(saved).toMatchObject({ startWeight: '0', targetWeight: '', history: [] });
    expect((await getSyncQueue())[0]?.payload).toMatchObject({ heightCm: 175, currentWeight: null });
  });

  test('of a new target keeps the last weighing as the last one', async () => {
    await saveBodyMetricsSnapshot('1007', aState(), onDay(1));
    const saved = await saveBodyMetricsSnapshot('1007', aState({ targetWeight: '70' }), onDay(9), false);
    expect(saved).toMatchObject({ currentWeight: '80', targetWeight: '70', history: [{ recordedAt: onDay(1) }] });
    const sent = (await getSyncQueue()).find(({ payload }) => payload.recordedAt === onDay(9));
    expect(sent?.payload).toMatchObject({ targetWeight: 70, currentWeight: null });
  });

  test('of whoever tries the app stays on the phone, apart from any account’s', async () => {
    await phone.store.set('user-info', JSON.stringify({ id: '0', demo: true }));
    await saveBodyMetricsSnapshot('1007', aState());
    expect(await getSyncQueue()).toEqual([]);
    expect(await getCachedBodyMetrics('1007')).toMatchObject({ currentWeight: '80' });
    await phone.store.set('user-info', JSON.stringify({ id: '1007' }));
    expect(await getCachedBodyMetrics('1007')).toMatchObject({ currentWeight: '' });
  });
});

describe('the backend', () => {
  const remote = { heightCm: 176, currentWeight: 78, history: [{ recordedAt: onDay(3), weight: 78 }] };
  const address = 'body_metrics.php?user_id';

  test('has the last word on what it knows', async () => {
    await saveBodyMetricsSnapshot('1007', aState(), onDay(1));
    const points = [...remote.history, { recordedAt: onDay(4), weight: '90' }, { weight: 91 }];
    startBackend({ [address]: { success: true, data: { ...remote, history: points } } });
    expect(await getBodyMetrics('1007')).toEqual({
      heightCm: '176',
      currentWeight: '78',
      targetWeight: '72',
      startWeight: '84',
      history: [
        { recordedAt: onDay(1), weight: 80, dayKey: '2026-03-01' },
        { recordedAt: onDay(3), weight: 78 },
      ],
    });
  });

  test('keeps the start weight when a new phone weighs offline first', async () => {
    const first = { recordedAt: onDay(1), weight: 91 };
    await saveBodyMetricsSnapshot('1007', aState({ currentWeight: '85', startWeight: '85' }), onDay(3));
    await saveBodyMetricsSnapshot('1007', aState({ currentWeight: '84', startWeight: '85' }), onDay(4));
    expect((await getSyncQueue()).map(({ payload }) => payload.startWeight)).toEqual([undefined, undefined]);
    startBackend({ [address]: { success: true, data: { ...remote, history: [first] } } });
    await syncPendingIfConfigured();
    expect(await getBodyMetrics('1007')).toMatchObject({ startWeight: '91' });
    await saveBodyMetricsSnapshot('1007', aState({ currentWeight: '84', startWeight: '84' }), onDay(5));
    expect((await getSyncQueue()).map(({ payload }) => payload.startWeight)).toEqual([84]);
  });

  test.each([
    { save: 200, why: 'made and sent while the backend was being asked' },
    { save: 500, why: 'that it has not accepted yet' },
  ])('does not undo a save $why', async ({ save }) => {
    startBackend({ 'action=save': save });
    const { fetch } = globalThis;
    vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
      if (!path.includes(address)) return fetch(path, init);
      await saveBodyMetricsSnapshot('1007', aState({ targetWeight: '' }), onDay(5));
      await vi.waitFor(async () => expect((await getSyncQueue())[0]?.retryCount).toBe(save === 200 ? undefined : 1));
      return Response.json({ success: true, data: { ...remote, targetWeight: 70 } });
    });
    await refreshBodyMetricsFromRemote('1007');
    const state = await getCachedBodyMetrics('1007');
    expect(state).toMatchObject({ currentWeight: '80', targetWeight: '' });
    expect(state.history.map((point) => point.weight)).toEqual([78, 80]);
  });

  test('is believed on what was saved elsewhere after a change that still waits', async () => {
    startBackend({ 'action=save': 500, [address]: { success: true, data: { ...remote, targetWeight: 70 } } });
    await saveBodyMetricsSnapshot('1007', aState(), onDay(1));
    const state = await getBodyMetrics('1007');
    expect(state).toMatchObject({ currentWeight: '78', targetWeight: '70' });
    expect(state.history).toHaveLength(2);
  });

  test.each([
    { answer: 503, why: 'has a fault' },
    { answer: { success: false }, why: 'refuses' },
  ])('changes nothing when it $why', async ({ answer }) => {
    await saveBodyMetricsSnapshot('1007', aState());
    startBackend({ [address]: answer });
    expect(await getBodyMetrics('1007')).toMatchObject({ currentWeight: '80', heightCm: '175' });
  });
});

test('of two weighings at the same time the heavier one stays', () => {
  const at = (weight: number) => [{ recordedAt: onDay(1), weight }];
  expect(mergeBodyMetricsHistory(at(72.4), at(72.9))).toEqual(at(72.9));
  expect(mergeBodyMetricsHistory(at(72.9), at(72.4))).toEqual(at(72.9));
});
