import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { normalizeRecord, type SleepDayRecord } from '../../core/records/sleep/sleepDayRules.ts';
import { countSleepOnce } from '../../device/health/countSleepOnce.ts';
import type { HealthConnectSleepSession, HealthConnectSleepSummary } from '../../device/health/healthConnect.ts';
import { estimateSleepScoreFromStages } from '../../device/health/sleepSummary.ts';
import type { DayKey } from '../../shared/days.ts';
import { sum } from '../../shared/numbers.ts';
import { toSleepHours } from '../../shared/sleepNight.ts';

/** What the phone's health store knows about sleep. */
export interface HealthSleep {
  sessions: HealthConnectSleepSession[];
  /** Its latest night. */
  summary: HealthConnectSleepSummary | null;
  /** Last night's hours, asked only when it gives nothing else. */
  deviceHours: number;
}

export const NO_HEALTH_SLEEP: HealthSleep = { sessions: [], summary: null, deviceHours: 0 };

const endOf = ({ startTime, endTime }: HealthConnectSleepSession) => Math.max(startTime, endTime);

/** One record for each day on which sessions ended; the pieces of a night are added up. */
export function buildSleepHistoryFromHealthConnectSessions(
  sessions: HealthConnectSleepSession[],
  userId: string,
): SleepDayRecord[] {
  const slept = countSleepOnce(sessions).filter(
    ({ startTime, durationMinutes }) => startTime > 0 && Math.round(durationMinutes) > 0,
  );
  return [...Map.groupBy(slept, (session) => getBusinessDayKey(endOf(session)))].map(([dayKey, pieces]) => {
    const total = (name: Exclude<keyof HealthConnectSleepSession, 'stages'>, count = pieces.length) =>
      sum(pieces.slice(0, count).map((piece) => Math.round(piece[name])));
    // The formula of the latest night's summary, or a night's score would depend on the day on which it was read.
    const scoreOfFirst = (count: number) =>
      estimateSleepScoreFromStages({
        minutes: total('durationMinutes', count),
        awake: total('awakeMinutes', count),
        deep: total('deepMinutes', count),
        rem: total('remMinutes', count),
        cycles: total('cycleCount', count),
      });
    return normalizeRecord({
      userId,
      dayKey,
      startTime: Math.min(...pieces.map(({ startTime }) => startTime)),
      endTime: Math.max(...pieces.map(endOf)),
      durationMinutes: total('durationMinutes'),
      sleepHours: toSleepHours(total('durationMinutes')),
      // A restless nap does not lower the score that the night before it has earned.
      sleepScore: Math.max(...pieces.map((_, i) => scoreOfFirst(i + 1))),
      sleepSessionCount: pieces.length,
      stageCount: total('stageCount'),
      cycleCount: total('cycleCount'),
      awakeMinutes: total('awakeMinutes'),
      lightMinutes: total('lightMinutes'),
      deepMinutes: total('deepMinutes'),
      remMinutes: total('remMinutes'),
    });
  });
}

function resolveSummaryDurationMinutes(summary: HealthConnectSleepSummary): number {
  const { latestSleepStartTime: start, latestSleepEndTime: end } = summary;
  const spanMinutes = start && end ? Math.max(0, Math.round((end - start) / 60_000)) : 0;
  return summary.latestSleepDurationMinutes || Math.round(summary.sleepHours * 60) || spanMinutes;
}

/** The health store's latest night as one record, or none when it has no time or no length. */
export function buildSleepHistoryFromLatestSummary(
  summary: HealthConnectSleepSummary | null,
  userId: string,
): SleepDayRecord[] {
  const anchor = summary?.latestSleepEndTime || summary?.latestSleepStartTime;
  const minutes = summary && resolveSummaryDurationMinutes(summary);
  if (!anchor || !minutes) return [];
  return [
    normalizeRecord({
      userId,
      dayKey: getBusinessDayKey(anchor),
      startTime: summary.latestSleepStartTime,
      endTime: summary.latestSleepEndTime,
      durationMinutes: minutes,
      sleepHours: toSleepHours(minutes),
      sleepScore: summary.sleepScore,
      sleepSessionCount: 1, // the summary's own count is that of the whole year
      stageCount: summary.latestSleepStageCount,
      cycleCount: summary.latestSleepCycleCount,
      awakeMinutes: summary.latestSleepAwakeMinutes,
      lightMinutes: summary.latestSleepLightMinutes,
      deepMinutes: summary.latestSleepDeepMinutes,
      remMinutes: summary.latestSleepRemMinutes,
    }),
  ];
}

export type SleepStage = HealthConnectSleepSession['stages'][number];

/** The stages of all sessions that ended on this day, in order. */
export const buildSleepStageTimeline = (sessions: HealthConnectSleepSession[], dayKey: DayKey): SleepStage[] =>
  countSleepOnce(sessions)
    .filter((session) => getBusinessDayKey(endOf(session)) === dayKey)
    .flatMap(({ stages }) => stages)
    .filter(({ startTime, endTime, durationMinutes }) => startTime > 0 && endTime > startTime && durationMinutes > 0)
    .sort((a, b) => a.startTime - b.startTime);
