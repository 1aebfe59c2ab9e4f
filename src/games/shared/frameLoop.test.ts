import { expect, test } from 'vitest';
import { type FrameSource, startFrameLoop } from './frameLoop.ts';

test('the first frame takes no time, a stalled one 64 ms, and a frame can stop the loop', () => {
  let pending: ((timestamp: number) => void) | undefined;
  const frames: FrameSource = {
    request(callback) {
      pending = callback;
      return 1;
    },
    cancel() {
      pending = undefined;
    },
  };
  const steps: number[] = [];
  const stop = startFrameLoop((ms) => steps.push(ms) === 4 && stop(), frames);
  for (const timestamp of [5000, 5016, 5216, 5224, 5240]) pending?.(timestamp);
  expect(steps).toEqual([0, 16, 64, 8]);
});
