/*
 * Checks that declaring a second family under a taken name throws an error that contains the name.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { family } from './ownedRecords.ts';

test('two families of one name are refused, for their rows would mix', () => {
  const declare = () => family({ name: 'pulse', row: z.object({}), key: () => '', at: () => '', again: 'replaces' });
  declare();
  expect(declare).toThrow('pulse');
});
