import { phone } from '../../phone/index.ts';
import { withTimeout } from '../../shared/async.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { toAmount } from '../../shared/numbers.ts';
import { type Reply, request } from '../clients/request.ts';
import { hasConfiguredApiUrl } from '../config/config.ts';
import { getUserToken } from '../session/session.ts';
import { syncPendingIfConfigured } from './syncQueue.ts';

/** True only when the network is known to be connected. */
export async function canUseRemoteData(): Promise<boolean> {
  if (!hasConfiguredApiUrl()) return false;
  try {
    return (await phone.network.isConnected()) === true;
  } catch {
    return false;
  }
}

/**
 * Asks the backend for a record or a list of the user's, after sending what waits, so that it knows every local write.
 * Null means that it could not be asked, which is not the same as an empty list. Never asks for the demo user.
 * With a `body` the request is a POST.
 */
export async function fetchForUser<T>(userId: string, path: string, warning: string, body?: object): Promise<T | null> {
  if (!isAccountId(userId) || !(await canUseRemoteData())) return null;
  await syncPendingIfConfigured().catch(() => {});
  try {
    const token = await getUserToken();
    const reply = await request<T>(path, { token: token ?? undefined, method: body ? 'POST' : 'GET', body });
    if (!reply.ok) throw new Error(`HTTP ${reply.status}`);
    // By now somebody else may have signed in, for whom the phone was cleared of these records.
    return (await getUserToken()) === token ? reply.data : null;
  } catch (error) {
    console.warn(warning, error);
    return null;
  }
}

/** Posts at once, for what only the backend can answer. Null when no answer comes. */
export async function postNow<T>(record: string, action: string, body: object): Promise<Reply<T> | null> {
  if (!hasConfiguredApiUrl()) return null;
  try {
    return await request<T>(endpoint(record, action), { method: 'POST', body });
  } catch (error) {
    console.warn(`[Sync] ${record} ${action} not answered:`, error);
    return null;
  }
}

const READ_TIMEOUT_MS = 2500;

/** The result, or null when the work fails or takes longer than a person should wait. The work itself goes on. */
export const inTime = <T>(work: Promise<T>): Promise<T | null> =>
  withTimeout(work, READ_TIMEOUT_MS, null).catch(() => null);

/** Runs the work once at a time for each user: concurrent callers share the promise. */
export function sharedByUser(work: (userId: string) => Promise<void>): (userId: string) => Promise<void> {
  const running = new Map<string, Promise<void>>();
  return (userId) => {
    const id = userId.trim();
    const run = running.get(id) ?? work(id).finally(() => running.delete(id));
    running.set(id, run);
    return run;
  };
}

/** An address of the record families: `endpoint('walk_history', 'list', { user_id: '7' })`. */
export const endpoint = (record: string, action: string, query: Record<string, string | number> = {}) => {
  const values = Object.entries(query).map(([name, value]) => [name, String(value)]);
  return `/endpoints/${record}.php?${new URLSearchParams([['action', action], ...values])}`;
};

/** One row of a reply, as it comes. */
export type Entry = Record<string, unknown>;

const snakeNames = new Map<string, string>(); // a list asks for the same few names hundreds of times
function inSnakeCase(name: string): string {
  const known = snakeNames.get(name);
  if (known) return known;
  const snake = name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  snakeNames.set(name, snake);
  return snake;
}

/**
 * Reads an entry's fields, which may be named in camel case or in snake case. Of several names the first one counts
 * that says something: neither missing nor empty nor 0.
 */
export function fieldsOf(entry: Entry) {
  const given = (name: string) => entry[name] ?? entry[inSnakeCase(name)];
  const value = (...names: string[]) => names.map(given).find(Boolean);
  const count = (...names: string[]) => toAmount(value(...names));
  return {
    value,
    text: (...names: string[]) => String(value(...names) ?? '').trim(),
    count,
    optionalCount: (name: string) => (given(name) == null ? undefined : count(name)),
  };
}
