import { endedOrWaiting, type Subscription, untilFetched } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { sameUserSince } from './signOuts.ts';

type Stop = (() => void) | Subscription;

/** Work that belongs to no screen. The app's table of them is `app/shell/jobs.ts`. */
export type Job = { name: string } & (
  | {
      /** "start": when the app starts. "entered": when a user, demo or not, reaches home; stopped at their sign-out. */
      when: 'start' | 'entered';
      afterMs?: number;
      /** May return what stops the job. */
      run: () => unknown;
    }
  | {
      /** "signIn": once the account's session is stored. "signOut": awaited before the session is removed. */
      when: 'signIn' | 'signOut';
      run: (userId: string) => unknown;
    }
);

let table: Job[] = [];

export function registerJobs(jobs: Job[]): void {
  table = jobs;
}

const attempt = <T>(name: string, run: () => Promise<T>) => logErrors(`[Job] ${name} failed:`, run());

/**
 * Runs the sign-in or sign-out jobs side by side. Never rejects. A sign-in job whose code has not arrived follows with
 * the network, and nobody waits for that.
 */
export async function runJobs(when: 'signIn' | 'signOut', userId: string): Promise<void> {
  const isSameUser = sameUserSince();
  const runOne = (job: Job) => {
    if (job.when !== when) return;
    const run = async () => isSameUser() && job.run(userId);
    return attempt(job.name, when === 'signIn' ? () => endedOrWaiting(run) : run);
  };
  await Promise.all(table.map(runOne));
}

function stopJob(result: unknown): void {
  const stop = result as Stop | undefined;
  if (typeof stop === 'function') stop();
  else stop?.remove?.();
}

/**
 * Starts the jobs, each after its delay, and those whose code has not arrived with the network. Returns the function
 * that stops them, also those that are still starting.
 */
export function startJobs(when: 'start' | 'entered'): () => void {
  const stops = table.map((job) => {
    if (job.when !== when) return () => {};
    let started: Promise<unknown> | undefined;
    let isStopped = false;
    const start = () => {
      started = attempt(job.name, () => untilFetched(async () => (isStopped ? undefined : job.run())));
    };
    const timer = job.afterMs ? setTimeout(start, job.afterMs) : void start();
    return () => {
      clearTimeout(timer);
      isStopped = true;
      void started?.then(stopJob);
    };
  });
  return () => {
    for (const stop of stops) stop();
  };
}
