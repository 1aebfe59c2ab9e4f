import { afterEach, expect, test, vi } from 'vitest';
import { saveHealthMetricSnapshot } from '../../core/store/healthMetrics.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { aRingingPhone } from '../testing.ts';
import { ReminderEngine } from './ReminderEngine.ts';
import { VoiceNotificationService } from './VoiceNotificationService.ts';
import { DEFAULT_VOICE_SETTINGS } from './voiceSettings.ts';

const HOUR_MS = 3_600_000;

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const walk = (value: number) =>
  saveHealthMetricSnapshot({ userId: '0', metric: 'steps', value, unit: 'step', source: 'device_steps' });

test('summaries come every day with the figures of that moment, and never a day late', async () => {
  phone.store = memoryStore();
  const { shown, pass } = await aRingingPhone(new Date(2026, 4, 12, 19));
  phone.notifications?.setComposer?.(ReminderEngine.composeNotice);
  await walk(1000);
  const planned = ReminderEngine.refreshDailySummarySchedules('0');
  await pass(0);
  await planned;
  await walk(4321);
  await pass(1.5 * HOUR_MS); // 20:30
  expect(shown).toEqual([expect.stringContaining('4321 steps')]);

  await pass(11.5 * HOUR_MS); // 08:00, with nothing planned anew by hand
  expect(shown.at(-1)).toMatch(/^Good morning.* 0 steps/);
  expect(shown).toHaveLength(2);

  vi.setSystemTime(new Date(2026, 4, 14, 0, 30)); // the phone slept over the evening
  await pass(HOUR_MS);
  expect(shown).toHaveLength(2);
  await pass(6.5 * HOUR_MS); // 08:00
  await pass(12.5 * HOUR_MS); // 20:30
  expect(shown).toHaveLength(4);

  const off = VoiceNotificationService.updateSettings({ ...DEFAULT_VOICE_SETTINGS, enabled: false });
  await pass(0);
  await off;
  const cancelled = ReminderEngine.refreshDailySummarySchedules('0');
  await pass(0);
  await cancelled;
  await pass(48 * HOUR_MS);
  expect(shown).toHaveLength(4);
});
