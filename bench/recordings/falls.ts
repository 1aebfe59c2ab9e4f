/*
 * Replays recorded movements through the fall detector and counts missed falls and false alarms.
 * The truth table names each recording and says whether it is a fall; its samples are read once
 * and then played in three detection modes. All three are reported, but only the manual one
 * decides the result.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { FallDetector } from '../../src/safety/detection/FallDetector.ts';
import {
  DEFAULT_SENSITIVITY,
  type DetectionMode,
  getRuntimeSensitivityConfig,
} from '../../src/safety/detection/thresholds.ts';

const rowsOf = (csv: string) =>
  csv
    .trim()
    .split('\n')
    .slice(1)
    .map((line) => line.split(','));

function findsFall(samples: number[][], mode: DetectionMode): boolean {
  const config = getRuntimeSensitivityConfig(mode, DEFAULT_SENSITIVITY);
  // A new detector for each recording and mode, so nothing carries over from the one before.
  const detector = new FallDetector();
  return samples.some(([t = 0, x = 0, y = 0, z = 0, gx = 0, gy = 0, gz = 0]) => {
    const now = Math.round(t * 1000);
    // In the order in which the browser's one event reaches the two subscriptions.
    detector.addAccelerometer({ x, y, z }, now, config);
    // Evaluated before this row's rotation is added, so the detector knows only the rotation of
    // earlier rows.
    const event = detector.evaluate(now, config);
    detector.addGyroscope({ x: gx, y: gy, z: gz });
    return event?.name === 'fall_confirmed';
  });
}

/** Good enough: switched on by hand, every fall is found and at most one other movement is taken for one. */
export default async function play(folder: string): Promise<boolean> {
  const recordings = rowsOf(readFileSync(join(folder, 'truth.csv'), 'utf8')).map(([file = '', falls]) => {
    const samples = rowsOf(gunzipSync(readFileSync(join(folder, file))).toString()).map((row) => row.map(Number));
    return { file, isFall: falls === '1', samples };
  });
  const falls = recordings.filter(({ isFall }) => isFall).length;
  // Only the first result is taken out; activity and jump are played for their printed lines.
  const [manual] = (['manual', 'activity', 'jump'] as const).map((mode) => {
    // Holds both kinds of mistake: a fall not found, and another movement taken for one.
    const wrong = recordings.filter(({ isFall, samples }) => findsFall(samples, mode) !== isFall);
    const missed = wrong.filter(({ isFall }) => isFall).length;
    const others = `${wrong.length - missed} of ${recordings.length - falls} other movements taken for one`;
    console.log(`${mode}: ${falls - missed} of ${falls} falls found, ${others}`);
    for (const { file, isFall } of wrong) console.log(`  ${file}: ${isFall ? 'missed' : 'false alarm'}`);
    // With no fall missed, whatever is left in wrong is a false alarm, and one is allowed.
    return missed === 0 && wrong.length <= 1;
  });
  return manual === true;
}
