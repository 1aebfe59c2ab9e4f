import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { SleepDayRecord, SleepPeriod } from '../../core/records/sleep/sleep.ts';
import type { DayKey } from '../../shared/days.ts';
import { mean, roundTo } from '../../shared/numbers.ts';

export const PERIOD_DAYS: Record<SleepPeriod, number> = { haftalik: 7, aylik: 30, yillik: 365 };
export const PERIODS = Object.keys(PERIOD_DAYS) as SleepPeriod[];

/** Oldest first, today last. Counted from noon, which also exists on the day of a clock change. */
export function lastDayKeys(days: number, now: number): DayKey[] {
  const today = new Date(now);
  return Array.from({ length: days }, (_, i) =>
    getBusinessDayKey(new Date(today.getFullYear(), today.getMonth(), today.getDate() - (days - 1 - i), 12)),
  );
}

/** The mean of the values that were measured, which a 0 was not. 0 when there are none. */
export const meanOfKnown = (values: number[]) => mean(values.filter((value) => value > 0)) ?? 0;

export const stageMinutesOf = (day: SleepDayRecord) =>
  day.awakeMinutes + day.lightMinutes + day.deepMinutes + day.remMinutes;

export interface SleepRangeStats {
  /** The days with a duration, oldest first. */
  tracked: SleepDayRecord[];
  /** These three are 0 when unknown. */
  averageDurationMinutes: number;
  averageScore: number;
  averageCycles: number;
  /** Over the nights that have stages, which a microphone cannot tell. Null without any. */
  averageDeepMinutes: number | null;
  averageRemMinutes: number | null;
  averageAwakeMinutes: number | null;
}

/** The averages of the last `days` days, today included. */
export function buildRangeStats(records: SleepDayRecord[], days: number, now: number): SleepRangeStats {
  const range = new Set(lastDayKeys(days, now));
  const tracked = records.filter((day) => range.has(day.dayKey) && day.durationMinutes > 0);
  const staged = tracked.filter((day) => stageMinutesOf(day) > 0);
  return {
    tracked,
    averageDurationMinutes: Math.round(meanOfKnown(tracked.map((day) => day.durationMinutes))),
    averageScore: Math.round(meanOfKnown(tracked.map((day) => day.sleepScore))),
    averageCycles: roundTo(meanOfKnown(tracked.map((day) => day.cycleCount)), 1),
    averageDeepMinutes: mean(staged.map((day) => day.deepMinutes)),
    averageRemMinutes: mean(staged.map((day) => day.remMinutes)),
    averageAwakeMinutes: mean(staged.map((day) => day.awakeMinutes)),
  };
}
