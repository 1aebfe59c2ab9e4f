import { addDays, type DayKey } from '../../../shared/days.ts';
import { toAmount } from '../../../shared/numbers.ts';
import {
  cutToSleepSpan,
  isTryOut,
  MIN_NIGHT_HOURS,
  MIN_NIGHT_MINUTES,
  toSleepHours,
} from '../../../shared/sleepNight.ts';
import { getRecordDay } from '../../day/businessDay.ts';
import type { SleepSession } from './sleepSessions.ts';

const WHOLE_FIGURES = [
  'durationMinutes',
  'sleepScore',
  'sleepSessionCount',
  'stageCount',
  'cycleCount',
  'awakeMinutes',
  'lightMinutes',
  'deepMinutes',
  'remMinutes',
  'snoreCount',
] as const;
const FIGURES = [...WHOLE_FIGURES, 'sleepHours', 'totalSnoreMinutes', 'avgDb', 'peakDb'] as const;
type Figure = (typeof FIGURES)[number];

/** One user's sleep of one day, from all sources. A figure of 0 was not measured. */
export interface SleepDayRecord extends Record<Figure, number> {
  userId: string;
  /** The local day on which the night ended. */
  dayKey: DayKey;
  /** Epoch ms, like the two times. */
  sourceUpdatedAt: number;
  startTime: number | null;
  endTime: number | null;
}

const figuresBy = (value: (name: Figure) => number) =>
  Object.fromEntries(FIGURES.map((name) => [name, value(name)])) as Record<Figure, number>;

/** Epoch ms from a number, its text or a date text. */
function parseTimestamp(value: unknown): number | null {
  const time = Number.isNaN(Number(value)) ? Date.parse(String(value)) : Number(value);
  return new Date(time).getTime() > 0 ? Math.trunc(time) : null;
}

/** Fills in what is missing and drops unknown fields. */
export const normalizeRecord = (given: Partial<Record<keyof SleepDayRecord, unknown>>): SleepDayRecord => ({
  userId: String(given.userId ?? '').trim(),
  dayKey: String(given.dayKey ?? '').trim() as DayKey, // `mergeRecords` drops a record without a day
  sourceUpdatedAt: parseTimestamp(given.sourceUpdatedAt) ?? Date.now(),
  startTime: parseTimestamp(given.startTime),
  endTime: parseTimestamp(given.endTime),
  ...figuresBy((name) => {
    const value = toAmount(given[name]);
    return (WHOLE_FIGURES as readonly string[]).includes(name) ? Math.round(value) : value;
  }),
});

export const getRecordIdentity = ({ userId, dayKey }: SleepDayRecord) => `${userId}:${dayKey}`;

/** `sourceUpdatedAt` is not compared: building a day again is no change. */
export const recordsEqual = (a: SleepDayRecord, b: SleepDayRecord | undefined) =>
  a.startTime === b?.startTime && a.endTime === b.endTime && FIGURES.every((name) => a[name] === b[name]);

const either = (pick: (a: number, b: number) => number, a: number | null, b: number | null) =>
  a && b ? pick(a, b) : (a ?? b);

/** The longest span and the larger of each figure, as on the server. Returns `held` itself when nothing is new. */
function mergeDay(held: SleepDayRecord, added: SleepDayRecord): SleepDayRecord {
  const merged = {
    ...held,
    sourceUpdatedAt: Math.max(held.sourceUpdatedAt, added.sourceUpdatedAt),
    startTime: either(Math.min, held.startTime, added.startTime),
    endTime: either(Math.max, held.endTime, added.endTime),
    ...figuresBy((name) => Math.max(held[name], added[name])),
  };
  return recordsEqual(merged, held) ? held : merged;
}

const neighbours = (dayKey: DayKey) => [addDays(dayKey, -1), addDays(dayKey, 1)];

const endsWithin = ({ endTime }: SleepDayRecord, day: SleepDayRecord) =>
  endTime !== null && (day.startTime ?? Infinity) < endTime && endTime <= (day.endTime ?? 0);

/** A night stays on the day on which it was filed first: read in another time zone, it may seem to end on the next one. */
function onFirstDays(records: SleepDayRecord[]): SleepDayRecord[] {
  const filed = new Map<string, SleepDayRecord>();
  return records.map((record) => {
    const filedOn = (dayKey: DayKey) => filed.get(getRecordIdentity({ ...record, dayKey }));
    const first = [record.dayKey, ...neighbours(record.dayKey)]
      .map(filedOn)
      .find((day) => day && endsWithin(record, day));
    if (!first && !filedOn(record.dayKey)) filed.set(getRecordIdentity(record), record);
    return first && first.dayKey !== record.dayKey ? { ...record, dayKey: first.dayKey } : record;
  });
}

export const MAX_SLEEP_DAYS = 420;

/** One record for each user and day, newest day first. */
export function mergeRecords(...lists: (readonly SleepDayRecord[])[]): SleepDayRecord[] {
  const valid = onFirstDays(lists.flat().filter((day) => day?.userId && /^\d{4}-\d\d-\d\d$/.test(day.dayKey)));
  return [...Map.groupBy(valid, getRecordIdentity).values()]
    .map((versions) => cutToSleepSpan(versions.reduce(mergeDay)))
    .filter((day) => !isTryOut(day))
    .sort((a, b) => (a.dayKey < b.dayKey ? 1 : a.dayKey > b.dayKey ? -1 : 0))
    .slice(0, MAX_SLEEP_DAYS);
}

/** A day's hours from its record and its reading, which need not come from the same phone: the longer one counts. */
export const hoursOfDay = (day: SleepDayRecord | undefined, reading: number) =>
  Math.max(reading >= MIN_NIGHT_HOURS ? reading : 0, day?.sleepHours ?? 0);

export const isWholeNight = ({ totalDurationMinutes }: Pick<SleepSession, 'totalDurationMinutes'>) =>
  totalDurationMinutes >= MIN_NIGHT_MINUTES;

/** Each record belongs to its night's owner. Nights of one day are not added up: the merge keeps the larger figures. */
export const buildSleepHistoryFromLocalSessions = (nights: readonly SleepSession[]): SleepDayRecord[] =>
  nights.filter(isWholeNight).map((night) =>
    normalizeRecord({
      ...night,
      dayKey: getRecordDay(night, night.endedAt),
      startTime: night.startedAt,
      endTime: night.endedAt,
      durationMinutes: night.totalDurationMinutes,
      sleepHours: toSleepHours(night.totalDurationMinutes),
      sleepSessionCount: 1,
    }),
  );
