import { isWholeNight } from '../../core/records/sleep/sleepDayRules.ts';
import type { SleepSession, SleepSessionSummary } from '../../core/records/sleep/sleepSessions.ts';
import type { SnoreSegment } from '../../core/records/sleep/snoreSegment.ts';
import { clamp, roundTo, sum } from '../../shared/numbers.ts';
import { closeSegment, type OpenSegment, SEGMENT_CLOSES_AFTER_MS, withLevel } from './snoreSegments.ts';
import { createDeepSoundTest, estimateDb, SAMPLES_PER_MS } from './soundLevel.ts';

/** The lowest level there is: pitch and rhythm decide what is snoring, not loudness. */
export const SNORE_THRESHOLD_DB = 30;

/** Chunks arrive late and in bursts on a busy phone. Later than this, sound was lost. */
export const GAP_AFTER_MS = 3000;

/** Average and peak cover the last 12 hours. */
const LEVEL_WINDOW_MINUTES = 720;

const toMinutes = (seconds: number) => roundTo(seconds / 60, 1);

/** One night's analysis. It keeps totals per minute and the snore segments, never samples. Times are epoch ms. */
export function startSession(startedAt: number, threshold = SNORE_THRESHOLD_DB) {
  const isDeepSound = createDeepSoundTest();
  const minutes: { minute: number; count: number; total: number; peak: number }[] = [];
  const segments: SnoreSegment[] = [];
  let open: OpenSegment | null = null;
  let heardMs = 0;
  /** Where the next chunk lies by its place in the recording. */
  let cursor = startedAt;
  let isInGap = false;

  function finalizeActiveSegment() {
    const closed = open && closeSegment(open);
    if (closed) segments.push(closed);
    open = null;
  }

  function addSoundSample(db: number, time: number, isDeep: boolean) {
    const minute = Math.floor(time / 60_000);
    let totals = minutes.at(-1);
    if (totals?.minute !== minute) {
      totals = { minute, count: 0, total: 0, peak: 0 };
      minutes.push(totals);
      while (minute - (minutes[0]?.minute ?? minute) > LEVEL_WINDOW_MINUTES) minutes.shift();
    }
    totals.count += 1;
    totals.total += db;
    totals.peak = Math.max(totals.peak, db);
    if (open && time - open.lastAbove > SEGMENT_CLOSES_AFTER_MS) finalizeActiveSegment();
    if (isDeep && db >= threshold) open = withLevel(open, db, time);
  }

  return {
    /** Returns the chunk's level, or null for digital silence: that is a muted microphone, not a quiet room. */
    addChunk(samples: Int16Array, now: number): number | null {
      if (!samples.some(Boolean)) {
        isInGap = true;
        return null;
      }
      if (isInGap || now - cursor > GAP_AFTER_MS) {
        finalizeActiveSegment();
        cursor = Math.max(cursor, now);
        isInGap = false;
      }
      const db = estimateDb(samples);
      addSoundSample(db, cursor, isDeepSound(samples));
      cursor += samples.length / SAMPLES_PER_MS;
      heardMs += samples.length / SAMPLES_PER_MS;
      return db;
    },

    /** The night so far, with the open segment as if it were closed. */
    getSessionSummary(now: number): SleepSessionSummary {
      const last = open && closeSegment(open);
      const all = last ? [...segments, last] : [...segments];
      const levelCount = sum(minutes.map(({ count }) => count));
      return {
        startedAt,
        endedAt: null,
        avgDb: levelCount && roundTo(sum(minutes.map(({ total }) => total)) / levelCount, 1),
        peakDb: Math.max(0, ...minutes.map(({ peak }) => peak)),
        thresholdDb: threshold,
        snoreCount: all.length,
        totalSnoreMinutes: toMinutes(sum(all.map(({ durationSec }) => durationSec))),
        totalDurationMinutes: toMinutes(Math.round(clamp(now - startedAt, 0, heardMs) / 1000)),
        segments: all,
      };
    },
  };
}

interface ScoredNight {
  durationMinutes: number;
  snoreCount: number;
  totalSnoreMinutes?: number;
  avgDb: number;
}

export function computeSleepScore(night: ScoredNight): number {
  const { durationMinutes, snoreCount, totalSnoreMinutes = 0, avgDb } = night;
  const snoring = Math.max(snoreCount, totalSnoreMinutes); // hours without a pause are a single segment
  const durationPart = Math.min(durationMinutes / 480, 1) * 100;
  const snorePart = snoring > 200 ? 60 : snoring > 100 ? 75 : snoring > 50 ? 90 : 100;
  const noisePenalty = avgDb > 55 ? 10 : avgDb > 45 ? 5 : 0;
  return clamp(Math.round((durationPart + snorePart - noisePenalty) / 2), 0, 100);
}

/** The time between start and end that was not heard. */
export const gapMinutesOf = ({ startedAt, totalDurationMinutes }: SleepSessionSummary, endedAt: number) =>
  Math.max(0, roundTo((endedAt - startedAt) / 60_000 - totalDurationMinutes, 1));

/** Too little was heard to judge the night. */
export const isMostlyGap = (summary: SleepSessionSummary, endedAt: number) =>
  gapMinutesOf(summary, endedAt) > summary.totalDurationMinutes;

export function toSleepSession(userId: string, summary: SleepSessionSummary, endedAt: number): SleepSession {
  const durationMinutes = summary.totalDurationMinutes;
  const hasScore = isWholeNight(summary) && !isMostlyGap(summary, endedAt);
  const sleepScore = hasScore ? computeSleepScore({ ...summary, durationMinutes }) : 0;
  return { ...summary, id: `${userId}-${summary.startedAt}`, userId, endedAt, sleepScore };
}
