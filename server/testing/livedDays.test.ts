/*
 * Runs six simulated days on two phones against one test server, then checks that no compared day
 * differs.
 */
import { expect, test, vi } from 'vitest';
import { compare, liveWithTwoPhones } from '../../bench/twoPhones/livedDays.ts';
import { startServer } from './testServer.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
const server = await startServer();

// `npm run bench -- phones` lives a whole year.
test('after a wrong clock, a flight there and back, a change of the clocks and days offline, every past day is as it was', {
  timeout: 300_000,
}, async () => {
  // The six days from 25 March include the 29th, when Berlin's clocks go forward.
  const life = await liveWithTwoPhones(server, {
    days: 6,
    firstDay: '2026-03-25',
    home: 'Europe/Berlin',
    wrongClocks: { 0: [0, 1], 4: [1, -3], 5: [0, -5] },
    flights: { 1: 'Asia/Tokyo', 3: 'Europe/Berlin' },
    offline: { 3: 0, 4: 1, 5: 0 },
    walksADay: () => 1,
  });
  const { compared, wrong } = compare(life);
  expect(wrong).toEqual([]);
  // Without this floor, an empty comparison would also pass.
  expect(compared).toBeGreaterThan(80);
});
