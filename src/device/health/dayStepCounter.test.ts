import { expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { fakeMotion, memoryStore } from '../../phone/testing.ts';
import { getUnifiedDailySteps, saveDailySteps } from './dailySteps.ts';
import { startDayStepCounter } from './dayStepCounter.ts';

test('beside another counter no step counts twice, the new day starts at zero, and each outlasts the other', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 23, 58) });
  const motion = fakeMotion();
  Object.assign(phone, { motion, store: memoryStore() });
  const walk = async (steps: number) => {
    for (let i = 0; i < 2 * steps; i += 1) {
      await vi.advanceTimersByTimeAsync(250);
      motion.move('accelerometer', { x: 0, y: 0, z: i % 2 ? 6.8 : 12.8 });
    }
    await vi.advanceTimersByTimeAsync(1500);
    return getUnifiedDailySteps('0');
  };
  await saveDailySteps(1200);
  const stop = startDayStepCounter('0');
  expect(await walk(10)).toBe(1210);

  startDayStepCounter('0');
  expect(await walk(50)).toBe(1260);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(await walk(7)).toBe(7);
  stop();
  expect(await walk(3)).toBe(10);
});
