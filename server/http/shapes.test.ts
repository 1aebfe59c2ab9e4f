import { expect, test, vi } from 'vitest';
import { z } from 'zod';
import { list } from './shapes.ts';

test('of a list that says nothing a hundred thousand times no row is looked at', () => {
  const isRow = vi.fn(() => true);
  const rows = list(z.any().refine(isRow));
  expect(rows.safeParse(Array(100_000).fill(0)).success).toBe(false);
  expect(isRow).not.toHaveBeenCalled();
  expect(rows.parse([1, 2])).toEqual([1, 2]);
  expect(isRow).toHaveBeenCalledTimes(2);
});
