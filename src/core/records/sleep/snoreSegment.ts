/** A stretch of snoring. Times are epoch ms. */
export interface SnoreSegment {
  start: number;
  end: number;
  peakDb: number;
  avgDb: number;
  durationSec: number;
  /** Part of the stored format ("23:05", "3 dk"). Screens format the numbers instead. */
  startLabel: string;
  endLabel: string;
  durationLabel: string;
}

const clockLabel = (time: number) => new Date(time).toTimeString().slice(0, 5);

export const withLabels = (segment: Omit<SnoreSegment, `${string}Label`>): SnoreSegment => ({
  ...segment,
  startLabel: clockLabel(segment.start),
  endLabel: clockLabel(segment.end),
  durationLabel: segment.durationSec >= 60 ? `${Math.round(segment.durationSec / 60)} dk` : `${segment.durationSec} sn`,
});
