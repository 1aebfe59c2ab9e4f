import { afterEach, expect, test, vi } from 'vitest';
import { changeWaterGlasses } from '../../core/records/habits/waterDay.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { aNoticeBoard } from '../testing.ts';
import {
  getWaterReminderSettings,
  normalizeWaterReminder,
  refreshWaterReminderSchedule,
  updateWaterReminderSettings,
  waterReminderTimes,
} from './waterReminders.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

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

test('reminders ring on time, move and stop with the settings, each change being one write', async () => {
  vi.useFakeTimers({ now: at(10, 30) });
  phone.store = memoryStore();
  const notices = aNoticeBoard();
  const pass = (hours: number) => vi.advanceTimersByTimeAsync(hours * 3_600_000);

  expect(await updateWaterReminderSettings({ intervalHours: 2 })).toEqual({ intervalHours: 2, startHour: 8 });
  await pass(1.4);
  expect(notices.shown).toEqual([]);
  await pass(0.1);
  expect(notices.shown).toMatchObject([{ message: expect.stringContaining('for 2 hours') }]);

  await updateWaterReminderSettings({ startHour: 9 });
  await pass(1);
  expect(notices.shown).toHaveLength(2); // at 13:00 in place of 14:00

  await updateWaterReminderSettings({ intervalHours: 0 });
  await pass(24);
  expect(notices.shown).toHaveLength(2);
  expect(notices.writes).toBe(3);
});

test('whoever has just drunk is not told that they have not', async () => {
  vi.useFakeTimers({ now: at(10, 30) });
  phone.store = memoryStore();
  const notices = aNoticeBoard();
  await updateWaterReminderSettings({ intervalHours: 1 });
  await vi.advanceTimersByTimeAsync(20 * 60_000);
  await changeWaterGlasses('0', 1);
  await refreshWaterReminderSchedule();
  vi.setSystemTime(at(11, 59));
  notices.look();
  expect(notices.shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(notices.shown).toMatchObject([{ message: expect.stringContaining('for an hour') }]);
});

test('the last planned reminder says that it is the last', async () => {
  vi.useFakeTimers({ now: at(10, 30) });
  phone.store = memoryStore();
  const notices = aNoticeBoard();
  await updateWaterReminderSettings({ intervalHours: 1 });
  await vi.advanceTimersByTimeAsync(72 * 3_600_000);
  const isLast = notices.shown.map(({ message }) => message.includes('last planned reminder'));
  expect(isLast).toEqual([...Array(47).fill(false), true]);
});

test('settings that cannot be stored do not count as changed', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  phone.store = memoryStore();
  aNoticeBoard();
  await updateWaterReminderSettings({ intervalHours: 1 });
  vi.spyOn(phone.store, 'setMany').mockRejectedValue(new Error('full'));
  expect(await updateWaterReminderSettings({ intervalHours: 3 })).toEqual(await getWaterReminderSettings());
  expect((await getWaterReminderSettings()).intervalHours).toBe(1);
});
