/*
 * Feeds `confirmReads` one frame after another and joins what it lets through.
 */
import { expect, test } from 'vitest';
import { confirmReads } from './confirmReads.ts';

test.each([
  { frames: ['A'], reported: '', why: 'one read is not enough' },
  { frames: ['A', 'A', 'A'], reported: 'AA', why: 'every further read is reported' },
  { frames: ['A', '', 'A'], reported: 'A', why: 'a blurred frame between them does no harm' },
  { frames: ['A', 'X', 'A', 'A'], reported: 'A', why: 'a read that differs from its neighbours is dropped' },
])('$frames: $why', ({ frames, reported }) => {
  const confirm = confirmReads();
  // Each letter is one code. Of A, X, A, A only the last passes, having its like just before it.
  expect(frames.flatMap((frame) => confirm([...frame])).join('')).toBe(reported);
});
