import { type BodyMetricsState, lastOfEachDay } from '../../core/records/body/bodyMetrics.ts';
import type { DayTrends } from '../../core/records/daily/dayTrends.ts';
import { bodyMassIndex } from '../../shared/bodyMassIndex.ts';
import type { DayKey } from '../../shared/days.ts';
import { mean } from '../../shared/numbers.ts';
import { figuresOf } from '../../vitals/weight/weightRules.ts';
import { calculateVie, consistencyOf, type VieInput } from './vieRules.ts';

export interface VieDay extends VieInput {
  dayKey: DayKey;
  /** Null on a day without any figure. */
  vie: number | null;
}

/** Each over the days that have it; null when none has. */
export type VieAverages = Record<'vie' | 'steps' | 'water' | 'sleep', number | null>;

/** A stretch of days, with its first and last day key. */
export type VieTrendPoint = VieAverages & { from: string; to: string };

export interface VieStatsPeriod {
  key: keyof typeof PERIOD_DAYS;
  averages: VieAverages;
  trend: VieTrendPoint[];
}

const PERIOD_DAYS = { weekly: 7, monthly: 30, yearly: 365 };
const TREND_POINTS = 7;

/** The index of every day of the trends, which are of one length. A day has the weight that was known on it. */
export function buildVieDays(
  trends: DayTrends<'steps' | 'sleep' | 'water' | 'heart_rate' | 'score'>,
  body: BodyMetricsState,
): VieDay[] {
  const { current, height } = figuresOf(body);
  const weighings = lastOfEachDay(body.history);
  return trends.steps.map(({ dayKey, value: steps }, index, { length }) => {
    const figure = (metric: keyof typeof trends) => trends[metric][index]?.value ?? 0;
    const [sleep, water, heart, score] = [figure('sleep'), figure('water'), figure('heart_rate'), figure('score')];
    const isCurrent = index === length - 1 || weighings.length === 0;
    const weight = isCurrent ? current : (weighings.findLast((point) => point.dayKey <= dayKey)?.weight ?? 0);
    const consistency = consistencyOf({ steps, sleep, water, score });
    const input = { steps, sleep, water, heart, bmi: bodyMassIndex(weight, height), consistency };
    return { ...input, dayKey, vie: steps + sleep + water + heart > 0 ? calculateVie(input).vie : null };
  });
}

function averagesOf(days: VieDay[]): VieAverages {
  const average = (figure: keyof VieAverages) => mean(days.flatMap((day) => day[figure] || []));
  return { vie: average('vie'), steps: average('steps'), water: average('water'), sleep: average('sleep') };
}

/** Seven consecutive stretches of nearly equal length. */
const createTrend = (days: VieDay[]): VieTrendPoint[] =>
  Array.from({ length: TREND_POINTS }, (_, index) => {
    const start = (point: number) => Math.round((point * days.length) / TREND_POINTS);
    const stretch = days.slice(start(index), start(index + 1));
    return { ...averagesOf(stretch), from: stretch[0]?.dayKey ?? '', to: stretch.at(-1)?.dayKey ?? '' };
  });

/** `days` is a year that ends today. */
export const buildVieStats = (days: VieDay[]): VieStatsPeriod[] =>
  (Object.keys(PERIOD_DAYS) as VieStatsPeriod['key'][]).map((key) => {
    const period = days.slice(-PERIOD_DAYS[key]);
    return { key, averages: averagesOf(period), trend: createTrend(period) };
  });
