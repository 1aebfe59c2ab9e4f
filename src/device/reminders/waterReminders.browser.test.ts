import { afterEach, expect, test, vi } from 'vitest';
import { aRingingPhone } from '../testing.ts';
import { getWaterReminderSettings, updateWaterReminderSettings } from './waterReminders.ts';

const HOUR_MS = 3_600_000;

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('water reminders ring on time, move and stop with the settings, each change being one write', async () => {
  const { shown, pass } = await aRingingPhone(new Date(2026, 4, 12, 10, 30));
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  const change = async (settings: Parameters<typeof updateWaterReminderSettings>[0]) => {
    put.mockClear();
    const changed = updateWaterReminderSettings(settings);
    await pass(0);
    expect(put.mock.contexts.filter((store) => (store as IDBObjectStore).name === 'alarms')).toHaveLength(1);
    return changed;
  };

  expect(await change({ intervalHours: 2 })).toEqual({ intervalHours: 2, startHour: 8 });
  await pass(1.5 * HOUR_MS - 1000);
  expect(shown).toEqual([]);
  await pass(1000);
  expect(shown).toEqual([expect.stringContaining('2 saattir')]); // 12:00

  await change({ startHour: 9 });
  await pass(HOUR_MS);
  expect(shown).toHaveLength(2); // 13:00 in place of 14:00

  await change({ intervalHours: 0 });
  expect(await getWaterReminderSettings()).toEqual({ intervalHours: 0, startHour: 9 });
  await pass(24 * HOUR_MS);
  expect(shown).toHaveLength(2);
});
