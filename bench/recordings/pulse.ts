/*
 * Checks the pulse estimator against camera recordings whose pulse is known. Each row of the truth
 * names a file, a stretch of seconds and the pulse, and must come within the tolerance to be a
 * hit.
 */
import { join } from 'node:path';
import { toPulseSample } from '../../src/phone/browser/pulseFrames.ts';
import { estimatePulseFromSamples } from '../../src/vitals/pulse/pulseEstimator.ts';
import { toSignalSample } from '../../src/vitals/pulse/pulseRules.ts';
import { readCsv } from '../readCsv.ts';

const TOLERANCE_BPM = 5;
const ENOUGH_SHARE = 0.81;

/** Plays the mean colours of each camera frame through the sampler and the estimator. A wrong pulse is worse than none. */
export default function playPulse(folder: string): boolean {
  let wrong = 0;
  const hits = readCsv(join(folder, 'truth.csv')).map(([file = '', from, to, truth]) => {
    const samples = readCsv(join(folder, file)).flatMap((row) => {
      const [seconds = 0, red = 0, green = 0, blue = 0] = row.map(Number);
      // The end is excluded, so stretches that meet share no frame.
      if (seconds < Number(from) || seconds >= Number(to)) return [];
      return toSignalSample(toPulseSample({ time: seconds * 1000, red, green, blue })) ?? [];
    });
    const bpm = estimatePulseFromSamples(samples)?.bpm;
    const isHit = bpm !== undefined && Math.abs(bpm - Number(truth)) <= TOLERANCE_BPM;
    // No estimate is a miss but not a wrong pulse.
    if (bpm !== undefined && !isHit) wrong += 1;
    console.log(`${file} ${from}-${to} s: ${bpm ?? '-'} bpm, truth ${truth}${isHit ? '' : '  MISSED'}`);
    return isHit;
  });
  const count = hits.filter(Boolean).length;
  console.log(`${count} of ${hits.length} runs within ${TOLERANCE_BPM} bpm, ${wrong} shown wrong`);
  // One wrong pulse fails the run; of 20 runs, 17 must be hits.
  return wrong === 0 && count >= ENOUGH_SHARE * hits.length;
}
