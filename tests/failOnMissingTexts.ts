import { afterEach, expect, vi } from 'vitest';

/** A lookup that finds no text reports it on the console; here that fails the test which made it. */
const missing: string[] = [];
const report = console.error;
vi.spyOn(console, 'error').mockImplementation((...words: unknown[]) => {
  if (String(words[0]).startsWith('[Texts]')) missing.push(String(words[0]));
  else report(...words);
});

afterEach(() => {
  expect(missing.splice(0)).toEqual([]);
});
