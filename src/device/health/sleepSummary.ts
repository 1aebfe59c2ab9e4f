import { isSameBusinessDay } from '../../core/day/businessDay.ts';
import type { DiagnosticSummary, SleepSession } from '../../phone/index.ts';
import { clamp, toAmount } from '../../shared/numbers.ts';
import { countSleepOnce } from './countSleepOnce.ts';
import { toSleepSessions } from './healthAnswers.ts';

/** The latest night of the health store. A nap that ends on the same day counts into it. */
export interface HealthConnectSleepSummary {
  /** With one decimal. */
  sleepHours: number;
  /** 0 to 100; null without any sleep. */
  sleepScore: number | null;
  /** Of all nights that were read. */
  sleepSessionCount: number;
  /** Epoch milliseconds, of the latest session alone. */
  latestSleepStartTime: number | null;
  latestSleepEndTime: number | null;
  latestSleepDurationMinutes: number;
  latestSleepStageCount: number;
  latestSleepCycleCount: number;
  latestSleepAwakeMinutes: number;
  latestSleepLightMinutes: number;
  latestSleepDeepMinutes: number;
  latestSleepRemMinutes: number;
}

export const NO_SLEEP: HealthConnectSleepSummary = {
  sleepHours: 0,
  sleepScore: null,
  sleepSessionCount: 0,
  latestSleepStartTime: null,
  latestSleepEndTime: null,
  latestSleepDurationMinutes: 0,
  latestSleepStageCount: 0,
  latestSleepCycleCount: 0,
  latestSleepAwakeMinutes: 0,
  latestSleepLightMinutes: 0,
  latestSleepDeepMinutes: 0,
  latestSleepRemMinutes: 0,
};

/** Sleep of which only the length is known: eight hours or more earn the most. */
export const estimateSleepScore = (minutes: number) => Math.round(48 + 30 * clamp(minutes / 480, 0, 1));

interface Night {
  minutes: number;
  awake: number;
  deep: number;
  rem: number;
  cycles: number;
}

/** Deep sleep, dreams and whole cycles add to what the length earns, lying awake takes away. */
export function estimateSleepScoreFromStages({ minutes, awake, deep, rem, cycles }: Night): number {
  const share = (part: number) => clamp(part / minutes, 0, 1);
  const score =
    estimateSleepScore(minutes) -
    34 * share(awake) +
    7 * Math.min(share(deep) / 0.2, 1) +
    5 * Math.min(share(rem) / 0.22, 1) +
    1.2 * clamp(cycles, 0, 5);
  return clamp(Math.round(score), 28, 95);
}

const toHours = (minutes: number) => Math.round(minutes / 6) / 10;

/** Sums up the latest night. */
export function summarizeHealthConnectSleepSessions(sessions: SleepSession[]): HealthConnectSleepSummary {
  const known = countSleepOnce(toSleepSessions(sessions)).sort((a, b) => a.endTime - b.endTime);
  const latest = known.at(-1);
  if (!latest) return NO_SLEEP;
  const night = known.filter(({ endTime }) => isSameBusinessDay(endTime, latest.endTime));
  const sum = (partOf: (session: SleepSession) => number) => night.reduce((total, one) => total + partOf(one), 0);
  const minutes = sum((one) => one.durationMinutes);
  const awake = sum((one) => one.awakeMinutes);
  const deep = sum((one) => one.deepMinutes);
  const rem = sum((one) => one.remMinutes);
  const cycles = sum((one) => one.cycleCount);
  return {
    sleepHours: toHours(minutes),
    sleepScore: estimateSleepScoreFromStages({ minutes, awake, deep, rem, cycles }),
    sleepSessionCount: known.length,
    latestSleepStartTime: latest.startTime,
    latestSleepEndTime: latest.endTime,
    latestSleepDurationMinutes: minutes,
    latestSleepStageCount: sum((one) => one.stageCount),
    latestSleepCycleCount: cycles,
    latestSleepAwakeMinutes: awake,
    latestSleepLightMinutes: sum((one) => one.lightMinutes),
    latestSleepDeepMinutes: deep,
    latestSleepRemMinutes: rem,
  };
}

/** The latest night from its sessions; what they leave open comes from the health store's own overview. */
export function resolveHealthConnectLatestSleepSummary(
  sessions: SleepSession[],
  overview?: Partial<DiagnosticSummary> | null,
): HealthConnectSleepSummary {
  const night = summarizeHealthConnectSleepSessions(sessions);
  const told = (field: keyof DiagnosticSummary) => toAmount(overview?.[field]);
  const minutes = told('latestSleepDurationMinutes');
  const [awake, deep, rem] = [
    told('latestSleepAwakeMinutes'),
    told('latestSleepDeepMinutes'),
    told('latestSleepRemMinutes'),
  ];
  const cycles = told('latestSleepCycleCount');
  const toldScore = minutes > 0 ? estimateSleepScoreFromStages({ minutes, awake, deep, rem, cycles }) : null;
  return {
    sleepHours: night.sleepHours || toHours(minutes),
    sleepScore: night.sleepScore ?? toldScore,
    sleepSessionCount: Math.max(night.sleepSessionCount, told('sleepSessions')),
    latestSleepStartTime: night.latestSleepStartTime ?? (told('latestSleepStartTime') || null),
    latestSleepEndTime: night.latestSleepEndTime ?? (told('latestSleepEndTime') || null),
    latestSleepDurationMinutes: night.latestSleepDurationMinutes || minutes,
    latestSleepStageCount: Math.max(night.latestSleepStageCount, told('latestSleepStageCount')),
    latestSleepCycleCount: Math.max(night.latestSleepCycleCount, cycles),
    latestSleepAwakeMinutes: night.latestSleepAwakeMinutes || awake,
    latestSleepLightMinutes: night.latestSleepLightMinutes || told('latestSleepLightMinutes'),
    latestSleepDeepMinutes: night.latestSleepDeepMinutes || deep,
    latestSleepRemMinutes: night.latestSleepRemMinutes || rem,
  };
}
