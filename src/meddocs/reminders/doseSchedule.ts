import { formatLocalDateKey, getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { withPlainSigns } from '../../shared/numbers.ts';

export const FREQUENCIES = ['daily', 'weekly', 'everySecondDay', 'asNeeded'] as const;
export type Frequency = (typeof FREQUENCIES)[number];

const LABELS = { daily: 'Gunluk', weekly: 'Haftalik', everySecondDay: 'Gun asiri', asNeeded: 'Gerektikce' };
const DAYS_BETWEEN: Partial<Record<Frequency, number>> = { daily: 1, everySecondDay: 2, weekly: 7 };

const DAY_MS = 86_400_000;
export const MISSED_DOSE_WINDOW_MS = 6 * 3_600_000;
const DAYS_AHEAD_WITH_END = 120;
const DAYS_AHEAD_WITHOUT_END = 30;

/** The label that is stored in `kullanimSikligi`. */
export function frequencyLabel(frequency: Frequency | undefined, timesADay: number): string {
  if (!frequency) return '';
  return frequency === 'daily' && timesADay > 0 ? `${LABELS.daily} ${timesADay} kez` : LABELS[frequency];
}

export const frequencyOf = (label: string) => FREQUENCIES.find((one) => label.startsWith(LABELS[one]));

export const saatMetinleriniDogrula = (times: string[]) =>
  times.every((time) => /^([01]\d|2[0-3]):[0-5]\d$/.test(time));

/** Day keys are counted in UTC, where no clock change makes a day shorter. */
export const addDays = (day: string, days: number) =>
  new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10);

/** Reads "2027-05-01" and "01.05.2027". Null for all else: "01/05/2027" is January to some and May to others. */
export function readDay(text: string): string | null {
  const plain = withPlainSigns(text).trim();
  const parts =
    /^(\d{4})-(\d\d?)-(\d\d?)$/.exec(plain)?.slice(1) ?? /^(\d\d?)\.(\d\d?)\.(\d{4})$/.exec(plain)?.slice(1).reverse();
  if (!parts) return null;
  const [year = 0, month = 0, day = 0] = parts.map(Number);
  const date = new Date(year, month - 1, day, 12);
  const exists = year >= 1900 && year < 2200 && date.getMonth() === month - 1 && date.getDate() === day;
  return exists ? formatLocalDateKey(date) : null;
}

export interface Schedule {
  times: string[];
  daysBetween: number;
  start: string;
  end?: string;
}

export type ScheduleFields = Pick<MedicationRecord, 'kullanimSikligi' | 'saatler' | 'baslangicTarihi' | 'bitisTarihi'>;

/** The schedule of a medicine, or which of its fields keeps it from having one. */
export function readSchedule(fields: ScheduleFields, now: number): Schedule | 'times' | 'frequency' | 'date' {
  const { kullanimSikligi, saatler, baslangicTarihi, bitisTarihi } = fields;
  if (saatler.length === 0 || !saatMetinleriniDogrula(saatler)) return 'times';
  const frequency = frequencyOf(kullanimSikligi);
  const daysBetween = frequency && DAYS_BETWEEN[frequency];
  if (!daysBetween) return 'frequency';
  const start = baslangicTarihi.trim() ? readDay(baslangicTarihi) : getBusinessDayKey(now);
  const end = bitisTarihi?.trim() ? readDay(bitisTarihi) : undefined;
  if (start === null || end === null) return 'date';
  return { times: saatler, daysBetween, start, end: end && end < start ? start : end };
}

const later = (a: string, b: string) => (a > b ? a : b);

/** The doses from the first to the last day, both included, as distinct ascending epoch ms. */
function dosesOn({ times, daysBetween, start, end }: Schedule, firstDay: string, lastDay: string): number[] {
  const daysIn = (Date.parse(later(firstDay, start)) - Date.parse(start)) / DAY_MS;
  const last = end && end < lastDay ? end : lastDay;
  const doses = new Set<number>();
  let day = addDays(start, Math.ceil(daysIn / daysBetween) * daysBetween);
  for (; day <= last; day = addDays(day, daysBetween)) {
    for (const time of times) doses.add(new Date(`${day}T${time}`).getTime()); // without a zone: local time
  }
  return [...doses].sort((a, b) => a - b);
}

/** The future doses to make alarms for, leaving out the days up to `plannedThrough`, and the last day they cover. */
export function dosesAhead(schedule: Schedule, now: number, plannedThrough?: string) {
  const today = getBusinessDayKey(now);
  const daysAhead = schedule.end ? DAYS_AHEAD_WITH_END : DAYS_AHEAD_WITHOUT_END;
  const through = addDays(later(today, schedule.start), daysAhead - 1);
  const firstDay = plannedThrough ? later(today, addDays(plannedThrough, 1)) : today;
  return { doses: dosesOn(schedule, firstDay, through).filter((at) => at > now), through };
}

/**
 * Without an end day only the start day counts: whoever edits a long-term medicine has taken today's dose. A weekly one is
 * never called late: its start may be the day of the scan, and a second dose in a week can be dangerous.
 */
export function findLatestMissedDoseAt(schedule: Schedule, now: number): number | undefined {
  if (schedule.daysBetween > 1) return undefined;
  const earliest = now - MISSED_DOSE_WINDOW_MS;
  const lastDay = schedule.end ? getBusinessDayKey(now) : schedule.start;
  return dosesOn(schedule, getBusinessDayKey(earliest), lastDay).findLast((at) => at >= earliest && at <= now);
}

/** The final dose of a course with an end day. */
export const lastDose = (schedule: Schedule) =>
  schedule.end ? dosesOn(schedule, addDays(schedule.end, -schedule.daysBetween), schedule.end).at(-1) : undefined;
