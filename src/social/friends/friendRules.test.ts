/*
 * Pins down which scanned texts count as invite codes and when a code counts as new. The times are
 * passed in by hand, so no test has to wait.
 */
import { expect, test } from 'vitest';
import { friendQrText, onceInView, parseInviteCode } from './friendRules.ts';

test.each([
  [friendQrText('012345'), '012345'],
  ['  VEFRIEND: 123456 ', '123456'],
  ['123456', '123456'],
  ['vefriend:123456', null],
  ['VEFRIEND:1234567', null],
  ['https://example.com/menu/123456', null],
  ['8690504012345', null],
])('the QR text "%s" gives the code %s', (text, code) => {
  expect(parseInviteCode(text)).toBe(code);
});

test('a code counts once while it stays in view, even beside another one', () => {
  const isNew = onceInView();
  const reads = [
    ['a', 0],
    ['a', 2000],
    ['b', 2500],
    ['a', 4000],
    ['b', 4500],
    ['a', 9000],
  ] as const;
  // At 4000 the last reading of 'a' is 2000 ms old, so it is still in view; at 9000 it is 5000 ms
  // old, above the limit of 3000, and counts again.
  expect(reads.map(([text, at]) => isNew(text, at))).toEqual([true, false, true, false, false, true]);
});
