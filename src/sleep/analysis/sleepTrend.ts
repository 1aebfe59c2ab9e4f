import { getBusinessDayKey, getRecordDay } from '../../core/day/businessDay.ts';
import type { SleepDayRecord, SleepSession } from '../../core/records/sleep/sleep.ts';
import { normalizeRecord } from '../../core/records/sleep/sleepDayRules.ts';
import type { DayKey } from '../../shared/days.ts';
import { clamp } from '../../shared/numbers.ts';
import { toSleepHours } from '../../shared/sleepNight.ts';
import { buildSleepStageTimeline, type HealthSleep } from './healthNights.ts';
import { hasData } from './sleepQuality.ts';
import { lastDayKeys } from './sleepStats.ts';

export interface SleepRecords {
  /** Both oldest first. */
  sleepSessions: SleepSession[];
  dayHistory: SleepDayRecord[];
}

const WINDOW_DAYS = 7;
const MAX_SNORE_NIGHTS = 12;

/** For a night of which the phone gives nothing but the hours. */
export const estimateSleepScore = (minutes: number) => Math.round(55 + 45 * clamp(minutes / 480, 0, 1));

const nightOfHours = (hours: number, dayKey: DayKey) =>
  normalizeRecord({
    dayKey,
    durationMinutes: hours * 60,
    sleepHours: toSleepHours(hours * 60),
    sleepScore: estimateSleepScore(hours * 60),
  });

const dayOf = (night: SleepSession) => getRecordDay(night, night.endedAt);

/** The last day with sleep. A nap widens the day's span, so the times are those of the recording that gave the length. */
function findLatestNight({ sleepSessions, dayHistory }: SleepRecords): SleepDayRecord | undefined {
  const day = dayHistory.findLast(hasData);
  const recording = sleepSessions.findLast(
    (night) => dayOf(night) === day?.dayKey && Math.round(night.totalDurationMinutes) === day.durationMinutes,
  );
  return day && recording ? { ...day, startTime: recording.startedAt, endTime: recording.endedAt } : day;
}

export function buildSleepAnalysis(records: SleepRecords, { sessions, deviceHours }: HealthSleep, now: number) {
  const nights = new Map(records.dayHistory.map((day) => [day.dayKey, day]));
  const today = getBusinessDayKey(now);
  if (nights.size === 0 && deviceHours > 0) nights.set(today, nightOfHours(deviceHours, today));
  const latest = findLatestNight(records);
  const week = lastDayKeys(WINDOW_DAYS, now);
  return {
    /** One for each of the last seven days, today last. A night counts for the day on which it ended, as everywhere. */
    trend: week.map((dayKey) => nights.get(dayKey) ?? normalizeRecord({ dayKey })),
    latest,
    stageTimeline: latest ? buildSleepStageTimeline(sessions, latest.dayKey) : [],
    snoreNights: records.sleepSessions.filter((night) => week.includes(dayOf(night))).slice(-MAX_SNORE_NIGHTS),
  };
}
