import { sleep } from '../shared/async.ts';

/** The time source of the safety services. */
export interface Clock {
  now(): number;
  sleep(ms: number): Promise<void>;
  /** Repeats until the returned function is called, but not while the promise of an earlier tick is pending. */
  every(ms: number, tick: () => unknown): () => void;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  sleep,
  every(ms, tick) {
    let isBusy = false;
    const timer = setInterval(async () => {
      if (isBusy) return;
      isBusy = true;
      try {
        await tick();
      } finally {
        isBusy = false;
      }
    }, ms);
    return () => clearInterval(timer);
  },
};

/** The result of the work, or `fallback` when it fails or times out. */
export const within = <T, F>(clock: Clock, ms: number, fallback: F, work: () => T | Promise<T>): Promise<T | F> =>
  Promise.race([(async () => work())().catch(() => fallback), clock.sleep(ms).then(() => fallback)]);
