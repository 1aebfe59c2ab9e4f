import { mean } from '../../shared/numbers.ts';

/** The window is cut short at both ends, never padded. */
export const movingAverage = (values: readonly number[], radius: number) =>
  values.map((_, i) => mean(values.slice(Math.max(0, i - radius), i + radius + 1)) as number);

/** The differences between successive times. */
export const gapsOf = (times: readonly number[]) => times.slice(1).map((time, i) => time - (times[i] as number));
