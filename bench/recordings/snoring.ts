/*
 * Plays each recording labelled as snoring through a session of its own, and passes only if every
 * one yields a single segment near the noted span.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { startSession } from '../../src/sleep/recording/sleepEngine.ts';
import { chunksOf } from '../../src/sleep/recording/testing.ts';

/** A segment may reach this far beyond the snoring, and must cover this much of it. */
const TOLERANCE_S = 3;
const MIN_COVERAGE = 0.7;

function readSamples(path: string): Int16Array {
  const file = readFileSync(path);
  // The search starts past the 12-byte RIFF header; the 8 skips the tag and the length, which is
  // read back from data - 4.
  const data = file.indexOf('data', 12) + 8;
  // Copied so that the buffer starts at the first sample: the file's own may hold more.
  return new Int16Array(new Uint8Array(file.subarray(data, data + file.readUInt32LE(data - 4))).buffer);
}

export default async function playSnoring(folder: string): Promise<boolean> {
  const lines = readFileSync(join(folder, 'truth.csv'), 'utf8').trim().split(/\r?\n/);
  const snoring = lines.map((line) => line.split(',')).filter(([, , , sound]) => sound === 'snoring');
  const results = snoring.map(([file = '', ...times]) => {
    const [from = 0, to = 0] = times.map(Number);
    const engine = startSession(0);
    const chunks = chunksOf(readSamples(join(folder, file)));
    for (const [i, chunk] of chunks.entries()) engine.addChunk(chunk, (i + 1) * 100);
    const found = engine
      .getSessionSummary(chunks.length * 100)
      .segments.map(({ start, end }) => [start / 1000, end / 1000] as const);
    // For a truth of 10 to 40 s, the segment must start from 7 s on, end by 43 s and last 21 s.
    const isRight =
      found.length === 1 &&
      found.every(
        ([start, end]) =>
          start >= from - TOLERANCE_S && end <= to + TOLERANCE_S && end - start >= MIN_COVERAGE * (to - from),
      );
    const spans = found.map((span) => `${span.join(' to ')} s`).join(', ') || 'nothing';
    console.log(`${file}: snoring ${from} to ${to} s, found ${spans}${isRight ? '' : '  WRONG'}`);
    return isRight;
  });
  // Without the length check, a table with no snoring would pass.
  return results.length > 0 && results.every(Boolean);
}
