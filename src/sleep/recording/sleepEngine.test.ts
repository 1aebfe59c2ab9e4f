import { expect, test } from 'vitest';
import { computeSleepScore, gapMinutesOf, startSession, toSleepSession } from './sleepEngine.ts';
import { decodeChunk, estimateDb } from './soundLevel.ts';
import { aSound, chunksOf, toBase64 } from './testing.ts';

const START = new Date('2026-03-09T23:00').getTime();
const quiet = (seconds: number) => aSound(seconds, { amplitude: 0 });
const zeros = (seconds: number) => new Int16Array(seconds * 16_000);

/** Plays the sounds in real time; a number is so many seconds without chunks. */
function play(...parts: (Int16Array | number)[]) {
  const engine = startSession(START);
  let now = START;
  for (const part of parts) {
    if (typeof part === 'number') now += part * 1000;
    else {
      for (const chunk of chunksOf(part)) {
        now += 100;
        engine.addChunk(chunk, now);
      }
    }
  }
  return toSleepSession('7', engine.getSessionSummary(now), now);
}

test.each([
  { chunk: toBase64(Int16Array.of(0, 0)), level: 30 },
  { chunk: toBase64(Int16Array.of(16_384, -16_384)), level: 62.5 },
  { chunk: toBase64(Int16Array.of(-32_768)), level: 95 },
  { chunk: btoa('\0\x40\0\x40\x7f'), level: 62.5 },
  { chunk: btoa('x'), level: 0 },
  { chunk: '***', level: 0 },
])('the chunk $chunk has the level $level', ({ chunk, level }) => {
  expect(estimateDb(decodeChunk(chunk))).toBe(level);
});

test.each([
  { sound: [aSound(36)], seconds: [33], why: 'nine snores, eight of them in rhythm' },
  { sound: [aSound(36, { amplitude: 60 })], seconds: [33], why: 'faint snoring' },
  { sound: [aSound(32)], seconds: [], why: 'one snore too few' },
  { sound: [aSound(60, { hertz: 3000 })], seconds: [], why: 'a high sound in the same rhythm' },
  { sound: [aSound(60, { everyMs: 1000, lengthMs: 400 })], seconds: [], why: 'barking: too few of the bursts fit' },
  { sound: [aSound(96, { everyMs: 8000 })], seconds: [], why: 'slower than breathing' },
  { sound: [aSound(60, { lengthMs: 100 })], seconds: [], why: 'knocks are too short' },
  { sound: [aSound(36, { lengthMs: 300 })], seconds: [32], why: 'of soft snores only the loudest moment is heard' },
  { sound: [aSound(60, { everyMs: 5000, lengthMs: 3500 })], seconds: [], why: 'passing cars are too long' },
  { sound: [aSound(36), quiet(6), aSound(36)], seconds: [75], why: 'a pause of 9 s stays inside' },
  { sound: [aSound(36), quiet(8), aSound(36)], seconds: [33, 33], why: 'a pause of 11 s closes the segment' },
  { sound: [aSound(36), quiet(1), zeros(1), aSound(36)], seconds: [33, 33], why: 'a muted microphone closes it' },
  { sound: [aSound(36), quiet(1), 4, aSound(36)], seconds: [33, 33], why: 'missing chunks close it' },
])('segments of $seconds s: $why', ({ sound, seconds }) => {
  expect(play(...sound).segments.map(({ durationSec }) => durationSec)).toEqual(seconds);
});

test('chunks that arrive in bunches are timed by their place in the recording', () => {
  const engine = startSession(START);
  for (const [i, chunk] of chunksOf(aSound(36)).entries())
    engine.addChunk(chunk, START + Math.ceil((i + 1) / 20) * 2000);
  expect(engine.getSessionSummary(START + 36_000).segments).toMatchObject([
    { start: START + 3000, end: START + 35_900, startLabel: '23:00', durationLabel: '33 sn' },
  ]);
});

test('a gap is left out of the duration and of the levels, and timing restarts from the clock', () => {
  const night = play(quiet(120), zeros(30), 60, aSound(60));
  expect(night).toMatchObject({ totalDurationMinutes: 3, sleepScore: 0, snoreCount: 1, peakDb: 34.2 });
  expect(gapMinutesOf(night, night.endedAt)).toBe(1.5);
  expect(night.segments[0]?.start).toBe(START + 213_100);
  expect(play(quiet(60), 8 * 3600)).toMatchObject({ totalDurationMinutes: 1, sleepScore: 0 });
});

test('average and peak cover the last 12 hours', () => {
  expect(play(aSound(6), 13 * 3600, quiet(6))).toMatchObject({ avgDb: 30, peakDb: 30, totalDurationMinutes: 0.2 });
});

test.each([
  { durationMinutes: 480, snoreCount: 0, avgDb: 40, score: 100 },
  { durationMinutes: 240, snoreCount: 120, avgDb: 50, score: 60 },
  { durationMinutes: 30, snoreCount: 50, avgDb: 45, score: 53 },
  { durationMinutes: 600, snoreCount: 51, avgDb: 56, score: 90 },
  { durationMinutes: 480, snoreCount: 201, avgDb: 30, score: 80 },
  { durationMinutes: 480, snoreCount: 1, totalSnoreMinutes: 279, avgDb: 40, score: 80 },
])('$durationMinutes minutes, $snoreCount segments and $avgDb dB score $score', ({ score, ...night }) => {
  expect(computeSleepScore(night)).toBe(score);
});
