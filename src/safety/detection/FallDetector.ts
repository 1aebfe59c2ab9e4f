import type { SensitivityConfig } from './thresholds.ts';

export interface Vector {
  x: number;
  y: number;
  z: number;
}

const GRAVITY = 9.81;
/** The gravity estimate keeps this share of itself every 120 ms, whatever the sample rate. */
const GRAVITY_WEIGHT = 0.84;
const GRAVITY_WEIGHT_MS = 120;
/** Time constant of the shock filter: one sharp sample, such as a phone put on a table, stays below the threshold. */
const SHOCK_MS = 45;
const NO_DIRECTION = 0.001;
const CANDIDATE_TIMEOUT_MS = 3200;
const STILL_GYRO = 1.9;
const STILL_ACCEL_DELTA = 1.7;
const POSTURE_BEFORE_MS = 1000;
const MIN_TILT_DEGREES = 30;

const magnitude = ({ x, y, z }: Vector) => Math.hypot(x, y, z);
const dot = (a: Vector, b: Vector) => a.x * b.x + a.y * b.y + a.z * b.z;
const blend = (old: Vector, next: Vector, weight: number): Vector => ({
  x: weight * old.x + (1 - weight) * next.x,
  y: weight * old.y + (1 - weight) * next.y,
  z: weight * old.z + (1 - weight) * next.z,
});

function degreesBetween(a: Vector, b: Vector): number {
  const lengths = magnitude(a) * magnitude(b);
  return lengths === 0 ? 0 : (Math.acos(Math.max(-1, Math.min(1, dot(a, b) / lengths))) * 180) / Math.PI;
}

interface Candidate {
  startedAt: number;
  /** Time of the trigger sample with the largest acceleration. */
  peakAt: number;
  peakAcc: number;
  peakGyro: number;
  peakShock: number;
  gravityBefore: Vector;
  stillSince?: number;
}

export interface DetectorEvent {
  name: 'candidate_started' | 'candidate_timeout' | 'candidate_rejected' | 'fall_confirmed';
  /** The candidate's peaks. */
  acc: number;
  gyro: number;
  candidateMs: number;
  stillnessMs: number;
}

/**
 * Recognises a fall: the phone loses its support, hits something, and comes to rest in another posture.
 * Pure signal processing; each sample brings its time.
 */
export class FallDetector {
  private gyro = 0;
  private shock = 0;
  private acc = GRAVITY;
  /** The gravity estimates of the last second, oldest first. */
  private history: { at: number; gravity: Vector }[] = [];
  private gateAt: number | undefined;
  private candidate: Candidate | undefined;

  addGyroscope(sample: Vector): void {
    const speed = magnitude(sample);
    if (Number.isFinite(speed)) this.gyro = speed;
  }

  /** Updates the filters. Call it for every sample, also while detection is suppressed. */
  addAccelerometer(sample: Vector, now: number, config: SensitivityConfig): void {
    const acc = magnitude(sample);
    if (!Number.isFinite(acc)) return; // one NaN would stay in the filters for good
    const last = this.history.at(-1);
    if (last && now < last.at) {
      // The clock was set back: every remembered time lies in the future.
      this.history = [];
      this.resetCandidate();
    }
    const dt = last ? Math.max(0, now - last.at) : 0;
    const gravity = last ? blend(last.gravity, sample, GRAVITY_WEIGHT ** (dt / GRAVITY_WEIGHT_MS)) : sample;
    const weight = Math.exp(-dt / SHOCK_MS);
    const jolt = Math.hypot(sample.x - gravity.x, sample.y - gravity.y, sample.z - gravity.z);
    this.shock = weight * this.shock + (1 - weight) * jolt;
    this.acc = acc;

    this.history.push({ at: now, gravity });
    while ((this.history[1]?.at ?? now) <= now - POSTURE_BEFORE_MS) this.history.shift();

    const length = magnitude(gravity);
    const downward = length <= NO_DIRECTION ? 0 : GRAVITY - dot(sample, gravity) / length;
    if (downward >= config.downwardGateThreshold) this.gateAt = now;
  }

  /** Judges the sample that was added last. */
  evaluate(now: number, config: SensitivityConfig): DetectorEvent | undefined {
    const [before, latest] = [this.history[0], this.history.at(-1)];
    if (!before || !latest) return undefined;
    const accDelta = Math.abs(this.acc - GRAVITY);
    const wasOpen = this.candidate !== undefined;
    if (this.isTrigger(now, accDelta, config)) this.raisePeaks(now, before.gravity);

    const { candidate } = this;
    if (!candidate) return undefined;
    const event = (name: DetectorEvent['name']): DetectorEvent => ({
      name,
      acc: Math.max(this.acc, candidate.peakAcc),
      gyro: candidate.peakGyro,
      candidateMs: now - candidate.startedAt,
      stillnessMs: now - (candidate.stillSince ?? now),
    });
    if (now - candidate.peakAt > CANDIDATE_TIMEOUT_MS) {
      this.resetCandidate();
      return event('candidate_timeout');
    }

    const isStill = this.gyro <= STILL_GYRO && accDelta <= STILL_ACCEL_DELTA;
    candidate.stillSince = isStill ? (candidate.stillSince ?? now) : undefined;
    if (!wasOpen) return event('candidate_started');
    if (now - (candidate.stillSince ?? now) < config.stillnessRequiredMs) return undefined;

    const isFall =
      Math.min(candidate.peakAcc, candidate.peakShock) >= config.impactAccelThreshold &&
      degreesBetween(latest.gravity, candidate.gravityBefore) >= MIN_TILT_DEGREES;
    this.resetCandidate();
    return event(isFall ? 'fall_confirmed' : 'candidate_rejected');
  }

  resetCandidate(): void {
    this.candidate = undefined;
    this.gateAt = undefined;
  }

  private isTrigger(now: number, accDelta: number, config: SensitivityConfig): boolean {
    if (this.gateAt === undefined || now - this.gateAt > config.downwardGateWindowMs) return false;
    const isSpinning = this.gyro >= config.gyroSpikeThreshold && accDelta >= config.candidateAccelDeltaThreshold;
    return this.acc >= config.candidateAccelThreshold || isSpinning;
  }

  private raisePeaks(now: number, gravityBefore: Vector): void {
    this.candidate ??= { startedAt: now, peakAt: now, peakAcc: 0, peakGyro: 0, peakShock: 0, gravityBefore };
    const { candidate } = this;
    if (this.acc > candidate.peakAcc) {
      candidate.peakAcc = this.acc;
      candidate.peakAt = now;
    }
    candidate.peakGyro = Math.max(candidate.peakGyro, this.gyro);
    candidate.peakShock = Math.max(candidate.peakShock, this.shock);
  }
}
