import { expect, test, vi } from 'vitest';
import { startServer } from '../../server/testing/testServer.ts';
import { compare, liveWithTwoPhones } from './livedDays.ts';

// A year of one person with two phones, through the app's own functions. Prints every past day and total that differs
// from the truth.

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
vi.spyOn(console, 'debug').mockImplementation(() => {});
const server = await startServer();
const week = (from: number, phone: 0 | 1) => Object.fromEntries(Array.from({ length: 7 }, (_, i) => [from + i, phone]));

test('a year with two phones', async () => {
  const life = await liveWithTwoPhones(server, {
    days: Number(process.env.DAYS ?? 365),
    firstDay: '2026-01-05',
    home: 'Europe/Berlin',
    flights: { 30: 'Asia/Tokyo', 44: 'Europe/Berlin', 200: 'America/Denver', 214: 'Europe/Berlin' },
    wrongClocks: { 12: [0, 1], 60: [1, -4], 103: [0, 30], 150: [0, -3], 243: [1, -20], 290: [1, 2] },
    offline: { 44: 0, ...week(100, 0), 200: 1, ...week(240, 1) },
    walksADay: (day) => 1 + (day % 2),
  });
  const { compared, wrong } = compare(life);
  for (const line of wrong) console.log(line);
  console.log(`Compared: ${compared} figures. Wrong: ${wrong.length}.`);
  expect(wrong.length).toBe(0);
});
