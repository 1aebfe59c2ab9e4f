import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { saveHealthMetricSnapshot } from '../../core/records/daily/healthMetrics.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { receiveNotices } from '../push/receiveNotices.ts';
import { aNoticeBoard, aSpeechEngine } from '../testing.ts';
import { ReminderEngine } from './ReminderEngine.ts';
import { startVoice } from './startVoice.ts';
import { VoiceNotificationService } from './VoiceNotificationService.ts';
import { VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { DEFAULT_VOICE_SETTINGS } from './voiceSettings.ts';

const HOUR_MS = 3_600_000;

let notices: ReturnType<typeof aNoticeBoard>;
let engine: ReturnType<typeof aSpeechEngine>;

beforeAll(textsReady);
beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.useFakeTimers({ now: new Date(2026, 4, 12, 19) });
  phone.store = memoryStore();
  notices = aNoticeBoard();
  engine = aSpeechEngine();
  receiveNotices();
  await VoiceSettingsManager.updateSettings(DEFAULT_VOICE_SETTINGS);
  await VoiceSettingsManager.resetSpokenCache();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const walk = (value: number) =>
  saveHealthMetricSnapshot({ userId: '0', metric: 'steps', value, unit: 'step', source: 'device_steps' });
const pass = (hours: number) => vi.advanceTimersByTimeAsync(hours * HOUR_MS);
const texts = () => notices.shown.splice(0).map(({ message }) => message);

test('a summary tells the steps that home shows, whichever source was saved last', async () => {
  await walk(6000);
  await saveHealthMetricSnapshot({ userId: '0', metric: 'steps', value: 900, unit: 'step', source: 'walk_tracking' });
  expect(await ReminderEngine.buildSummaryParams('0')).toMatchObject({ steps: 6000 });
});

test('summaries come every day with the figures of that moment, and never a day late', async () => {
  await walk(1000);
  startVoice();
  await pass(0.1);
  await walk(4321);
  await pass(1.4);
  expect(texts()).toEqual(['Your evening summary is ready. Steps today: 4321. Glasses of water logged: 0.']);
  await pass(11.5); // nothing planned anew by hand
  expect(texts()).toEqual(['Good morning. Your daily summary is ready. Glasses of water logged: 0.']);

  vi.setSystemTime(new Date(2026, 4, 14, 0, 30)); // the phone slept over the evening
  notices.look();
  await pass(7);
  expect(texts()).toEqual([]);
  await pass(14);
  expect(texts()).toEqual([expect.stringContaining('Good morning'), expect.stringContaining('evening summary')]);
});

test.each([
  { settings: { morningSummaryEnabled: false }, planned: ['voice-summary-evening'] },
  { settings: { enabled: false }, planned: [] },
  { settings: { notificationMode: 'off' }, planned: [] },
] as const)('with $settings there is planned: $planned', async ({ settings, planned }) => {
  await ReminderEngine.refreshDailySummarySchedules('0');
  await VoiceNotificationService.updateSettings(settings);
  await ReminderEngine.refreshDailySummarySchedules('0');
  expect([...notices.planned.keys()]).toEqual(planned);
});

test("an opened summary is spoken once, with the figures of now, and yesterday's not at all", async () => {
  const evening = { userInfo: { voiceEventKey: 'onEveningSummaryReady' } };
  vi.setSystemTime(new Date(2026, 4, 12, 9));
  expect(await ReminderEngine.openSummary(evening)).toBe(true);
  vi.setSystemTime(new Date(2026, 4, 12, 21));
  for (const steps of [500, 600]) {
    await walk(steps);
    await ReminderEngine.openSummary(evening);
    await vi.advanceTimersByTimeAsync(3000);
  }
  expect(engine.heard).toEqual([expect.stringContaining('Steps today: 500')]);
  expect(notices.shown).toEqual([]);
  expect(await ReminderEngine.openSummary({ userInfo: { voiceEventKey: 'onLevelUp' } })).toBe(false);
});
