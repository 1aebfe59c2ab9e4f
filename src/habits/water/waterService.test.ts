import { beforeEach, expect, test, vi } from 'vitest';
import { getDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { noteSignOut } from '../../core/session/signOuts.ts';
import { VoiceNotificationService, VoiceSettingsManager } from '../../device/voice/index.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { readWaterDay, refreshWaterDay, saveTarget, saveWaterCount } from './waterService.ts';

const TARGET = 3;
const change = async (...steps: (1 | -1)[]) => {
  for (const by of steps) await saveWaterCount('0', by, TARGET);
};

let said: unknown[][];
beforeEach(() => {
  phone.store = memoryStore();
  said = [];
  vi.spyOn(VoiceNotificationService, 'emit').mockImplementation(async (event, params) => {
    said.push([event, params?.count]);
    return true;
  });
  return () => {
    vi.restoreAllMocks();
    vi.useRealTimers();
  };
});

test('the coach speaks of each milestone, in order, and again after a glass was taken back', async () => {
  const forget = vi.spyOn(VoiceSettingsManager, 'clearSpokenCacheForEvents').mockResolvedValue();
  await change(1, 1, 1);
  const all = [
    ['onWaterGoalStarted', 1],
    ['onWaterHalfCompleted', 2],
    ['onWaterThreeQuarterCompleted', 3],
    ['onWaterGoalCompleted', 3],
  ];
  await expect.poll(() => said).toEqual(all);
  expect(forget).not.toHaveBeenCalled();
  await change(1, -1, -1);
  expect(forget).toHaveBeenCalledTimes(2);
  await change(1);
  await expect.poll(() => said).toEqual([...all, ...all.slice(2)]);
});

test('nothing is said to whoever comes after the user', async () => {
  vi.useFakeTimers();
  await change(1);
  noteSignOut();
  await vi.advanceTimersByTimeAsync(1000);
  expect(said).toEqual([]);
});

test('the target outlasts the day and reaches the reminders of whoever uses the phone', async () => {
  expect(await readWaterDay('0')).toMatchObject({ waterCount: 0, targetGlasses: 15 });
  await saveTarget('0', 12);
  expect(await phone.store.get('waterTargetLiters')).toBe('2.4');
  expect(await getDailyWellnessSummaryCache('0')).toMatchObject({ waterTarget: 12 });
  await phone.store.remove('VE_DAILY_WELLNESS_SUMMARY:0');
  expect(await readWaterDay('0')).toMatchObject({ targetGlasses: 12 });
  await refreshWaterDay('0');
  expect(await getDailyWellnessSummaryCache('0')).toMatchObject({ waterTarget: 12 });
});

test('the day opens on a phone without space too', async () => {
  vi.spyOn(phone.store, 'change').mockRejectedValue(new Error('full'));
  expect(await readWaterDay('0')).toMatchObject({ waterCount: 0, targetGlasses: 15 });
});
