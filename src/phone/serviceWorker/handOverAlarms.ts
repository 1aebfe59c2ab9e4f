import { withTimeout } from '../../shared/async.ts';
import { HANDOVER, plannedAlarms } from '../browser/alarmRules.ts';
import { alarmStore, readAlarms } from '../browser/alarmStore.ts';
import { answerTo } from '../browser/database.ts';
import { otherTabs } from '../browser/otherTabs.ts';
import { removeTexts, writeTexts } from '../browser/storedTexts.ts';
import { openTextTable } from '../browser/textTable.ts';

// A medicine saved offline rings only if the server learns its times, and the app may be closed before the network is
// back. `device/push/alarmTimes.ts` does the same while the app is open.

const ANSWER_WAIT_MS = 10_000;
const texts = openTextTable();

interface Server {
  apiUrl?: string;
  pushPublicKey?: string;
}

async function findServer(): Promise<Server> {
  const response = await fetch('/app-config.json', { signal: AbortSignal.timeout(ANSWER_WAIT_MS) });
  return response.json();
}

async function subscribe(manager: PushManager, applicationServerKey?: string): Promise<string> {
  const last = await manager.getSubscription();
  if (last) return JSON.stringify(last);
  const asked = manager.subscribe({ userVisibleOnly: true, applicationServerKey });
  const subscription = await withTimeout(asked, ANSWER_WAIT_MS, null); // an unreachable push service never answers
  if (!subscription) throw new Error('No subscription');
  return JSON.stringify(subscription);
}

/** As a page does at this answer (`core/session`): the next one may be opened offline, by whoever has found the phone. */
async function closeSession(refused: string): Promise<void> {
  await texts.write(async (rows) => {
    const [token, userId] = await Promise.all(['user-token', 'userId'].map((key) => answerTo<string>(rows.get(key))));
    if (token !== refused || !userId) return;
    writeTexts(rows, [['ve_session_closed', userId]]);
    removeTexts(rows, ['user-token', 'userToken']);
  });
  otherTabs.tell();
}

/** Sends the alarms as they are by now. Rejects on a passing fault, so that the browser tries again. */
async function handOver(registration: ServiceWorkerRegistration): Promise<void> {
  const token = await texts.read((rows) => answerTo<string | undefined>(rows.get('user-token')));
  if (!token || Notification.permission !== 'granted') return; // the demo user, or signed out since
  const { apiUrl = '', pushPublicKey } = await findServer();
  const pushToken = await subscribe(registration.pushManager, pushPublicKey);
  const table = await alarmStore.read(readAlarms);
  const language = [...table.values()].findLast((alarm) => alarm.language)?.language ?? 'en';
  const post = async (path: string, body: object) => {
    const response = await fetch(apiUrl + path, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${token}`,
        'Content-Type': 'application/json',
        'Accept-Language': language,
      },
      body: JSON.stringify({ pushToken, ...body }),
      signal: AbortSignal.timeout(ANSWER_WAIT_MS),
    });
    const { status } = response;
    if (status >= 500) throw new Error(`The server answered ${status}`);
    if (status === 401 && (await response.json()).reason === 'new_password') await closeSession(token);
    return status;
  };
  if ((await post('/api/push/alarms', plannedAlarms(table))) !== 404) return;
  await post('/api/push/register', { platform: 'android' }); // the server has not met this subscription yet
  await post('/api/push/alarms', plannedAlarms(table));
}

/** In turn with the pages, so that an old list never follows a new one. */
export const handOverAlarms = (registration: ServiceWorkerRegistration): Promise<void> =>
  navigator.locks.request(`velmora:${HANDOVER}`, () => handOver(registration));
