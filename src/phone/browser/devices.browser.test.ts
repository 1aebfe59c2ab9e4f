/*
 * Checks motion sensors and sounds by measurement. Sensor readings are set through the DevTools
 * protocol and arrive at real subscribers, while sounds are rendered offline into samples whose
 * size and steps can be compared.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { hasMotionSensor, motion } from './motion.ts';
import { schedule } from './sounds.ts';

const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<unknown> };
/**
 * A phone at rest has no linear acceleration, so the accelerometer shows gravity alone and both
 * hold the same values.
 */
const readings = {
  accelerometer: { x: 1, y: 2, z: 9 },
  'linear-acceleration': { x: 0, y: 0, z: 0 },
  gravity: { x: 1, y: 2, z: 9 },
  gyroscope: { x: 1, y: 2, z: 3 }, // rad/s
};
const setSensors = async (enabled: boolean) => {
  for (const [type, xyz] of Object.entries(readings)) {
    await browser.send('Emulation.setSensorOverrideEnabled', { enabled, type, metadata: {} });
    if (enabled) await browser.send('Emulation.setSensorOverrideReadings', { type, reading: { xyz } });
  }
};
afterEach(() => setSensors(false));

test('each subscriber gets the phone at rest in its own pace, and a phone without sensors is found out', async () => {
  await expect.poll(hasMotionSensor).toBe(false); // a busy machine may answer too late to count
  await setSensors(true);
  expect(await hasMotionSensor()).toBe(true);

  const counts = { fast: 0, slow: 0 };
  let turning = { x: 0, y: 0, z: 0 };
  const fail = (error: Error) => {
    throw error;
  };
  const start = performance.now();
  const subscriptions = [
    motion.subscribe('accelerometer', 20, () => counts.fast++, fail),
    motion.subscribe('accelerometer', 250, () => counts.slow++, fail),
    motion.subscribe(
      'gyroscope',
      90,
      (sample) => {
        turning = sample;
      },
      fail,
    ),
  ];
  await expect.poll(() => counts.fast > 40 && counts.slow >= 2).toBe(true);
  for (const subscription of subscriptions) subscription.remove();
  // In one second a pace of 250 ms allows 4 samples; the 2 on top leave room for the first one and
  // for uneven timing.
  expect(counts.slow).toBeLessThanOrEqual((performance.now() - start) / 250 + 2);
  expect(counts.fast).toBeGreaterThan(2 * counts.slow);
  // The values must come back in rad/s: in degrees per second, x would be about 57 instead of 1.
  expect([turning.x, turning.y, turning.z].map(Math.round)).toEqual([1, 2, 3]);
});

test.each(['tap', 'success', 'fail', 'reset', 'water'] as const)(
  'the sound "%s" neither clips nor clicks',
  async (name) => {
    const context = new OfflineAudioContext(1, 2 * 44_100, 44_100);
    schedule(name, context);
    const wave = (await context.startRendering()).getChannelData(0);
    const loudest = wave.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
    // The largest jump between neighbouring samples is what would be heard as a click. The first
    // sample is compared with 0, so an abrupt start counts too.
    const steepest = wave.reduce((most, value, i) => Math.max(most, Math.abs(value - (wave[i - 1] ?? 0))), 0);
    // The lower bound catches a sound that is silent or nearly so; full scale is 1.
    expect(loudest).toBeGreaterThan(0.2);
    expect(loudest).toBeLessThan(0.95);
    expect(steepest).toBeLessThan(0.2);
    // The last 1000 samples, about 23 ms, must be silent, which shows that the sound has ended
    // within the two seconds rendered.
    expect(wave.slice(-1000).every((value) => value === 0)).toBe(true);
  },
);
