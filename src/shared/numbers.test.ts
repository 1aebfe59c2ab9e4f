import { expect, test } from 'vitest';
import { parseAmount, parseDecimal, parseWhole, withLatinDigits } from './numbers.ts';

test.each([
  ['۷۲٫۵', 72.5],
  ['٧٢٫٥', 72.5],
  ['७२.५', 72.5],
  ['৭২.৫', 72.5],
  ['๗๒.๕', 72.5],
  ['੭੨.੫', 72.5],
  ['૭૨.૫', 72.5],
  ['୭୨.୫', 72.5],
  ['௭௨.௫', 72.5],
  ['౭౨.౫', 72.5],
  ['೭೨.೫', 72.5],
  ['൭൨.൫', 72.5],
  ['໗໒.໕', 72.5],
  ['၇၂.၅', 72.5],
  ['៧២.៥', 72.5],
  ['72,5', 72.5],
])('%s is %d, whatever the keyboard', (typed, number) => {
  expect(parseDecimal(withLatinDigits(typed))).toBe(number);
});

test.each([
  '1250',
  '1.250',
  '1,250',
  '1 250',
  '1\u00a0250',
  '1\u202f250',
  "1'250",
  '1’250',
  '١٬٢٥٠',
  '１，２５０',
  ' 1250 ',
])('a typed whole number %s is 1250', (typed) => {
  expect([parseWhole(typed), parseAmount(typed)]).toEqual([1250, 1250]);
});

test.each([
  ['1.250.000', 1_250_000, 1_250_000],
  ['12,50,000', 1_250_000, 1_250_000],
  ['0', 0, 0],
  ['12.5', null, 12.5],
  ['12,50', null, 12.5],
  ['0.125', null, 0.125],
  ['1.250,5', null, null],
  ['1.25.0', null, null],
  ['1,250.000', null, null],
  ['-5', null, -5],
  ['1e3', null, null],
  ['', null, null],
])('"%s" is %s as a whole number and %s as an amount', (typed, whole, amount) => {
  expect([parseWhole(typed), parseAmount(typed)]).toEqual([whole, amount]);
});
