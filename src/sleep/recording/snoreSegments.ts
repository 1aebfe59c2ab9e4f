import { type SnoreSegment, withLabels } from '../../core/records/sleep/snoreSegment.ts';
import { roundTo } from '../../shared/numbers.ts';

// Snoring is told from other deep sounds by its rhythm: short bursts that come with the breath.

export const SEGMENT_CLOSES_AFTER_MS = 10_000;
const MAX_PAUSE_IN_BURST_MS = 350;
/** Of a soft snore only the loudest moment stands out. */
const SNORE_LENGTH_MS = { min: 150, max: 3000 };
const BREATH_PERIOD_MS = { min: 2500, max: 7000 };
const MIN_BURSTS_IN_RHYTHM = 8;

/** Running totals only, so that a segment of hours takes no more memory than a short one. */
export interface OpenSegment {
  start: number;
  lastAbove: number;
  levelCount: number;
  levelSum: number;
  peak: number;
  /** Of the burst that is still going on. */
  burstStart: number;
  lastSnoreStart: number;
  endedBursts: number;
  burstsInRhythm: number;
}

function withBurstEnded(segment: OpenSegment): OpenSegment {
  const length = segment.lastAbove - segment.burstStart;
  const period = segment.burstStart - segment.lastSnoreStart;
  const isSnore = length >= SNORE_LENGTH_MS.min && length <= SNORE_LENGTH_MS.max && period >= BREATH_PERIOD_MS.min;
  return {
    ...segment,
    endedBursts: segment.endedBursts + 1,
    lastSnoreStart: isSnore ? segment.burstStart : segment.lastSnoreStart,
    burstsInRhythm: segment.burstsInRhythm + Number(isSnore && period <= BREATH_PERIOD_MS.max),
  };
}

const openAt = (time: number): OpenSegment => ({
  start: time,
  lastAbove: time,
  levelCount: 0,
  levelSum: 0,
  peak: 0,
  burstStart: time,
  lastSnoreStart: -Infinity,
  endedBursts: 0,
  burstsInRhythm: 0,
});

/** Adds a counted level to the open segment, or opens one with it. */
export function withLevel(open: OpenSegment | null, db: number, time: number): OpenSegment {
  let segment = open ?? openAt(time);
  if (time - segment.lastAbove > MAX_PAUSE_IN_BURST_MS) segment = { ...withBurstEnded(segment), burstStart: time };
  return {
    ...segment,
    lastAbove: time,
    levelCount: segment.levelCount + 1,
    levelSum: segment.levelSum + db,
    peak: Math.max(segment.peak, db),
  };
}

/** The segment as it is stored, or null when too few of its bursts were in rhythm. */
export function closeSegment(open: OpenSegment): SnoreSegment | null {
  const { start, lastAbove, levelCount, levelSum, peak, endedBursts, burstsInRhythm } = withBurstEnded(open);
  if (burstsInRhythm < MIN_BURSTS_IN_RHYTHM || burstsInRhythm * 3 < endedBursts) return null;
  return withLabels({
    start: Math.round(start),
    end: Math.round(lastAbove),
    peakDb: peak,
    avgDb: roundTo(levelSum / levelCount, 1),
    durationSec: Math.round((lastAbove - start) / 1000),
  });
}
