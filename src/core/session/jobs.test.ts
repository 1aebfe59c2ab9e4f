import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MissingFile } from '../../phone/index.ts';
import { type Job, registerJobs, runJobs, startJobs } from './jobs.ts';

let hasNetwork: boolean;
let done: string[];

/** A job whose code comes over the network. */
const job = (name: string, when: Job['when']): Job => ({
  name,
  when,
  run: async () => {
    if (!hasNetwork) throw new MissingFile(`/${name}.js`);
    done.push(name);
    return () => done.push(`${name} stopped`);
  },
});

beforeEach(() => {
  vi.useFakeTimers();
  hasNetwork = false;
  done = [];
  registerJobs([job('alarms', 'start'), job('voice', 'entered'), job('wake', 'signIn'), job('silence', 'signOut')]);
});
afterEach(() => vi.useRealTimers());

test('a job whose code is missing runs as soon as it can be fetched, unless it was stopped before', async () => {
  const stopAlarms = startJobs('start');
  const stopVoice = startJobs('entered');
  await runJobs('signIn', '7'); // nobody waits for the network
  await runJobs('signOut', '7');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(done).toEqual([]);

  stopVoice();
  hasNetwork = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(done.sort()).toEqual(['alarms', 'wake']); // a late sign-out job would silence the next user
  stopAlarms();
  await vi.advanceTimersByTimeAsync(0);
  expect(done).toContain('alarms stopped');
});
