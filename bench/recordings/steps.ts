/*
 * Passes when the counted steps of each recording are within the tolerance of its truth.
 */
import { join } from 'node:path';
import { followGait, SAMPLE_EVERY_MS, STANDING } from '../../src/device/health/stepRules.ts';
import { readCsv } from '../readCsv.ts';

const TOLERANCE = 0.08;

/** Plays motion events through the step detector, at the rate at which it subscribes. */
export default function playSteps(folder: string): boolean {
  const hits = readCsv(join(folder, 'truth.csv')).map(([file = '', truth]) => {
    let gait = STANDING;
    let steps = 0;
    let dueAt = 0;
    for (const row of readCsv(join(folder, file))) {
      const [seconds = 0, x = 0, y = 0, z = 0] = row.map(Number);
      const now = seconds * 1000;
      if (now < dueAt) continue;
      // The due time grows by a fixed step, not from the row's time, so late rows do not lower the
      // average rate.
      dueAt += SAMPLE_EVERY_MS;
      gait = followGait(gait, { x, y, z }, now);
      if (gait.lastStepAt === now) steps += 1;
    }
    // 95 steps against a truth of 100 give -0.05, which passes.
    const error = steps / Number(truth) - 1;
    console.log(`${file}: ${steps} steps, truth ${truth} (${(error * 100).toFixed(1)} %)`);
    return Math.abs(error) <= TOLERANCE;
  });
  return hits.every(Boolean);
}
