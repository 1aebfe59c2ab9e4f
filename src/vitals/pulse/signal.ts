import { mean } from '../../shared/numbers.ts';

const average = (values: readonly number[]) => mean(values) ?? 0;

/** The window is cut short at both ends, never padded. */
export const movingAverage = (values: readonly number[], radius: number) =>
  values.map((_, i) => average(values.slice(Math.max(0, i - radius), i + radius + 1)));

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return average(sorted.slice(Math.floor((sorted.length - 1) / 2), Math.floor(sorted.length / 2) + 1));
}

/** The differences between successive times. */
export const gapsOf = (times: readonly number[]) => times.slice(1).map((time, i) => time - (times[i] as number));
