import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { aNoticeBoard, aSpeechEngine } from '../testing.ts';
import { VoiceSettingsManager } from '../voice/VoiceSettingsManager.ts';
import { receiveNotices } from './receiveNotices.ts';

let engine: ReturnType<typeof aSpeechEngine>;
let notices: ReturnType<typeof aNoticeBoard>;

beforeAll(textsReady);
beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 19, 0) });
  phone.store = memoryStore();
  engine = aSpeechEngine();
  notices = aNoticeBoard();
  await VoiceSettingsManager.resetSpokenCache();
  receiveNotices();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** What is heard when the same notice comes every hour. */
async function hearHourly(userInfo: Record<string, string>, times: number) {
  for (let i = 0; i < times; i += 1) {
    notices.handOver(userInfo);
    await vi.advanceTimersByTimeAsync(3_600_000);
  }
  return engine.heard;
}

test('a water reminder is heard as often as the user wants it, until the night begins', async () => {
  const heard = await hearHourly({ voiceEventKey: 'onWaterReminderNeeded' }, 6);
  expect(heard).toEqual(Array(3).fill(expect.stringContaining('A glass of water would help')));
});

test('a summary is heard once, however often it is opened', async () => {
  vi.setSystemTime(new Date(2026, 4, 4, 20, 30));
  expect(await hearHourly({ voiceEventKey: 'onEveningSummaryReady' }, 3)).toHaveLength(1);
});
