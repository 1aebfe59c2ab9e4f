import { ask } from '../../phone/ask.ts';
import { phone } from '../../phone/index.ts';
import { logErrors, withTimeout } from '../../shared/async.ts';
import { DEMO_LOCAL_STORAGE_USER_ID } from '../../shared/demoUser.ts';
import { request } from '../clients/request.ts';
import { i18n } from '../i18n/i18n.ts';
import { resetTo } from '../navigation/routes.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { runJobs } from './jobs.ts';
import { TAKE_OVER, takesOver } from './purge.ts';
import { clearAllStorage, getUserInfo, getUserToken } from './session.ts';
import { noteSignOut, noteUserChange } from './signOuts.ts';

const NETWORK_TIMEOUT_MS = 2000;

const briefly = <T>(work: Promise<T>) => withTimeout(work, NETWORK_TIMEOUT_MS, undefined).catch(() => undefined);

/** The phone has the only copy of a deleted account's records. Whoever leaves them says what becomes of them. */
async function askAboutOnlyCopy(): Promise<void> {
  const { t } = i18n;
  const isUnwanted = await ask(t('app.session.onlyCopyTitle'), t('app.session.onlyCopyBody'), [
    { text: t('app.session.keepInDemo'), style: 'cancel' },
    { text: t('app.session.clearRecords'), style: 'destructive', value: true },
  ]);
  if (isUnwanted) await phone.store.remove(TAKE_OVER);
}

/**
 * Stops everything that runs for this user, and removes the session from the phone. `asks` is false when somebody else
 * takes over: only the owner of a deleted account's records may clear them.
 */
export async function leaveUser(userId: string, asks = true): Promise<void> {
  noteSignOut();
  await runJobs('signOut', userId);
  const isOnlyCopy = await takesOver(userId, DEMO_LOCAL_STORAGE_USER_ID).catch(() => false);
  if (asks && isOnlyCopy) await askAboutOnlyCopy();
  await clearAllStorage();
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
  resetTo('IlkEkran');
  noteUserChange();
  // The phone has forgotten the session. Nobody waits for the backend to do the same.
  if (token) void logErrors('[Account] logout failed:', request('/auth/logout', { method: 'POST', body, token }));
}
