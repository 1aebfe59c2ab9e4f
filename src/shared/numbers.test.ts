import { expect, test } from 'vitest';
import { parseDecimal, withLatinDigits } from './numbers.ts';

test.each([
  ['۷۲٫۵', 72.5],
  ['٧٢٫٥', 72.5],
  ['७२.५', 72.5],
  ['৭২.৫', 72.5],
  ['๗๒.๕', 72.5],
  ['72,5', 72.5],
])('%s is %d, whatever the keyboard', (typed, number) => {
  expect(parseDecimal(withLatinDigits(typed))).toBe(number);
});
