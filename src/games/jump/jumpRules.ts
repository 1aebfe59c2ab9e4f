export const SAMPLE_INTERVAL_MS = 90;
/** After a counted jump, samples are ignored for this long. */
export const COOLDOWN_MS = 350;
const LONGEST_FLIGHT_MS = 1200;
/** Thresholds of the filtered acceleration, in m/s². */
const TAKE_OFF = -1.15;
const LANDING = 1.85;
/** At a landing the phone turns a little: it neither lies still nor spins. In rad/s. */
const GYRO_BAND = { above: 0.15, below: 12 };
const KCAL_PER_JUMP = 0.35;

export interface JumpCounter {
  count: number;
  gravity: number;
  /** The last sample without gravity. */
  filtered: number;
  /** Undefined on a phone without a gyroscope, which counts by acceleration alone. */
  gyro?: number;
  takeOffAt?: number;
  lastJumpAt: number;
}

export const newJumpCounter = (): JumpCounter => ({
  count: 0,
  gravity: 9.8,
  filtered: 0,
  gyro: 0,
  lastJumpAt: -Infinity,
});

export const magnitude = ({ x, y, z }: { x: number; y: number; z: number }) => Math.hypot(x, y, z);

export const jumpCalories = (jumps: number) => Math.round(jumps * KCAL_PER_JUMP);

/** One detector step. A jump is a dip below gravity, followed soon by a spike above it. */
export function handleAccelerometer(before: JumpCounter, acceleration: number, now: number): JumpCounter {
  if (!Number.isFinite(acceleration)) return before;
  const gravity = 0.82 * before.gravity + 0.18 * acceleration;
  const next = { ...before, gravity, filtered: acceleration - gravity };
  const { filtered, takeOffAt, gyro } = next;
  if (Math.abs(now - next.lastJumpAt) < COOLDOWN_MS) return next;
  if (takeOffAt === undefined) return filtered < TAKE_OFF ? { ...next, takeOffAt: now } : next;
  if (now - takeOffAt > LONGEST_FLIGHT_MS) return { ...next, takeOffAt: undefined };
  const isTurning = gyro === undefined || (gyro > GYRO_BAND.above && gyro < GYRO_BAND.below);
  return filtered > LANDING && isTurning
    ? { ...next, count: next.count + 1, takeOffAt: undefined, lastJumpAt: now }
    : next;
}
