import { expect, test } from 'vitest';
import { normalizeWaterReminder, waterReminderTimes } from './waterReminders.ts';

const at = (hour: number, minute = 0) => new Date(2026, 4, 12, hour, minute);
const hoursOf = (times: number[]) => times.slice(0, 3).map((time) => new Date(time).getHours());

test.each([
  { now: at(10, 30), interval: 2, hours: [12, 14, 16], why: 'the next full interval' },
  { now: at(10), interval: 2, hours: [12, 14, 16], why: 'the one of this very moment has passed' },
  { now: at(6), interval: 2, hours: [8, 10, 12], why: 'the first one is still ahead' },
  { now: at(23, 30), interval: 3, hours: [2, 5, 8], why: 'they go on through the night' },
  { now: at(10), interval: 0, hours: [], why: 'they are off' },
])('$hours: $why', ({ now, interval, hours }) => {
  const times = waterReminderTimes(normalizeWaterReminder(interval, 8), now);
  expect(hoursOf(times)).toEqual(hours);
  expect(times).toHaveLength(interval ? 48 : 0);
});

test.each([
  { stored: [null, null], settings: [0, 8] },
  { stored: [4, 24], settings: [0, 8] },
  { stored: [3, 0], settings: [3, 0] },
  { stored: ['2', 7.5], settings: [0, 8] },
])('stored $stored reads as $settings', ({ stored, settings: [intervalHours, startHour] }) => {
  expect(normalizeWaterReminder(stored[0], stored[1])).toEqual({ intervalHours, startHour });
});
