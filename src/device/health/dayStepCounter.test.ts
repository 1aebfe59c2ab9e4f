import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { fakeMotion, memoryStore } from '../../phone/testing.ts';
import { getUnifiedDailySteps, saveDailySteps } from './dailySteps.ts';
import { startDayStepCounter } from './dayStepCounter.ts';
import { startSensorStepTracking } from './stepDetector.ts';

type AppStateName = Parameters<Parameters<typeof phone.appState.onChange>[0]>[0];

let motion: ReturnType<typeof fakeMotion>;
let tell: ((state: AppStateName) => void)[];
let isAllowed: boolean;
const stops: (() => void)[] = [];
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 23, 50) });
  motion = fakeMotion();
  tell = [];
  isAllowed = true;
  Object.assign(phone, {
    motion,
    store: memoryStore(),
    permissions: { ...phone.permissions, check: async () => isAllowed },
    appState: {
      current: () => 'active',
      onChange: (listener: (typeof tell)[0]) => ({ remove() {}, at: tell.push(listener) }),
    },
  });
});

afterEach(async () => {
  for (const stop of stops.splice(0)) stop();
  await vi.advanceTimersByTimeAsync(30_000); // what still waits belongs to this test
});

function openTab() {
  const stop = startDayStepCounter();
  stops.push(stop);
  return stop;
}

async function walk(steps: number) {
  for (let i = 0; i < 2 * steps; i += 1) {
    await vi.advanceTimersByTimeAsync(250);
    motion.move('accelerometer', { x: 0, y: 0, z: i % 2 ? 6.8 : 12.8 });
  }
  await vi.advanceTimersByTimeAsync(1500);
  return getUnifiedDailySteps('0');
}

test('beside a second tab no step counts twice, the new day starts at zero, and each outlasts the other', async () => {
  await saveDailySteps(1200);
  const stop = openTab();
  expect(await walk(10)).toBe(1210);

  openTab();
  expect(await walk(50)).toBe(1260);
  await vi.advanceTimersByTimeAsync(600_000);
  expect(await walk(7)).toBe(7);
  stop();
  expect(await walk(3)).toBe(10);
});

test('the sensor rests in the background, and the count goes on from there', async () => {
  openTab();
  expect(await walk(10)).toBe(10);
  for (const listener of tell) listener('background');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(motion.subscribers.size).toBe(0);
  for (const listener of tell) listener('active');
  expect(await walk(10)).toBe(20);
});

test('counting begins when motion is allowed', async () => {
  isAllowed = false;
  openTab();
  expect(await walk(10)).toBe(0);
  isAllowed = true;
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await walk(10)).toBe(10);
});

test('a recorded walk counts the same steps', async () => {
  openTab();
  await walk(10);
  let walked = 0;
  const onStepCount = (total: number) => {
    walked = total;
  };
  stops.push(startSensorStepTracking({ onStepCount }));
  expect([await walk(20), walked]).toEqual([30, 20]);
  expect(motion.subscribers.size).toBe(1);
});
