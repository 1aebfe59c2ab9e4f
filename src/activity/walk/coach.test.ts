import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { aSpeechEngine } from '../../device/testing.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { north } from '../testing.ts';
import { toGoal } from './walkFigures.ts';
import { baslatTakip, commitTargetKm, tamamla } from './walkService.ts';

vi.mock('./fallGuard.ts', () => ({ guardAgainstFalls: async () => {}, releaseFallDetection: async () => {} }));

/** Each walk has its own, because the coach does not say the same again too soon. */
let day = 0;

beforeEach(async () => {
  await textsReady();
  vi.useFakeTimers({ now: new Date(2026, 4, ++day, 10) });
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('fetch', async () => Response.json({ status: 'REQUEST_DENIED' }));
  Object.assign(phone, {
    store: memoryStore(),
    network: { isConnected: async () => false },
    permissions: {
      request: async () => 'granted',
      requestMany: async () => ({ ACCESS_FINE_LOCATION: 'granted' }),
    },
    toasts: { show() {} },
    motion: undefined,
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const completed = (distance: string) => `Great progress, you completed ${distance}.`;

test.each([
  { minutes: 18, said: [completed('500 m'), completed('1 km')], why: 'badges and shares are on the screen' },
  { minutes: 13, targetKm: 1, said: [completed('500 m'), completed('1 km')], why: 'the target is one sentence' },
  { minutes: 19, targetKm: 1.5, said: [completed('500 m'), completed('1 km'), completed('1.5 km')], why: 'the target' },
  {
    minutes: 14,
    kcal: 55,
    said: [completed('500 m'), completed('1 km'), 'Your calorie goal is complete.'],
    why: 'a meal',
  },
  { minutes: 13, speed: 0.5, said: ['You earned a new badge. Warm-up Badge is now yours.'], why: 'a long silence' },
])('a walk of $minutes minutes: $said ($why)', async ({ minutes, speed = 1.4, targetKm = 3, kcal, said }) => {
  let metres = 0;
  phone.VelmoraLocation = { getCurrentLocation: async () => north(metres) };
  const engine = aSpeechEngine();
  commitTargetKm(targetKm);
  await baslatTakip(toGoal(kcal ? { walkMode: 'burn-food', gida: 'Pide', hedefKalori: kcal } : {}, 'Walk'));
  for (let second = 0; second < minutes * 60; second += 4) {
    metres += speed * 4;
    await vi.advanceTimersByTimeAsync(4000);
  }
  await tamamla();
  await vi.advanceTimersByTimeAsync(2000);
  expect(engine.heard).toEqual([
    'Your walk has started. We are moving toward your goal together.',
    ...said,
    'Workout completed. Strong finish.',
  ]);
});
