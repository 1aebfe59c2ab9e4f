import { clamp, roundTo } from '../../shared/numbers.ts';

/** Who armed the detector: the user, a walk or the jump game. */
export type DetectionMode = 'manual' | 'activity' | 'jump';

export interface SensitivityConfig {
  /** rad/s */
  gyroSpikeThreshold: number;
  /** m/s², like the next three. */
  candidateAccelThreshold: number;
  impactAccelThreshold: number;
  candidateAccelDeltaThreshold: number;
  downwardGateThreshold: number;
  downwardGateWindowMs: number;
  stillnessRequiredMs: number;
}

type Row = [number, number, number, number, number, number, number];

// Columns in the order of `SensitivityConfig`.
const AT_0: Row = [7.35, 13.15, 15.4, 3.1, 2.7, 940, 820];
const AT_50: Row = [6.4, 12, 14, 2.5, 2.15, 1120, 680];
const AT_100: Row = [5.45, 10.7, 12.7, 1.75, 1.7, 1280, 500];
const JUMP: Row = [8.15, 14.25, 16.5, 3.45, 3.1, 780, 920];

export const DEFAULT_SENSITIVITY = 60;
const PRESETS = new Map<unknown, number>([
  ['low', 22],
  ['medium', 42],
  ['high', 74],
]);

const toConfig = ([gyro, candidate, impact, delta, gate, windowMs, stillMs]: Row): SensitivityConfig => ({
  gyroSpikeThreshold: roundTo(gyro, 2),
  candidateAccelThreshold: roundTo(candidate, 2),
  impactAccelThreshold: roundTo(impact, 2),
  candidateAccelDeltaThreshold: roundTo(delta, 2),
  downwardGateThreshold: roundTo(gate, 2),
  downwardGateWindowMs: Math.round(windowMs),
  stillnessRequiredMs: Math.round(stillMs),
});

const clampSensitivity = (value: number) => clamp(Math.round(value), 0, 100);

/** 0 to 100, from a number, its text or a preset's name; the default for anything else. */
export function normalizeSensitivity(value: unknown): number {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  if (typeof number === 'number' && Number.isFinite(number)) return clampSensitivity(number);
  return PRESETS.get(value) ?? DEFAULT_SENSITIVITY;
}

export const sensitivityBand = (value: number) => (value <= 33 ? 'low' : value <= 66 ? 'medium' : 'high');

const interpolateConfig = (from: Row, to: Row, share: number) =>
  toConfig(from.map((value, i) => value + ((to[i] as number) - value) * share) as Row);

function getSensitivityConfig(sensitivity: number): SensitivityConfig {
  const s = clampSensitivity(sensitivity);
  return s <= 50 ? interpolateConfig(AT_0, AT_50, s / 50) : interpolateConfig(AT_50, AT_100, (s - 50) / 50);
}

export function getRuntimeSensitivityConfig(mode: DetectionMode, sensitivity: number): SensitivityConfig {
  if (mode === 'jump') return toConfig(JUMP);
  const row = getSensitivityConfig(sensitivity);
  if (mode === 'manual') return row;
  // Walking shakes the phone, so everything is a little stricter.
  return toConfig([
    row.gyroSpikeThreshold + 0.18,
    row.candidateAccelThreshold + 0.35,
    row.impactAccelThreshold + 0.45,
    row.candidateAccelDeltaThreshold + 0.12,
    row.downwardGateThreshold + 0.14,
    Math.max(820, row.downwardGateWindowMs - 40),
    Math.min(1150, row.stillnessRequiredMs + 90),
  ]);
}
