import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { withTimeout } from '../../shared/async.ts';
import { startSensorStepTracking } from './stepDetector.ts';
import { SAMPLE_EVERY_MS } from './stepRules.ts';
import { aRest, aWalk } from './testing.ts';

type Reading = { x: number; y: number; z: number };

const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<unknown> };
const still = { x: 0, y: 0, z: 0 };
const setReading = (type: string, xyz: Reading) =>
  browser.send('Emulation.setSensorOverrideReadings', { type, reading: { xyz } });

// The browser reports a movement only when it has all three.
const SENSORS = ['accelerometer', 'linear-acceleration', 'gyroscope'];
const override = async (enabled: boolean) => {
  for (const type of SENSORS) {
    await browser.send('Emulation.setSensorOverrideEnabled', { enabled, type, metadata: {} });
    if (enabled) await setReading(type, still);
  }
};
beforeEach(() => override(true));
afterEach(() => override(false));

/** The browser rounds what its sensors read to a tenth. */
const reports = ({ accelerationIncludingGravity: read }: DeviceMotionEvent, reading: Reading) =>
  (['x', 'y', 'z'] as const).every((axis) => Math.abs((read?.[axis] ?? 0) - reading[axis]) < 0.06);

/**
 * Gives the browser's sensor one reading after the other, and returns the steps counted meanwhile. The page's clock moves
 * on only when a reading has come through, and the app hears each once: so a busy machine takes longer but walks the same.
 */
async function countWhile(readings: Iterable<Reading>): Promise<number> {
  let now = 0;
  let awaited: { reading: Reading; arrive(): void } | undefined;
  const letThrough = (event: DeviceMotionEvent) => {
    if (!awaited || !reports(event, awaited.reading)) return event.stopImmediatePropagation();
    now += SAMPLE_EVERY_MS;
    Object.defineProperty(event, 'timeStamp', { value: now });
    awaited.arrive();
    awaited = undefined;
  };
  addEventListener('devicemotion', letThrough);
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  const onStepCount = vi.fn();
  const stop = startSensorStepTracking({ onStepCount });
  try {
    for (const reading of readings) {
      await setReading('accelerometer', reading);
      const arrival = new Promise<void>((arrive) => {
        awaited = { reading, arrive };
      });
      if ((await withTimeout(arrival, 10_000, 'silence')) === 'silence') throw new Error('The sensors are silent.');
    }
    await setReading('accelerometer', still); // meanwhile the app hears the last one
  } finally {
    stop();
    clock.mockRestore();
    removeEventListener('devicemotion', letThrough);
  }
  return onStepCount.mock.lastCall?.[0] ?? 0;
}

// Now and then Chromium's sensors fall silent on a busy machine, and only a new start wakes them.
const patience = { timeout: 120_000, retry: 2 };

test('the browser’s own sensor counts a walk of 20 steps, and none on a table', patience, async () => {
  const steps = await countWhile(aWalk({ steps: 20, stepsPerMinute: 120 }));
  expect(Math.abs(steps - 20)).toBeLessThanOrEqual(1);
  expect(await countWhile(aRest({ readings: 100 }))).toBe(0);
});
