import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noteSignOut } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { fakeMotion } from '../../phone/testing.ts';
import { hasSensorStepSource, startSensorStepTracking } from './stepDetector.ts';
import { SAMPLE_EVERY_MS } from './stepRules.ts';
import { aRest, aWalk } from './testing.ts';

let motion: ReturnType<typeof fakeMotion>;
beforeEach(() => {
  vi.useFakeTimers();
  motion = fakeMotion();
  phone.motion = motion;
});
const stops: (() => void)[] = [];
afterEach(() => {
  for (const stop of stops.splice(0)) stop();
  vi.useRealTimers();
});

/** Lets the phone feel the readings, each at its time. */
function play(readings: Iterable<{ x: number; y: number; z: number }>) {
  for (const reading of readings) {
    vi.advanceTimersByTime(SAMPLE_EVERY_MS);
    motion.move('accelerometer', reading);
  }
}

const aCounter = (initialSteps?: number) => {
  const counter = { total: 0, stop: () => {} };
  const onStepCount = (total: number) => {
    counter.total = total;
  };
  counter.stop = startSensorStepTracking({ initialSteps, onStepCount });
  stops.push(counter.stop);
  return counter;
};

test.each([90, 100, 110, 125, 140, 160, 175, 190])(
  'at %d steps a minute ten walkers or runners are counted within a twentieth',
  (stepsPerMinute) => {
    let counted = 0;
    for (let walker = 1; walker <= 10; walker += 1) {
      const counter = aCounter();
      play(aWalk({ steps: 200, stepsPerMinute, seed: walker * 7919 }));
      counter.stop();
      counted += counter.total;
    }
    expect(counted).toBeGreaterThan(1900);
    expect(counted).toBeLessThan(2100);
  },
);

test.each([
  { why: 'a weak push, as of a phone held still in the hand', walks: [{ strength: 0.5 }] },
  { why: 'two pushes a step, as in a back pocket', walks: [{ stepsPerMinute: 85, secondPush: 1.2 }] },
  { why: 'a swinging hand, in which every other step is weak', walks: [{ stepsPerMinute: 115, uneven: 0.5 }] },
  { why: 'a stroll that becomes a brisk walk', walks: [{ stepsPerMinute: 75 }, { stepsPerMinute: 128 }] },
])('$why is counted within a tenth', ({ walks }) => {
  let counted = 0;
  for (let walker = 1; walker <= 10; walker += 1) {
    const counter = aCounter();
    for (const walk of walks) play(aWalk({ steps: 100, seed: walker * 7919, ...walk }));
    counter.stop();
    counted += counter.total;
  }
  expect(Math.abs(counted / (1000 * walks.length) - 1)).toBeLessThan(0.1);
});

test.each([0.95, 1, 1.05])('a phone on a table takes no step, whatever it makes of gravity (%d)', (scale) => {
  const counter = aCounter();
  play(aRest({ scale }));
  expect(counter.total).toBe(0);
});

test('a walk goes on counting while another screen counts from its own start and stops', () => {
  const walk = aCounter();
  const day = aCounter(1234.5);
  play(aWalk({ steps: 20 }));
  day.stop();
  play(aWalk({ steps: 20 }));
  expect(day.total).toBeGreaterThan(1235 + 17);
  expect(day.total).toBeLessThan(1235 + 23);
  expect(walk.total).toBeGreaterThan(37);
});

test('counting ends with a sign-out', () => {
  const counter = aCounter();
  noteSignOut();
  play(aWalk({ steps: 20 }));
  expect(counter.total).toBe(0);
  expect(motion.subscribers.size).toBe(0);
});

test('without a sensor there is nothing to count with', () => {
  phone.motion = undefined;
  expect(hasSensorStepSource()).toBe(false);
  expect(() => startSensorStepTracking()()).not.toThrow();
});
