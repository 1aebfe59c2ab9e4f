import { sleep } from '../shared/async.ts';

/** The time source of the safety services. */
export interface Clock {
  now(): number;
  sleep(ms: number): Promise<void>;
  /** Repeats until the returned function is called. */
  every(ms: number, tick: () => void): () => void;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  sleep,
  every(ms, tick) {
    const timer = setInterval(tick, ms);
    return () => clearInterval(timer);
  },
};

/** The result of the work, or `fallback` when it fails or times out. */
export const within = <T, F>(clock: Clock, ms: number, fallback: F, work: () => T | Promise<T>): Promise<T | F> =>
  Promise.race([(async () => work())().catch(() => fallback), clock.sleep(ms).then(() => fallback)]);
