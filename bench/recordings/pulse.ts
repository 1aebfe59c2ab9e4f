import { join } from 'node:path';
import { createPulseSampler } from '../../src/phone/browser/pulseFrames.ts';
import { estimatePulseFromSamples, type PulseSignalSample } from '../../src/vitals/pulse/pulseEstimator.ts';
import { toSignalSample } from '../../src/vitals/pulse/pulseRules.ts';
import { readCsv } from '../readCsv.ts';

const TOLERANCE_BPM = 5;
const ENOUGH_SHARE = 0.74;

/** Plays the mean colours of each camera frame through the sampler and the estimator. */
export default function playPulse(folder: string): boolean {
  const hits = readCsv(join(folder, 'truth.csv')).map(([file = '', from, to, truth]) => {
    const samples: PulseSignalSample[] = [];
    const addFrame = createPulseSampler((event) => {
      const sample = toSignalSample(event);
      if (sample) samples.push(sample);
    });
    for (const row of readCsv(join(folder, file))) {
      const [seconds = 0, red = 0, green = 0, blue = 0] = row.map(Number);
      if (seconds >= Number(from) && seconds < Number(to)) addFrame({ time: seconds * 1000, red, green, blue });
    }
    const bpm = estimatePulseFromSamples(samples)?.bpm;
    const isHit = bpm !== undefined && Math.abs(bpm - Number(truth)) <= TOLERANCE_BPM;
    console.log(`${file} ${from}-${to} s: ${bpm ?? '-'} bpm, truth ${truth}${isHit ? '' : '  MISSED'}`);
    return isHit;
  });
  const count = hits.filter(Boolean).length;
  console.log(`${count} of ${hits.length} runs within ${TOLERANCE_BPM} bpm`);
  return count >= ENOUGH_SHARE * hits.length;
}
