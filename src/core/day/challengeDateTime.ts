import { formatLocalDateKey } from './businessDay.ts';

// A challenge's start and end are edited as "YYYY-MM-DD HH:mm" in local time.

const HOUR_MS = 3_600_000;

export const padChallengeDatePart = (part: number) => String(part).padStart(2, '0');

export const formatChallengeDateTimeInput = (date: Date) =>
  `${formatLocalDateKey(date)} ${padChallengeDatePart(date.getHours())}:${padChallengeDatePart(date.getMinutes())}`;

export function parseChallengeDateTimeInput(text: string): Date | null {
  const parts = /^(\d{4})-(\d\d)-(\d\d)\s+(\d\d):(\d\d)$/.exec(text.trim());
  if (!parts) return null;
  const [year = 0, month = 1, day, hour, minute] = parts.slice(1).map(Number);
  return new Date(year, month - 1, day, hour, minute);
}

/** Today and the following days, each at noon. */
export const buildChallengeDateOptions = (count = 30, now = new Date()) =>
  Array.from(
    { length: Math.max(1, count) },
    (_, i) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + i, 12),
  );

export function setChallengeDatePart(text: string, day: Date): string {
  const date = parseChallengeDateTimeInput(text) ?? new Date();
  date.setFullYear(day.getFullYear(), day.getMonth(), day.getDate());
  return formatChallengeDateTimeInput(date);
}

export function setChallengeTimePart(text: string, hour: number, minute: number): string {
  const date = parseChallengeDateTimeInput(text) ?? new Date();
  date.setHours(hour, minute, 0, 0);
  return formatChallengeDateTimeInput(date);
}

export interface ChallengePeriod {
  start: string;
  end: string;
}

const hoursAfter = (date: Date, hours: number) =>
  formatChallengeDateTimeInput(new Date(date.getTime() + hours * HOUR_MS));

export const defaultChallengePeriod = (now = new Date()): ChallengePeriod => ({
  start: hoursAfter(now, 1),
  end: hoursAfter(now, 2),
});

/** A start at or past the end moves the end to an hour after it. The texts sort as their times do. */
export function withChallengeStart({ end }: ChallengePeriod, start: string): ChallengePeriod {
  const date = parseChallengeDateTimeInput(start);
  return { start, end: date && end <= start ? hoursAfter(date, 1) : end };
}
