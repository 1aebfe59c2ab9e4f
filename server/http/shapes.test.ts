import { expect, test, vi } from 'vitest';
import { z } from 'zod';
import { address, isAddress, list } from './shapes.ts';

test('of a list that says nothing a hundred thousand times no row is looked at', () => {
  const isRow = vi.fn(() => true);
  const rows = list(z.any().refine(isRow));
  expect(rows.safeParse(Array(100_000).fill(0)).success).toBe(false);
  expect(isRow).not.toHaveBeenCalled();
  expect(rows.parse([1, 2])).toEqual([1, 2]);
  expect(isRow).toHaveBeenCalledTimes(2);
});

test.each([
  [' Ayse@Example.com ', 'ayse@example.com'],
  ['dot.@docomo.ne.jp', 'dot.@docomo.ne.jp'],
  ['r&d@example.com', 'r&d@example.com'],
  ['info@Пример.рф', 'info@xn--e1afmkfd.xn--p1ai'],
  ['info@xn--e1afmkfd.xn--p1ai', 'info@xn--e1afmkfd.xn--p1ai'],
  ['ayse@hotmaıl.com', undefined],
  ['ayse@gmail.comç', undefined],
  ['ayse@gmail.c0m', undefined],
  ['ayse@gmail.c', undefined],
  ['ayse@gmail', undefined],
  ['ayse@192.168.1.1', undefined],
  ['.ayse@example.com', undefined],
  ['ayse@example.com, ece@example.com', undefined],
  ['ayse@example.com/ü', undefined],
])('"%s" is the address %s', (typed, stored) => {
  const read = address.parse(typed);
  expect(isAddress(read) ? read : undefined).toBe(stored);
});
