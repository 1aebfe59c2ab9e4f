import { expect, test } from 'vitest';
import {
  buildChallengeDateOptions,
  defaultChallengePeriod,
  parseChallengeDateTimeInput,
  setChallengeDatePart,
  setChallengeTimePart,
  withChallengeStart,
} from './challengeDateTime.ts';

test.each([
  [' 2026-05-04  09:05 ', new Date(2026, 4, 4, 9, 5)],
  ['2026-01-32 00:00', new Date(2026, 1, 1)],
  ['2026-05-04T09:05', null],
  ['2026-5-4 9:05', null],
])('reads "%s"', (text, date) => {
  expect(parseChallengeDateTimeInput(text)).toEqual(date);
});

test('the default period and the day options run past midnight and the end of a month', () => {
  const now = new Date(2026, 0, 31, 23, 30);
  expect(defaultChallengePeriod(now)).toEqual({ start: '2026-02-01 00:30', end: '2026-02-01 01:30' });
  expect(buildChallengeDateOptions(30, now).at(-1)).toEqual(new Date(2026, 2, 1, 12));
});

test('picking a day keeps the time, and picking a time keeps the day', () => {
  expect(setChallengeDatePart('2026-01-31 14:37', new Date(2026, 1, 3, 12))).toBe('2026-02-03 14:37');
  expect(setChallengeTimePart('2026-01-31 14:37', 7, 5)).toBe('2026-01-31 07:05');
});

test.each([
  ['2026-05-04 08:00', '2026-05-04 11:00'],
  ['2026-05-04 11:00', '2026-05-04 12:00'],
  ['2026-05-06 23:30', '2026-05-07 00:30'],
])('a start at %s makes the end %s', (start, end) => {
  expect(withChallengeStart({ start: '2026-05-04 10:00', end: '2026-05-04 11:00' }, start)).toEqual({ start, end });
});
