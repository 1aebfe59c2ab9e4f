/**
 * A day by which the user's records count, such as `2026-03-25`. `core/day` makes it of a time, `asDayKey` of a text from
 * outside. A UTC date is a mere string: in Istanbul it is yesterday's until 3:00.
 */
export type DayKey = `20${number}-${number}-${number}`;

/** The day that a stored or received text names; undefined when it is none. */
export const asDayKey = (text: unknown) =>
  typeof text === 'string' && /^\d{4}-\d\d-\d\d$/.test(text) ? (text as DayKey) : undefined;

const DAY_MS = 86_400_000;

/** The day so many days later. Counted in UTC, where no clock change makes a day shorter. */
export function addDays(day: DayKey, days: number): DayKey;
export function addDays(day: string, days: number): string;
export function addDays(day: string, days: number): string {
  return new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);
}
