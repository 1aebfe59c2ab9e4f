import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { isValidHeartBpm } from '../../core/records/body/heartRates.ts';
import type { HeartRateSample } from '../../device/health/healthAnswers.ts';
import { sum } from '../../shared/numbers.ts';

const HOUR_MS = 3_600_000;

export interface HeartTrendResult {
  /** Oldest first. */
  trend: HeartRateSample[];
  hintKey: string;
}

export interface HeartRangeRow {
  key: string;
  min: number;
  max: number;
  latest: number;
  latestTime: number;
}

/** Oldest first. */
export const usableSamples = <Sample extends HeartRateSample>(samples: readonly Sample[]) =>
  samples.filter(({ time, bpm }) => time > 0 && isValidHeartBpm(bpm)).sort((a, b) => a.time - b.time);

export const withinLastDay = (samples: readonly HeartRateSample[], now: number) =>
  usableSamples(samples).filter(({ time }) => now - time <= 24 * HOUR_MS);

/** The start of the local hour, which in some time zones is not a whole hour of UTC. */
export function hourStart(time: number): number {
  const date = new Date(time);
  return time - (date.getMinutes() * 60 + date.getSeconds()) * 1000 - date.getMilliseconds();
}

/** The mean of each hour that has samples, from the current hour back. */
export function buildHourlyHeartTrend(samples: readonly HeartRateSample[], now: number, hours = 24): HeartRateSample[] {
  const last = hourStart(now);
  return [...Map.groupBy(usableSamples(samples), ({ time }) => hourStart(time))]
    .filter(([time]) => time <= last && time > last - hours * HOUR_MS)
    .map(([time, group]) => ({ time, bpm: Math.round(sum(group.map(({ bpm }) => bpm)) / group.length) }));
}

/** At most `count` evenly picked samples, the first and the last among them. */
export function buildRecentHeartTrend(samples: readonly HeartRateSample[], count = 12): HeartRateSample[] {
  const usable = usableSamples(samples);
  if (usable.length <= count) return usable;
  return Array.from(
    { length: count },
    (_, k) => usable[Math.round((k * (usable.length - 1)) / (count - 1))] ?? [],
  ).flat();
}

/** Hourly means, or single samples while they all lie in one hour. */
function trendOf(samples: readonly HeartRateSample[], now: number): HeartRateSample[] {
  const hourly = buildHourlyHeartTrend(samples, now);
  return hourly.length >= 2 ? hourly : buildRecentHeartTrend(withinLastDay(samples, now));
}

/** The chart of the last 24 hours: the health store's series, else the stored readings. `fromStore` is null without one. */
export function resolveHeartTrend(
  fromStore: readonly HeartRateSample[] | null,
  stored: readonly HeartRateSample[],
  now: number,
): HeartTrendResult {
  const storeTrend = trendOf(fromStore ?? [], now);
  if (storeTrend.length >= 2) return { trend: storeTrend, hintKey: 'heartWatch.chartHintHealthConnect' };
  const trend = trendOf(stored, now);
  if (trend.length === 0) return { trend, hintKey: 'heartWatch.chartHintEmpty' };
  return { trend, hintKey: fromStore ? 'heartWatch.chartHintLocalFallback' : 'heartWatch.chartHintLocalOnly' };
}

function rangesBy(samples: readonly HeartRateSample[], keyOf: (time: number) => string): HeartRangeRow[] {
  return [...Map.groupBy(usableSamples(samples), ({ time }) => keyOf(time))].map(([key, group]) => {
    const rates = group.map(({ bpm }) => bpm);
    const { bpm: latest, time: latestTime } = group.at(-1) as HeartRateSample;
    const min = rates.reduce((a, b) => Math.min(a, b)); // a watch's week is too long to spread
    return { key, min, max: rates.reduce((a, b) => Math.max(a, b)), latest, latestTime };
  });
}

/** The range of all samples; undefined without any. */
export const summarizeHeartRange = (samples: readonly HeartRateSample[]) => rangesBy(samples, () => 'all')[0];

/** The last 7 days that have samples, oldest first. The key is the day. */
export const buildDailyHeartRanges = (samples: readonly HeartRateSample[]) =>
  rangesBy(samples, getBusinessDayKey).slice(-7);

/** The hours of the latest day. */
export function buildHourlyHeartRanges(samples: readonly HeartRateSample[]): HeartRangeRow[] {
  const rows = rangesBy(
    samples,
    (time) => `${getBusinessDayKey(time)}-${String(new Date(time).getHours()).padStart(2, '0')}`,
  );
  const latestDay = rows.at(-1)?.key.slice(0, 10) ?? '';
  return rows.filter(({ key }) => key.startsWith(latestDay));
}
