/*
 * Follows the walk session through its two halves: the state, which is patched, watched and reset,
 * and the handles, which are set and cleared. Both live at module level, so what one test leaves
 * behind is still there for the next.
 */
import { expect, test, vi } from 'vitest';
import {
  clearWalkSessionRuntime,
  getWalkSessionHandles,
  getWalkSessionState,
  resetWalkSessionState,
  setWalkSessionHandles,
  subscribeWalkSession,
  updateWalkSessionState,
} from './walkSession.ts';

test('a screen that opens during a walk sees it at once, then each change, until it closes', () => {
  updateWalkSessionState({ tracking: true, earnedBadges: ['badge-start'] });
  const seen: [boolean, number][] = [];
  const close = subscribeWalkSession(({ tracking, mesafe }) => seen.push([tracking, mesafe]));
  updateWalkSessionState({ mesafe: 40 });
  const walked = getWalkSessionState();
  expect(resetWalkSessionState()).toMatchObject({ earnedBadges: [], locationPhase: 'waiting', targetKmInput: '3.0' });
  close();
  updateWalkSessionState({ mesafe: 1 });
  // The first entry comes from subscribing, the last from the reset; the patch to 1 metre falls
  // after closing and is missing.
  expect(seen).toEqual([
    [true, 0],
    [true, 40],
    [false, 0],
  ]);
  expect(walked).toMatchObject({ mesafe: 40, earnedBadges: ['badge-start'] });
});

test('clearing stops each timer and the sensor once', () => {
  vi.useFakeTimers();
  const [poll, sensorStop] = [vi.fn(), vi.fn()];
  setWalkSessionHandles({
    stepInterval: setInterval(() => poll(), 10),
    locationPollInterval: setInterval(() => poll(), 10),
    sensorStop,
  });
  // Taken before the clearing, yet it shows the nulls afterwards, as the one handles object is
  // changed in place.
  const handles = getWalkSessionHandles();
  clearWalkSessionRuntime();
  // Finds the handles already null, so the sensor is not stopped twice.
  clearWalkSessionRuntime();
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  expect(poll).not.toHaveBeenCalled();
  expect(sensorStop).toHaveBeenCalledOnce();
  expect(handles).toEqual({ stepInterval: null, locationPollInterval: null, sensorStop: null, baseStep: null });
});
