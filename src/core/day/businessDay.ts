import { asDayKey, type DayKey } from '../../shared/days.ts';

/** A date, a time in epoch milliseconds or a date-time text. */
export type TimeLike = Date | number | string;

const twoDigits = (n: number) => String(n).padStart(2, '0');

/** The local calendar day as YYYY-MM-DD. An unreadable time gives a key that no real day has. */
export const formatLocalDateKey = (date: Date) =>
  `${String(date.getFullYear()).padStart(4, '0')}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}` as DayKey;

/** A day stays that day: as a time it would be midnight in UTC, in America the evening before. */
export const getBusinessDayKey = (time: TimeLike = new Date()) => asDayKey(time) ?? formatLocalDateKey(new Date(time));

/** What a record keeps of its day: the one on which it was made, wherever the phone travels. Old records lack it. */
export interface Dated {
  dayKey?: DayKey;
}

/** The day that a record belongs to, for good. Without a key it is that of its time in the phone's present zone. */
export const getRecordDay = ({ dayKey }: Dated, time: TimeLike) => dayKey || getBusinessDayKey(time);

export function getCurrentBusinessBoundaryStart(time: TimeLike = new Date()): Date {
  const start = new Date(time);
  start.setHours(0, 0, 0, 0);
  return start;
}

/** The next local midnight. By the calendar, not by 24 hours: a day of a clock change has 23 or 25. */
export function getNextBusinessBoundary(time: TimeLike = new Date()): Date {
  const next = getCurrentBusinessBoundaryStart(time);
  next.setDate(next.getDate() + 1);
  next.setHours(0, 0, 0, 0);
  return next;
}

export function isSameBusinessDay(time: TimeLike, reference: TimeLike = new Date()): boolean {
  const day = new Date(time);
  return !Number.isNaN(day.getTime()) && formatLocalDateKey(day) === getBusinessDayKey(reference);
}

/** The date in UTC, by which the water race and the virtual friend count their days. */
export const getUtcDayKey = (time: TimeLike = new Date()) => new Date(time).toISOString().slice(0, 10);
