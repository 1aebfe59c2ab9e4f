import { expect, test, vi } from 'vitest';
import { boundsOfDay, dayOf, ownDay, zoneOf } from './days.ts';

test.each([
  { zone: 'Europe/Istanbul', day: '2026-03-25', from: '2026-03-24T21:00', before: '2026-03-25T21:00', why: 'UTC+3' },
  { zone: 'Europe/Berlin', day: '2026-03-29', from: '2026-03-28T23:00', before: '2026-03-29T22:00', why: '23 hours' },
  { zone: 'Europe/Berlin', day: '2026-10-25', from: '2026-10-24T22:00', before: '2026-10-25T23:00', why: '25 hours' },
  {
    zone: 'Africa/Cairo',
    day: '2026-04-24',
    from: '2026-04-23T22:00',
    before: '2026-04-24T21:00',
    why: 'starts at 1:00',
  },
  {
    zone: 'Pacific/Kiritimati',
    day: '2026-01-01',
    from: '2025-12-31T10:00',
    before: '2026-01-01T10:00',
    why: 'UTC+14',
  },
  { zone: 'UTC', day: '2026-01-01', from: '2026-01-01T00:00', before: '2026-01-02T00:00', why: 'the fallback' },
] as const)('$day in $zone: $why', ({ zone, day, from, before }) => {
  expect(boundsOfDay(day, zone)).toEqual({ from: `${from}:00.000Z`, before: `${before}:00.000Z` });
  expect(dayOf(`${from}:00.000Z`, zone)).toBe(day);
  expect(dayOf(Date.parse(`${from}:00.000Z`) - 1, zone)).not.toBe(day);
});

test.each([
  { dayKey: '2026-03-26', time: '2026-03-25T21:30', day: '2026-03-26', why: 'made in Istanbul, before the flight' },
  { dayKey: undefined, time: '2026-03-25T21:30', day: undefined, why: 'an old row goes by the zone' },
  { dayKey: '2026-03-20', time: '2026-03-25T21:30', day: undefined, why: 'no zone has this day then' },
] as const)('a row of $time that names $dayKey counts on $day: $why', ({ dayKey, time, day }) => {
  expect(ownDay({ dayKey, time: `${time}:00.000Z` })).toBe(day);
});

test('a missing or unknown zone counts as UTC', () => {
  expect([undefined, 'Mars/Olympus', ''].map(zoneOf)).toEqual(['UTC', 'UTC', 'UTC']);
});

test('zones named by strangers cannot fill the memory, and are still right when they come back', () => {
  const make = vi.spyOn(Intl, 'DateTimeFormat');
  const offsets = Array.from(
    { length: 400 },
    (_, i) => `+${10 + Math.floor(i / 60)}:${String(i % 60).padStart(2, '0')}`,
  );
  const days = () => offsets.map((zone) => dayOf('2026-03-25T12:00:00Z', zoneOf(zone)));
  const first = days();
  expect(first[119]).toBe('2026-03-25'); // 11:59 ahead
  expect(first[120]).toBe('2026-03-26');
  make.mockClear();
  expect(days()).toEqual(first);
  expect(make).toHaveBeenCalledTimes(offsets.length); // none of them was kept
});
