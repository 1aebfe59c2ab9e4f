import { request } from '../../core/clients/request.ts';
import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { getUserInfo, getUserToken } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { isAccountEmail, isAccountId } from '../../shared/demoUser.ts';

declare module '../../phone/contract.ts' {
  interface AppEvents {
    /** The push token that the server has just accepted. */
    ve_push_registered: string;
  }
}

const INSTALLATION_ID = 've-push-installation-id';

/** A sign-out has given the phone's push token up; the session's own keys may outlast it by a moment. */
let endedSession: string | null = null;

/** This installation's own id, made once; empty when it can neither be read nor stored. */
export async function getPushInstallationId(): Promise<string> {
  try {
    const stored = (await phone.store.get(INSTALLATION_ID))?.trim();
    if (stored) return stored;
    const id = (await phone.device.uniqueId()).trim() || `fallback-${Date.now()}`;
    await phone.store.set(INSTALLATION_ID, id);
    return id;
  } catch (error) {
    console.warn('[Push] installation id:', error);
    return '';
  }
}

/** By which the server tells this phone from the user's others. */
export async function getDeviceName(): Promise<string> {
  const installation = await getPushInstallationId();
  return installation ? `android-device:${installation}` : 'android-device';
}

/** Who is to get the pushes: only somebody who is signed in. */
async function findRecipient(userId?: string): Promise<{ id: string; session: string } | null> {
  const [user, session] = await Promise.all([getUserInfo(), getUserToken()]);
  const id = isAccountId(userId) ? String(userId).trim() : user.id;
  if (!session || !isAccountId(id) || !isAccountEmail(user.email)) return null;
  return { id, session };
}

async function askForToken(): Promise<string> {
  const { push } = phone;
  if (!push) return '';
  await push.setAutoInit(true).catch((error) => console.warn('[Push] setAutoInit:', error));
  return (await push.getToken()).trim();
}

/**
 * Tells the backend where this phone's pushes go, and returns the token. Null when nothing was registered; never fails.
 * Wait for it nowhere: an unreachable push service takes its time.
 */
export async function registerCurrentUserPushToken(userId?: string): Promise<string | null> {
  if (!hasConfiguredApiUrl()) {
    console.warn('[Push] API_URL bos, push token kaydi atlandi.');
    return null;
  }
  const recipient = await findRecipient(userId);
  if (!recipient) {
    console.debug('[Push] userId bulunamadi, push token kaydi atlandi.');
    return null;
  }
  try {
    const pushToken = await askForToken();
    if (!pushToken) return null;
    const session = await getUserToken(); // the answer can take seconds
    const isSignedOut = !session || session === endedSession;
    if (isSignedOut) await giveUpPushToken();
    if (isSignedOut || session !== recipient.session) return null;
    const deviceName = await getDeviceName();
    const reply = await request('/api/push/register', {
      method: 'POST',
      body: { userId: recipient.id, pushToken, platform: 'android', appBuild: phone.device.appVersion(), deviceName },
    });
    if (reply.ok && reply.data !== null) {
      console.debug("[Push] Token backend'e kaydedildi:", recipient.id, deviceName);
      phone.events.emit('ve_push_registered', pushToken);
      return pushToken;
    }
    console.warn('[Push] /api/push/register hatali dondu:', reply.status, JSON.stringify(reply.data).slice(0, 300));
  } catch (error) {
    console.warn('[Push] /api/push/register istegi basarisiz:', error);
  }
  return null;
}

/** The phone gets no more pushes until somebody signs in again. Needs no network. */
export async function giveUpPushToken(): Promise<void> {
  endedSession = (await getUserToken()) ?? endedSession;
  await phone.push?.deleteToken().catch((error) => console.warn('[Push] token not given up:', error));
}
