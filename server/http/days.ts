import { addDays, type DayKey } from '../../src/shared/days.ts';
import { BoundedCache } from '../boundedCache.ts';

export { addDays };

const MINUTE = 60_000;
/** A phone can also name thousands of offsets such as "+05:31", and each format takes some 25 kB. */
const MOST_ZONES = 300;
const formats = new BoundedCache<string, Intl.DateTimeFormat>(MOST_ZONES);

/** The Swedish form of a date is YYYY-MM-DD. Making a format is slow, so each zone keeps its own. */
function formatOf(zone: string) {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('sv-SE', { timeZone: zone, year: 'numeric', month: '2-digit', day: '2-digit' });
    formats.set(zone, format);
  }
  return format;
}

/** The zone that a phone names, or UTC when it is missing or unknown. */
export function zoneOf(header: unknown): string {
  if (typeof header !== 'string') return 'UTC';
  try {
    const zone = header.toLowerCase(); // one format a zone, however it is spelt
    formatOf(zone);
    return zone;
  } catch {
    return 'UTC';
  }
}

/** The day (YYYY-MM-DD) on which a moment falls in a zone. */
export const dayOf = (time: string | number, zone: string) => formatOf(zone).format(new Date(time)) as DayKey;

/** The phone's time, but never later than now: a time in the future would win over all later saves. */
export const notAhead = (time: string, now: string) => (time > now ? now : time);

/**
 * The day on which a phone's row counts: the one that the row names, which stays when the phone travels. Undefined for an
 * old row without one, and for a day that no zone has at that time.
 */
export function ownDay({ dayKey, time }: { dayKey?: DayKey; time: string }): DayKey | undefined {
  const isNear = dayKey && dayKey >= addDays(time.slice(0, 10), -1) && dayKey <= addDays(time.slice(0, 10), 1);
  return isNear ? dayKey : undefined;
}

/** The times from which and before which a moment falls on the day in the zone. */
export const boundsOfDay = (day: DayKey, zone: string) => ({
  from: startOfDay(day, zone),
  before: startOfDay(addDays(day, 1), zone),
});

/** Found by halving, because a day may begin at 1:00 when the clocks change at midnight. */
function startOfDay(day: DayKey, zone: string) {
  const midnightUtc = Date.parse(day);
  let before = midnightUtc - 15 * 60 * MINUTE; // no zone is further from UTC
  let from = midnightUtc + 15 * 60 * MINUTE;
  while (from - before > MINUTE) {
    const middle = before + Math.floor((from - before) / 2 / MINUTE) * MINUTE;
    if (dayOf(middle, zone) < day) before = middle;
    else from = middle;
  }
  return new Date(from).toISOString();
}
