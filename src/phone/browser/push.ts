import { withTimeout } from '../../shared/async.ts';
import type { Push } from '../contract.ts';
import { appConfig } from './appConfig.ts';
import { findRegistration, workerRegistration } from './worker.ts';

/** With the push service out of reach the browser never answers. */
const ANSWER_WAIT_MS = 5000;

const toBase64Url = (bytes: ArrayBuffer) =>
  btoa(String.fromCharCode(...new Uint8Array(bytes)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');

async function subscribe(key: string): Promise<string> {
  const manager = (await workerRegistration())?.pushManager;
  const last = await manager?.getSubscription();
  const lastKey = last?.options.applicationServerKey;
  if (lastKey && toBase64Url(lastKey) !== key) await last.unsubscribe(); // the server has a new key pair
  const current = await manager?.subscribe({ userVisibleOnly: true, applicationServerKey: key });
  return current ? JSON.stringify(current) : '';
}

export const push: Pick<Push, 'setAutoInit' | 'getToken' | 'deleteToken'> = {
  async setAutoInit() {}, // a browser subscribes only when asked
  async getToken() {
    const key = appConfig().pushPublicKey;
    if (!key || Notification.permission !== 'granted') return '';
    const token = subscribe(key).catch((error) => {
      console.warn('[Push] No subscription:', error);
      return '';
    });
    return withTimeout(token, ANSWER_WAIT_MS, '');
  },
  async deleteToken() {
    const subscription = await (await findRegistration())?.pushManager.getSubscription();
    await subscription?.unsubscribe();
  },
};
