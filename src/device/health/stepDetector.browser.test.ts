import { afterEach, beforeEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { startSensorStepTracking } from './stepDetector.ts';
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

const EVERY_MS = 20;

/** Gives the browser's sensor each reading at its time, and answers the steps counted meanwhile. */
async function countWhile(readings: Reading[]): Promise<number> {
  await setReading('accelerometer', readings[0] ?? still);
  let total = 0;
  const stop = startSensorStepTracking({
    onStepCount: (count) => {
      total = count;
    },
  });
  const start = performance.now();
  for (;;) {
    const reading = readings[Math.floor((performance.now() - start) / EVERY_MS)];
    if (!reading) break;
    await setReading('accelerometer', reading);
    await new Promise((resolve) => setTimeout(resolve, EVERY_MS / 2));
  }
  stop();
  return total;
}

// It runs in real time: a machine busy with other work may lose readings on the way to the sensor.
const options = { timeout: 30_000, retry: 2 };

test('the browser’s own sensor counts a walk of 20 steps, and none on a table', options, async () => {
  const steps = await countWhile([...aWalk({ steps: 20, stepsPerMinute: 120, everyMs: EVERY_MS })]);
  expect(Math.abs(steps - 20)).toBeLessThanOrEqual(1);
  expect(await countWhile([...aRest({ readings: 100 })])).toBe(0);
});
