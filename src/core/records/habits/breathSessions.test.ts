/*
 * Checks the breathing exercises against a fresh memory store, with the clock set by hand in a
 * fixed time zone. The tests save exercises on chosen days, then read the monthly statistics, the
 * stored list and the reminder decision that follows from both settings and statistics.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { keyInTest } from '../../../phone/testing.ts';
import {
  getBreathMonthlyStats,
  getBreathReminderSettings,
  getBreathSessionsForUser,
  saveBreathSession,
  shouldSendBreathMonthlyReminder,
  updateBreathReminderSettings,
} from './breathSessions.ts';

const breathe = (userId = '7') => saveBreathSession({ userId, presetKey: 'calm', cycleCount: 4, totalSeconds: 76 });
const onDay = (day: number, hour = 12, minute = 0) => vi.setSystemTime(new Date(2026, 2, day, hour, minute));

beforeEach(() => {
  // Berlin changes to summer time on 29 March 2026, inside the 30 days that the first test looks
  // at.
  vi.stubEnv('TZ', 'Europe/Berlin');
  vi.useFakeTimers({ toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

// Seen from 31 March the 30 days begin on 2 March, so the exercise of 1 March drops out. Three
// exercises on two days remain, and 15 - 2 leaves 13.
test('a month counts each day once, from local midnight to midnight, over the change to summer time', async () => {
  onDay(1);
  await breathe();
  // In UTC this is still 23:05 on 1 March; only the local day puts it inside the month.
  onDay(2, 0, 5);
  await breathe();
  onDay(28, 23, 59);
  await breathe();
  await breathe();
  await breathe('8');
  onDay(31, 0, 30);
  const stats = await getBreathMonthlyStats(' 7 ');
  expect(stats).toMatchObject({ completedDays: 2, totalSessions: 3, targetDays: 15, remainingDays: 13 });
  // A day skipped or repeated at the clock change would leave fewer than 30 different keys.
  expect(new Set(stats.points.map((day) => day.dayKey)).size).toBe(30);
  expect(stats.points[0]).toEqual({ dayKey: '2026-03-02', label: 'Mar 02', completed: true, sessionCount: 1 });
  expect(stats.points[26]).toMatchObject({ dayKey: '2026-03-28', sessionCount: 2 });
  expect(stats.points[29]).toMatchObject({ dayKey: '2026-03-31', completed: false });
});

test('exercises made at once are all kept, at most 180, and none that is nobody’s', async () => {
  // A stored value that is not a list counts as empty and is replaced by the next save.
  await phone.store.set(keyInTest('ve-breath-sessions'), '{"not": "a list"}');
  await breathe('8');
  // The updates must queue up behind each other, or some would overwrite others. The cap is shared
  // by all users, so the 180 newer rows push out that of user 8.
  await Promise.all([breathe(''), ...Array.from({ length: 180 }, () => breathe())]);
  expect(await getBreathSessionsForUser('7')).toHaveLength(180);
  expect(await getBreathSessionsForUser('8')).toEqual([]);
});

test('the reminder comes to whoever asked for it and exercised on fewer than 15 days', async () => {
  await updateBreathReminderSettings('7', { promptAnswered: true });
  expect(await getBreathReminderSettings('7')).toEqual({ promptAnswered: true, enabled: false });
  expect(await shouldSendBreathMonthlyReminder('7')).toBe(false);
  await updateBreathReminderSettings('7', { enabled: true });
  // 14 days are one short of the goal, so the reminder is due; the 15th day ends it.
  for (let day = 1; day <= 14; day++) {
    onDay(day);
    await breathe();
  }
  expect(await shouldSendBreathMonthlyReminder('7')).toBe(true);
  onDay(15);
  await breathe();
  expect(await shouldSendBreathMonthlyReminder('7')).toBe(false);
});
