import type { DiagnosticSummary, SleepSession } from '../../phone/index.ts';
import { toAmount } from '../../shared/numbers.ts';

// The readers of what the phone's health module answers. A field that is missing or of another kind counts as 0.

/** After a failed read only the first two fields are there. */
export type HealthConnectDiagnosticSummary = Pick<DiagnosticSummary, 'status' | 'available'> &
  Partial<DiagnosticSummary>;

export interface HeartRateSample {
  /** Epoch milliseconds. */
  time: number;
  bpm: number;
}

type Fields = Record<string, unknown>;

const toRecords = (answer: unknown): Fields[] =>
  Array.isArray(answer) ? answer.filter((row) => typeof row === 'object' && row !== null) : [];

/** Beats per minute; 0 for what no heart does. */
export function toHeartRate(answer: unknown): number {
  const bpm = Math.round(toAmount(answer));
  return bpm >= 25 && bpm <= 240 ? bpm : 0;
}

/** The samples that can be true, oldest first. */
export const toHeartRateSeries = (answer: unknown): HeartRateSample[] =>
  toRecords(answer)
    .map(({ time, bpm }) => ({ time: toAmount(time), bpm: toHeartRate(bpm) }))
    .filter(({ time, bpm }) => time > 0 && bpm > 0)
    .sort((a, b) => a.time - b.time);

const toSpan = (row: Fields) => ({
  startTime: toAmount(row.startTime),
  endTime: toAmount(row.endTime),
  durationMinutes: toAmount(row.durationMinutes),
});

const isSpan = ({ startTime, endTime, durationMinutes }: ReturnType<typeof toSpan>) =>
  startTime > 0 && endTime > startTime && durationMinutes > 0;

const STAGE_TYPES = ['awake', 'light', 'deep', 'rem'] as const;

/** The sessions that can be true, in the order given. */
export const toSleepSessions = (answer: unknown): SleepSession[] =>
  toRecords(answer)
    .map((session) => ({
      ...toSpan(session),
      stageCount: toAmount(session.stageCount),
      cycleCount: toAmount(session.cycleCount),
      awakeMinutes: toAmount(session.awakeMinutes),
      lightMinutes: toAmount(session.lightMinutes),
      deepMinutes: toAmount(session.deepMinutes),
      remMinutes: toAmount(session.remMinutes),
      stages: toRecords(session.stages)
        .map((stage) => ({
          ...toSpan(stage),
          stageType: STAGE_TYPES.find((type) => type === stage.stageType) ?? ('other' as const),
        }))
        .filter(isSpan),
    }))
    .filter(isSpan);

const FLAGS = [
  'available',
  'stepsGranted',
  'heartGranted',
  'sleepGranted',
  'weightGranted',
  'heightGranted',
  'distanceGranted',
  'caloriesGranted',
  'hydrationGranted',
] as const;
const AMOUNTS = [
  'status',
  'stepsToday',
  'distanceMetersToday',
  'caloriesToday',
  'hydrationMlToday',
  'latestHeartRate',
  'heartSamples',
  'sleepSessions',
  'latestSleepStartTime',
  'latestSleepEndTime',
  'latestSleepDurationMinutes',
  'latestSleepStageCount',
  'latestSleepCycleCount',
  'latestSleepAwakeMinutes',
  'latestSleepLightMinutes',
  'latestSleepDeepMinutes',
  'latestSleepRemMinutes',
  'latestWeightKg',
  'latestHeightCm',
] as const;

export function toDiagnosticSummary(answer: unknown): HealthConnectDiagnosticSummary {
  const [told = {}] = toRecords([answer]);
  return Object.fromEntries([
    ...FLAGS.map((field) => [field, told[field] === true]),
    ...AMOUNTS.map((field) => [field, toAmount(told[field])]),
  ]);
}
