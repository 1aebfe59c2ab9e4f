import { isValidHeartBpm } from '../../core/records/body/heartRates.ts';
import {
  hasHealthConnect,
  hasHealthConnectHeartRateAccess,
  readHealthConnectHeartRateSeries,
} from '../../device/health/healthConnect.ts';
import { withTimeout } from '../../shared/async.ts';
import { mean } from '../../shared/numbers.ts';

export interface WalkHeartSummary {
  /** Its text is `app.walk.heart.<status>`. */
  heartStatus: 'off' | 'noTime' | 'noStore' | 'noAccess' | 'noSamples' | 'recorded' | 'failed';
  heartSource: '' | 'health_connect';
  /** Oldest first, times in epoch ms. */
  heartSamples: { time: number; bpm: number }[];
  heartMinBpm?: number;
  heartMaxBpm?: number;
  heartAvgBpm?: number;
}

const QUESTION_TIMEOUT_MS = 1200;
const READ_TIMEOUT_MS = 2500;

export const withoutHeart = (heartStatus: WalkHeartSummary['heartStatus']): WalkHeartSummary => ({
  heartStatus,
  heartSource: '',
  heartSamples: [],
});

/** What a watch wrote to the health store during the walk. */
export async function resolveWalkHeartSummary(startedAt: string | null, endedAt: number): Promise<WalkHeartSummary> {
  const start = Date.parse(startedAt ?? '');
  if (!(start > 0 && endedAt > start)) return withoutHeart('noTime');
  if (!(await withTimeout(hasHealthConnect(), QUESTION_TIMEOUT_MS, false))) return withoutHeart('noStore');
  const isAllowed = await withTimeout(hasHealthConnectHeartRateAccess(), QUESTION_TIMEOUT_MS, false);
  if (!isAllowed) return withoutHeart('noAccess');
  const heartSamples = ((await withTimeout(readHealthConnectHeartRateSeries(7), READ_TIMEOUT_MS, null)) ?? [])
    .map(({ time, bpm }) => ({ time, bpm: Math.round(bpm) }))
    .filter(({ time, bpm }) => time >= start && time <= endedAt && isValidHeartBpm(bpm))
    .sort((a, b) => a.time - b.time);
  const rates = heartSamples.map(({ bpm }) => bpm);
  const average = mean(rates);
  if (average === null) return { ...withoutHeart('noSamples'), heartSource: 'health_connect' };
  return {
    heartStatus: 'recorded',
    heartSource: 'health_connect',
    heartSamples,
    heartMinBpm: Math.min(...rates),
    heartMaxBpm: Math.max(...rates),
    heartAvgBpm: Math.round(average),
  };
}
