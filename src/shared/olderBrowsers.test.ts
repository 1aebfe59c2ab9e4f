import { expect, test } from 'vitest';

const numbers = [3, 1, 2];
const USES: [place: object, name: string, use: () => unknown][] = [
  [Array.prototype, 'toSorted', () => [numbers.toSorted(), numbers.toSorted((a, b) => b - a)]],
  [Array.prototype, 'toReversed', () => numbers.toReversed()],
  [Array.prototype, 'toSpliced', () => [numbers.toSpliced(1, 0, 9), numbers.toSpliced(1, 1)]],
  [Array.prototype, 'with', () => numbers.with(1, 9)],
  [Map, 'groupBy', () => Map.groupBy(new Set(numbers), (number, index) => number % 2 === 0 || index === 0)],
  [Promise, 'withResolvers', () => Object.keys(Promise.withResolvers()).sort()],
  [
    AbortSignal,
    'any',
    () => {
      const [first, second] = [new AbortController(), new AbortController()];
      const signal = AbortSignal.any([first.signal, second.signal]);
      const before = signal.aborted;
      second.abort('late');
      return [before, signal.reason, AbortSignal.any([first.signal, second.signal]).reason];
    },
  ],
];

test('what an older browser lacks works there like in a new one', async () => {
  const known = USES.map(([, , use]) => use());
  const natives = USES.map(([place, name]) => Object.getOwnPropertyDescriptor(place, name) as PropertyDescriptor);
  for (const [place, name] of USES) Reflect.deleteProperty(place, name);
  try {
    const { isOlderBrowser } = await import('./olderBrowsers.ts');
    expect([isOlderBrowser, ...USES.map(([, , use]) => use())]).toEqual([true, ...known]);
    expect([numbers, Object.keys([])]).toEqual([[3, 1, 2], []]);
  } finally {
    for (const [index, [place, name]] of USES.entries()) {
      Object.defineProperty(place, name, natives[index] as PropertyDescriptor);
    }
  }
});
