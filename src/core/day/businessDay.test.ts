import { globSync, readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getBusinessDayKey, getNextBusinessBoundary, isSameBusinessDay } from './businessDay.ts';

beforeEach(() => vi.stubEnv('TZ', 'Europe/Berlin'));
afterEach(() => vi.unstubAllEnvs());

test.each([
  { time: '2026-12-31T22:59:59.999Z', key: '2026-12-31', why: 'the last moment of the local year' },
  { time: '2026-12-31T23:00:00.000Z', key: '2027-01-01', why: 'local midnight, an hour before that of UTC' },
  { time: '2026-07-01T22:30:00.000Z', key: '2026-07-02', why: 'summer time is two hours ahead' },
])('$time lies on $key: $why', ({ time, key }) => {
  expect(getBusinessDayKey(time)).toBe(key);
});

test('a day is that day also west of UTC, where its midnight is the evening before', () => {
  vi.stubEnv('TZ', 'America/New_York');
  expect(getBusinessDayKey('2026-07-01')).toBe('2026-07-01');
});

test.each([
  { time: '2026-03-29T00:30:00Z', hours: 23, why: 'clocks go forward' },
  { time: '2026-10-25T00:30:00Z', hours: 25, why: 'clocks go back' },
  { time: '2026-02-28T12:00:00Z', hours: 24, why: 'the month ends' },
])('the day of $time has $hours hours: $why', ({ time, hours }) => {
  const end = getNextBusinessBoundary(time);
  const start = new Date(time);
  start.setHours(0, 0, 0, 0);
  expect((end.getTime() - start.getTime()) / 3_600_000).toBe(hours);
});

test('an unreadable time falls on no day, not even on that of another unreadable one', () => {
  expect(isSameBusinessDay('yesterday')).toBe(false);
  expect(isSameBusinessDay('yesterday', 'yesterday')).toBe(false);
});

test('a day is asked for, not cut from a time', () => {
  const src = `${import.meta.dirname}/../..`;
  const files = globSync('**/*.{ts,tsx}', { cwd: src, exclude: ['**/*.test.*', 'shared/days.ts', 'core/day/*.ts'] });
  const cut = /(toISOString\(\)|At|[tT]ime|tarih)\??\s*\.(slice|substring)\(0, 10\)|split\('T'\)/;
  const faulty = files.filter((file) => cut.test(readFileSync(`${src}/${file}`, 'utf8')));
  expect(faulty, 'that is the day in UTC: take getBusinessDayKey(time), of a row getRecordDay(row, time)').toEqual([]);
});
