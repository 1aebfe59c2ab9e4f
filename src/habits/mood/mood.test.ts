import { beforeEach, expect, test, vi } from 'vitest';
import { readMoodMonth } from '../../core/records/habits/moodMonth.ts';
import { buildSummary } from '../../core/records/habits/moodRules.ts';
import { getLocalMoodHistory, ruhHaliGecmisiniGetir, ruhHaliKaydet } from '../../core/records/habits/moods.ts';
import { startBackend } from '../../core/records/testing.ts';
import { getSyncQueue } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore, phoneIsFull } from '../../phone/testing.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

beforeEach(() => {
  vi.stubEnv('TZ', 'UTC');
  vi.useFakeTimers({ now: new Date('2026-05-04T23:30:00Z') });
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => false };
});

test('each day waits with its newest list, and the demo user’s never', async () => {
  await ruhHaliKaydet('7', 'yorgun');
  await ruhHaliKaydet('7', ['neseli', 'harika']);
  vi.setSystemTime('2026-05-05T00:30:00Z');
  await ruhHaliKaydet('7', []);
  await ruhHaliKaydet('0', 'uzgun');
  expect((await getSyncQueue()).map(({ payload }) => payload)).toMatchObject([
    { user_id: '7', date: '2026-05-05', mood: '' },
    { user_id: '7', date: '2026-05-04', mood: 'neseli,harika' },
  ]);
  expect(await getLocalMoodHistory('0')).toEqual({ '2026-05-05': ['uzgun'] });
});

test.each([
  { zone: 'Europe/Istanbul', evening: '2026-05-04T19:00Z', next: '2026-05-04T21:30Z', why: 'half past midnight' },
  { zone: 'America/New_York', evening: '2026-05-05T01:00Z', next: '2026-05-05T12:00Z', why: 'the next morning' },
])('in $zone the evening’s moods are not those of $why', async ({ zone, evening, next }) => {
  vi.stubEnv('TZ', zone);
  vi.setSystemTime(evening);
  await ruhHaliKaydet('7', 'harika');
  expect((await readMoodMonth('7')).saved).toEqual(['harika']);
  vi.setSystemTime(next);
  expect((await readMoodMonth('7')).saved).toEqual([]);
  await ruhHaliKaydet('7', 'yorgun');
  expect(await getLocalMoodHistory('7')).toEqual({ '2026-05-04': ['harika'], '2026-05-05': ['yorgun'] });
});

test.each([
  { save: { success: true }, today: ['normal', 'uykulu'], why: 'wins once the save is sent' },
  { save: 500, today: ['harika'], why: 'loses while the save waits' },
])('the server’s day $why', async ({ save, today }) => {
  await ruhHaliKaydet('7', 'harika');
  vi.setSystemTime('2026-05-04T23:40:00Z');
  const history = { '2026-05-01': ['bitkin'], '2026-05-04': 'normal,uykulu' };
  startBackend({ ruhhali_kaydet: save, ruhhali_getir: { history } });
  expect(await ruhHaliGecmisiniGetir('7', '2026-05')).toEqual({ '2026-05-01': ['bitkin'], '2026-05-04': today });
});

test('a full phone is no success', async () => {
  phone.store.change = () => Promise.reject(phoneIsFull());
  expect(await ruhHaliKaydet('7', 'harika')).toBe(false);
});

test('the summary counts the known moods of one month', () => {
  const history = { '2026-05-09': 'neseli, harika', '2026-05-02': ['unknown'], '2026-04-30': ['neseli'] };
  expect(buildSummary(history, '2026-05')).toEqual({
    daily: [
      { day: 2, moods: [], count: 0, primaryMood: null },
      { day: 9, moods: ['neseli', 'harika'], count: 2, primaryMood: 'neseli' },
    ],
    totals: [
      { key: 'harika', count: 1 },
      { key: 'neseli', count: 1 },
    ],
    topMood: 'harika',
  });
});
