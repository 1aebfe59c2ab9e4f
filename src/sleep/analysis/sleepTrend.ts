import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { SleepDayRecord, SleepSession } from '../../core/records/sleep/sleep.ts';
import { buildSleepHistoryFromLocalSessions } from '../../core/records/sleep/sleepDayRules.ts';
import { clamp } from '../../shared/numbers.ts';
import {
  buildSleepHistoryFromHealthConnectSessions,
  buildSleepHistoryFromLatestSummary,
  buildSleepStageTimeline,
  type HealthSleep,
} from './healthNights.ts';
import { lastDayKeys } from './sleepStats.ts';

/** One night of the week, under the day on which it began. Figures of 0 were not measured. */
export interface TrendNight {
  dayKey: string;
  startTime: number;
  sleepScore: number;
  durationMinutes: number;
  snoreCount: number;
  totalSnoreMinutes: number;
  avgDb: number;
  peakDb: number;
}

export interface SleepRecords {
  /** Both oldest first. */
  sleepSessions: SleepSession[];
  dayHistory: SleepDayRecord[];
}

const WINDOW_DAYS = 7;
const MAX_SNORE_NIGHTS = 12;

/** For health store nights, by their length alone. */
export const estimateSleepScore = (minutes: number) => Math.round(55 + 45 * clamp(minutes / 480, 0, 1));

const noonOf = (dayKey: string) => new Date(`${dayKey}T12:00`).getTime();

const toNight = (startTime: number, figures: Partial<Omit<TrendNight, 'dayKey' | 'startTime'>> = {}): TrendNight => ({
  dayKey: getBusinessDayKey(startTime),
  startTime,
  sleepScore: figures.sleepScore ?? 0,
  durationMinutes: figures.durationMinutes ?? 0,
  snoreCount: figures.snoreCount ?? 0,
  totalSnoreMinutes: figures.totalSnoreMinutes ?? 0,
  avgDb: figures.avgDb ?? 0,
  peakDb: figures.peakDb ?? 0,
});

const dayToNight = (day: SleepDayRecord) => toNight(day.startTime ?? day.endTime ?? noonOf(day.dayKey), day);

/** Of two sources of one day: the score of the one that began later (`added` on a tie), and the larger figures. */
function mergeNights(held: TrendNight, added: TrendNight): TrendNight {
  const [older, newer] = added.startTime >= held.startTime ? [held, added] : [added, held];
  return {
    ...newer,
    sleepScore: newer.sleepScore || older.sleepScore,
    durationMinutes: Math.max(held.durationMinutes, added.durationMinutes),
    snoreCount: Math.max(held.snoreCount, added.snoreCount),
    totalSnoreMinutes: Math.max(held.totalSnoreMinutes, added.totalSnoreMinutes),
    avgDb: Math.max(held.avgDb, added.avgDb),
    peakDb: Math.max(held.peakDb, added.peakDb),
  };
}

/** A recording decides its day's snore figures, and its score if it has one. The duration is the longest known. */
const withRecording = (held: TrendNight | undefined, recording: SleepSession) =>
  toNight(held?.startTime ?? recording.startedAt, {
    ...recording,
    sleepScore: recording.sleepScore || held?.sleepScore,
    durationMinutes: Math.max(recording.totalDurationMinutes, held?.durationMinutes ?? 0),
  });

/** Every known night by the day of its start. */
function mergeSleepAndSnoreData({ sleepSessions, dayHistory }: SleepRecords, health: HealthSleep, now: number) {
  const fromSessions = buildSleepHistoryFromHealthConnectSessions(health.sessions, '');
  const healthDays = fromSessions.length > 0 ? fromSessions : buildSleepHistoryFromLatestSummary(health.summary, '');
  const estimated = healthDays.map((day) => ({ ...day, sleepScore: estimateSleepScore(day.durationMinutes) }));
  const nights = new Map<string, TrendNight>();
  for (const night of [...dayHistory, ...estimated].map(dayToNight)) {
    nights.set(night.dayKey, mergeNights(nights.get(night.dayKey) ?? night, night));
  }
  for (const recording of sleepSessions) {
    const dayKey = getBusinessDayKey(recording.startedAt);
    nights.set(dayKey, withRecording(nights.get(dayKey), recording));
  }
  if (nights.size === 0 && health.deviceHours > 0) {
    const durationMinutes = health.deviceHours * 60;
    nights.set(
      getBusinessDayKey(now),
      toNight(now, { durationMinutes, sleepScore: estimateSleepScore(durationMinutes) }),
    );
  }
  return nights;
}

/**
 * The night that ended last, with all its figures from one source. Of one day the health store comes first, then a
 * stored day that has stages, then the latest recording.
 */
function findLatestNight({ sleepSessions, dayHistory }: SleepRecords, health: HealthSleep): SleepDayRecord | undefined {
  const stored = dayHistory.findLast((day) => day.durationMinutes > 0 || day.sleepScore > 0);
  const candidates = [
    ...buildSleepHistoryFromLatestSummary(health.summary, ''),
    ...(stored?.stageCount ? [stored] : []),
    ...buildSleepHistoryFromLocalSessions(sleepSessions.slice(-1)),
    ...(stored ? [stored] : []),
  ];
  return candidates.sort((a, b) => b.dayKey.localeCompare(a.dayKey))[0];
}

export function buildSleepAnalysis(records: SleepRecords, health: HealthSleep, now: number) {
  const nights = mergeSleepAndSnoreData(records, health, now);
  const latest = findLatestNight(records, health);
  const weekAgo = now - WINDOW_DAYS * 86_400_000;
  return {
    /** One for each of the last seven days, today last. */
    trend: lastDayKeys(WINDOW_DAYS, now).map((dayKey) => nights.get(dayKey) ?? toNight(noonOf(dayKey))),
    latest,
    stageTimeline: latest ? buildSleepStageTimeline(health.sessions, latest.dayKey) : [],
    snoreNights: records.sleepSessions.filter(({ startedAt }) => startedAt >= weekAgo).slice(-MAX_SNORE_NIGHTS),
  };
}
