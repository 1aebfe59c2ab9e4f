import type { Weighing } from '../../core/records/body/bodyMetrics.ts';
import { sum } from '../../shared/numbers.ts';

export interface TrendPoint {
  /** "2026-05-04", or "2026-05" for a month. */
  dayKey: string;
  /** Null on a day without any record. */
  value: number | null;
}

/** The weight of each of these days, of which a day has one at most. */
export function buildWeightTrendPoints(weighings: Weighing[], days: TrendPoint[]): TrendPoint[] {
  const weights = new Map<string | undefined, number>(weighings.map(({ dayKey, weight }) => [dayKey, weight]));
  return days.map(({ dayKey }) => ({ dayKey, value: weights.get(dayKey) ?? null }));
}

const monthOf = ({ dayKey }: TrendPoint) => dayKey.slice(0, 7);

function totalOf(points: TrendPoint[]): number | null {
  const known = points.flatMap(({ value }) => value ?? []);
  return known.length > 0 ? sum(known) : null;
}

/** Each day's total as the card saved it, else the day's figure, where 0 stands for no record. */
export const withTotals = (days: TrendPoint[], totals = new Map<string, number | undefined>()): TrendPoint[] =>
  days.map(({ dayKey, value }) => ({ dayKey, value: totals.get(dayKey) ?? (value || null) }));

/** The sums of the last twelve months, from an unbroken year of days. */
export const buildYearlyScorePoints = (days: TrendPoint[]): TrendPoint[] =>
  [...Map.groupBy(days, monthOf)].slice(-12).map(([dayKey, ofMonth]) => ({ dayKey, value: totalOf(ofMonth) }));

/** Today's stored score is an earlier total of the card, or the ledger's: the card's own takes its place. */
export const withToday = (days: TrendPoint[], toplam: number): TrendPoint[] =>
  days.map((day, index) => (index === days.length - 1 ? { ...day, value: toplam } : day));

/** The days must end with today's total. */
export const allTimeTotal = (days: TrendPoint[]) => Math.round(totalOf(buildYearlyScorePoints(days)) ?? 0);
