import { phone } from '../../phone/index.ts';
import { logErrors, withTimeout } from '../../shared/async.ts';
import { request } from '../clients/request.ts';
import { resetTo } from '../navigation/routes.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { runJobs } from './jobs.ts';
import { getUserInfo, getUserToken, removeUserInfo, removeUserToken } from './session.ts';
import { noteSignOut, noteUserChange } from './signOuts.ts';

const NETWORK_TIMEOUT_MS = 2000;

const briefly = <T>(work: Promise<T>) => withTimeout(work, NETWORK_TIMEOUT_MS, undefined).catch(() => undefined);

/** Stops everything that runs for this user. The session's keys are left to the caller. */
export async function leaveUser(userId: string): Promise<void> {
  noteSignOut();
  await runJobs('signOut', userId);
}

/**
 * Every sign-out goes through here. It needs no network, never fails, and ends on the first screen with an empty stack.
 * The user's records stay on the phone; the queue gets a moment to be sent, above all a rating given on the way out.
 */
export async function signOut(): Promise<void> {
  const [token, user] = await Promise.all([getUserToken(), getUserInfo()]);
  const pushToken = token && phone.push ? briefly(phone.push.getToken()) : undefined;
  if (token) await briefly(syncPendingIfConfigured());
  const body = { pushToken: (await pushToken) || undefined };
  await leaveUser(user.id);
  await removeUserToken();
  await removeUserInfo();
  resetTo('IlkEkran');
  noteUserChange();
  // The phone has forgotten the session. Nobody waits for the backend to do the same.
  if (token) void logErrors('[Account] logout failed:', request('/auth/logout', { method: 'POST', body, token }));
}
