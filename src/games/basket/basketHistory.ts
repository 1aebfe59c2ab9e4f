import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { FoodBasketDailySummary } from '../../core/records/games/gameSessions.ts';
import { sum } from '../../shared/numbers.ts';

export type BasketPeriod = 'weekly' | 'monthly' | 'yearly';

export interface BasketHistoryPoint {
  /** A day, `YYYY-MM-DD`, or a month, `YYYY-MM`. */
  key: string;
  value: number;
}

type Day = Pick<FoodBasketDailySummary, 'dayKey' | 'totalScore'>;

/** The points of the days whose key begins so: a day, a month, or all of them. */
export const pointsOf = (days: Day[], key = '') =>
  sum(days.filter(({ dayKey }) => dayKey.startsWith(key)).map(({ totalScore }) => Math.round(totalScore)));

const BARS = { weekly: 7, monthly: 30, yearly: 12 };

/** The last 7 days, 30 days or 12 months, oldest first. */
export function buildHistoryPoints(days: Day[], period: BasketPeriod, now: Date): BasketHistoryPoint[] {
  const [year, month] = [now.getFullYear(), now.getMonth()];
  return Array.from({ length: BARS[period] }, (_, i) => {
    const back = BARS[period] - 1 - i;
    // At 13:00, so that a daylight-saving change never skips or repeats a date.
    const key =
      period === 'yearly'
        ? getBusinessDayKey(new Date(year, month - back, 1, 13)).slice(0, 7)
        : getBusinessDayKey(new Date(year, month, now.getDate() - back, 13));
    return { key, value: pointsOf(days, key) };
  });
}

export const sumHistoryPoints = (points: BasketHistoryPoint[]) => sum(points.map(({ value }) => value));
