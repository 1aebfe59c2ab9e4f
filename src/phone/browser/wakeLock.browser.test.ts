import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { wakeLock } from './wakeLock.ts';

let isAllowed: boolean;
let visibility: DocumentVisibilityState;
let locks: WakeLockSentinel[];
let releases: (() => void)[];

const isRefused = () => wakeLock.isRefused?.();

/** Lets go of the lock, as a phone does that runs out of battery. */
const drop = () => locks.at(-1)?.release();

async function show(state: DocumentVisibilityState) {
  visibility = state;
  document.dispatchEvent(new Event('visibilitychange'));
}

function hold() {
  releases.push(wakeLock.hold());
}

beforeEach(() => {
  [isAllowed, visibility, locks, releases] = [true, 'visible', [], []];
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility);
  vi.spyOn(navigator.wakeLock, 'request').mockImplementation(async () => {
    if (!isAllowed || visibility === 'hidden') throw new DOMException('refused', 'NotAllowedError');
    const lock = Object.assign(new EventTarget(), { released: false, type: 'screen' as const, onrelease: null });
    const release = async () => {
      lock.released = true;
      lock.dispatchEvent(new Event('release'));
    };
    locks.push(Object.assign(lock, { release }));
    return locks.at(-1) as WakeLockSentinel;
  });
});
afterEach(() => {
  for (const release of releases) release();
  vi.restoreAllMocks();
});

test('a refusal is known at once, and asked about again when the page returns to the front', async () => {
  const told = vi.fn();
  const listening = wakeLock.onChange?.(told);
  isAllowed = false;
  hold();
  await expect.poll(isRefused).toBe(true);
  isAllowed = true;
  await show('hidden');
  expect(isRefused()).toBe(true);
  await show('visible');
  await expect.poll(isRefused).toBe(false);
  expect(told).toHaveBeenCalledTimes(2);
  listening?.remove();
});

test('a lock that the phone drops is asked for again, and its refusal ends with the last holder', async () => {
  hold();
  await expect.poll(() => locks.length).toBe(1);
  drop();
  await expect.poll(() => locks.length).toBe(2);
  isAllowed = false;
  drop();
  await expect.poll(isRefused).toBe(true);
  releases.pop()?.();
  await expect.poll(isRefused).toBe(false);
});
