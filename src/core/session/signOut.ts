import { silenceDevice } from '../../device/userChange.ts';
import { phone } from '../../phone/index.ts';
import { request } from '../clients/request.ts';
import { syncPendingIfConfigured } from '../sync/syncQueue.ts';
import { getUserToken, removeUserInfo, removeUserToken } from './session.ts';

const PATIENCE_MS = 2000;

/** What comes of the work in two seconds. */
const inPatience = <T>(work: Promise<T> | undefined): Promise<T | undefined> =>
  Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE_MS))]).catch(() => undefined);

/**
 * Every sign-out of the app goes through here. It needs no network and never fails. The user's records stay on the
 * phone; what waits to be sent gets a moment for it, a rating given on the way out above all.
 */
export async function signOut(): Promise<void> {
  const token = await getUserToken();
  const pushToken = token ? inPatience(phone.push?.getToken()) : undefined;
  if (token) await inPatience(syncPendingIfConfigured());
  const body = { pushToken: (await pushToken) || undefined };
  await silenceDevice();
  await removeUserToken();
  await removeUserInfo();
  // The phone has forgotten the session. Nobody waits for the backend to do the same.
  if (token) request('/auth/logout', { method: 'POST', body, token }).catch(tellNotEnded);
}

const tellNotEnded = (error: unknown) => console.warn('[Account] the backend could not end the session:', error);
