import { formatLocalDateKey, getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { MedicationRecord, RungDoses } from '../../core/records/meddocs/documentTypes.ts';
import { withPlainSigns } from '../../shared/numbers.ts';

export const FREQUENCIES = ['daily', 'weekly', 'everySecondDay', 'asNeeded'] as const;
export type Frequency = (typeof FREQUENCIES)[number];

const LABELS = { daily: 'Gunluk', weekly: 'Haftalik', everySecondDay: 'Gun asiri', asNeeded: 'Gerektikce' };
const DAYS_BETWEEN: Partial<Record<Frequency, number>> = { daily: 1, everySecondDay: 2, weekly: 7 };
/** After a change of the day. A weekly dose may be up to two days late, so five days lie between two of them. */
const FEWEST_DAYS_BETWEEN: Record<number, number> = { 2: 2, 7: 5 };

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
  /** The last dose of the end day. Without it that day has all of its doses. */
  endTime?: string;
  lastRung?: RungDoses;
}

export type ScheduleFields = Pick<
  MedicationRecord,
  | 'kullanimSikligi'
  | 'saatler'
  | 'baslangicTarihi'
  | 'bitisTarihi'
  | 'lastDoseTime'
  | 'weekday'
  | 'lastRung'
  | 'hatirlaticiPlani'
>;

/** The schedule of a medicine, or which of its fields keeps it from having one. */
export function readSchedule(fields: ScheduleFields, now: number): Schedule | 'times' | 'frequency' | 'date' {
  const { kullanimSikligi, saatler, baslangicTarihi, bitisTarihi, lastDoseTime, weekday } = fields;
  if (saatler.length === 0 || !saatMetinleriniDogrula(saatler)) return 'times';
  const frequency = frequencyOf(kullanimSikligi);
  const daysBetween = frequency && DAYS_BETWEEN[frequency];
  if (!daysBetween) return 'frequency';
  const firstDay = baslangicTarihi.trim() ? readDay(baslangicTarihi) : getBusinessDayKey(now);
  const end = bitisTarihi?.trim() ? readDay(bitisTarihi) : undefined;
  if (firstDay === null || end === null) return 'date';
  const start = frequency === 'weekly' && weekday !== undefined ? nextWeekday(firstDay, weekday) : firstDay;
  return {
    times: [...new Set(saatler)].sort(),
    daysBetween,
    start,
    end: end && end < start ? start : end,
    endTime: lastDoseTime,
    lastRung: lastRungOf(fields, now),
  };
}

export const weekdayOf = (day: string) => new Date(day).getUTCDay();

/** The day itself, or the first one after it that is this weekday. */
const nextWeekday = (day: string, weekday: number) => addDays(day, (weekday - weekdayOf(day) + 7) % 7);

export const later = (a: string, b: string) => (a > b ? a : b);
const daysFrom = (a: string, b: string) => (Date.parse(b) - Date.parse(a)) / DAY_MS;

/** What has rung by now, or was called late. */
export function lastRungOf(
  { lastRung, hatirlaticiPlani: plan }: Pick<MedicationRecord, 'lastRung' | 'hatirlaticiPlani'>,
  now: number,
): RungDoses | undefined {
  const planned = [...(plan?.alarmTimes ?? []), plan?.lateDoseAt ?? Infinity].filter((at) => at <= now);
  const latest = planned.filter((at) => Math.max(...planned) - at < DAY_MS);
  // Swedish writes "2027-05-01 08:00:00".
  const clockTime = (at: number) => new Date(at).toLocaleString('sv', { timeZone: plan?.timeZone }).slice(0, 16);
  const rung = [...latest.map(clockTime), ...(lastRung?.times.map((time) => `${lastRung.day} ${time}`) ?? [])].sort();
  const day = rung.at(-1)?.slice(0, 10);
  if (!day) return lastRung;
  return { day, times: [...new Set(rung.filter((at) => at.startsWith(day)).map((at) => at.slice(11)))] };
}

/** The doses from the first to the last day, both included, as distinct ascending epoch ms. */
function dosesOn(schedule: Schedule, firstDay: string, lastDay: string, only = (_day: string, _time: string) => true) {
  const { times, daysBetween, start, end, endTime } = schedule;
  const last = end && end < lastDay ? end : lastDay;
  const doses = new Set<number>();
  let day = addDays(start, Math.ceil(daysFrom(start, later(firstDay, start)) / daysBetween) * daysBetween);
  for (; day <= last; day = addDays(day, daysBetween)) {
    for (const time of times) {
      const isPastEnd = day === end && endTime !== undefined && time > endTime;
      if (!isPastEnd && only(day, time)) doses.add(new Date(`${day}T${time}`).getTime()); // without a zone: local time
    }
  }
  return [...doses].sort((a, b) => a - b);
}

/**
 * The doses that are still to come, up to the last day. None comes twice, although a plan may have been changed or the
 * phone have travelled since it rang, and none too soon after the last one.
 */
export function dosesToCome(schedule: Schedule, now: number, lastDay: string): number[] {
  const { lastRung, daysBetween } = schedule;
  const isDue = (day: string, time: string) => {
    if (!lastRung || day < lastRung.day) return true;
    if (day === lastRung.day) return !lastRung.times.includes(time);
    return daysFrom(lastRung.day, day) >= (FEWEST_DAYS_BETWEEN[daysBetween] ?? 1);
  };
  return dosesOn(schedule, getBusinessDayKey(now), lastDay, isDue).filter((at) => at > now);
}

/** The doses to make alarms for, the last day they cover, and whether there will be more after it. */
export function dosesAhead(schedule: Schedule, now: number) {
  const daysAhead = schedule.end ? DAYS_AHEAD_WITH_END : DAYS_AHEAD_WITHOUT_END;
  const through = addDays(later(getBusinessDayKey(now), schedule.start), daysAhead - 1);
  return { doses: dosesToCome(schedule, now, through), through, goesOn: !schedule.end || schedule.end > through };
}

/**
 * Only a first planning calls a dose late: what has rung since the start was heard, and a second dose can harm. Without
 * an end day only the start day counts: whoever enters a long-term medicine has taken today's dose. A weekly one is
 * never called late: a second dose in a week can be dangerous.
 */
export function findLatestMissedDoseAt(schedule: Schedule, now: number): number | undefined {
  const { daysBetween, start, end, lastRung } = schedule;
  if (daysBetween > 1 || (lastRung && lastRung.day >= start)) return undefined;
  const earliest = now - MISSED_DOSE_WINDOW_MS;
  const lastDay = end ? getBusinessDayKey(now) : start;
  return dosesOn(schedule, getBusinessDayKey(earliest), lastDay).findLast((at) => at >= earliest && at <= now);
}

/** How many doses lie between the start day and now, those of the whole start day included. */
export const dosesSinceStart = (schedule: Schedule, now: number) =>
  dosesOn(schedule, schedule.start, getBusinessDayKey(now)).filter((at) => at <= now).length;

/** The final dose of a course with an end day. */
export const lastDose = (schedule: Schedule) =>
  schedule.end ? dosesOn(schedule, addDays(schedule.end, -schedule.daysBetween), schedule.end).at(-1) : undefined;
