import { sendRequest } from '../../core/clients/request.ts';
import { getDailyTasks } from '../../core/records/games/dailyTasks.ts';
import { getFoodRecords } from '../../core/records/nutrition/foods.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { LIST_PATHS } from './panelService.ts';

export interface EndpointProbe {
  label: string;
  /** Until the headers came. */
  durationMs: number;
  ok: boolean;
  /** Undefined when no answer came. */
  status?: number;
  /** Of the body, in characters. */
  length: number;
  /** The beginning of a failure's body, or why no answer came. */
  problem: string;
}

const PROBLEM_LENGTH = 80;

function startTimer() {
  const start = performance.now();
  return () => Math.round(performance.now() - start);
}

async function timedEndpointProbe(label: string, path: string): Promise<EndpointProbe> {
  const elapsed = startTimer();
  try {
    const response = await sendRequest(path);
    const { ok, status } = response;
    const durationMs = elapsed();
    const body = await response.text().catch(() => '');
    return { label, durationMs, ok, status, length: body.length, problem: ok ? '' : body.slice(0, PROBLEM_LENGTH) };
  } catch (error) {
    const problem = error instanceof Error ? error.message : String(error);
    return { label, durationMs: elapsed(), ok: false, length: 0, problem };
  }
}

export type SpeedProbeResult = Awaited<ReturnType<typeof runSpeedProbe>>;

/** Times the phone's store and the server apart, to tell which of them is slow. */
export async function runSpeedProbe() {
  const local = startTimer();
  const [user, tasks, foods] = await Promise.all([
    getUserInfo(),
    getDailyTasks().catch(() => []),
    getFoodRecords().catch(() => []),
  ]);
  const localDurationMs = local();
  const total = startTimer();
  const remote = await Promise.all(Object.entries(LIST_PATHS).map(([label, path]) => timedEndpointProbe(label, path)));
  return {
    measuredAt: new Date().toISOString(),
    localDurationMs,
    localDetail: { identity: user.email || user.name || user.id, tasks: tasks.length, foods: foods.length },
    totalRemoteDurationMs: total(),
    remote,
  };
}
