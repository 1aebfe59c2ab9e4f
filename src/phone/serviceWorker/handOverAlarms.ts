import { HANDOVER, plannedAlarms } from '../browser/alarmRules.ts';
import { alarmStore, readAlarms } from '../browser/alarmStore.ts';
import { answerTo } from '../browser/database.ts';
import { textTable } from '../browser/textTable.ts';

// A medicine saved offline rings only if the server learns its times, and the app may be closed before the network is
// back. `device/push/alarmTimes.ts` does the same while the app is open.

interface Server {
  apiUrl?: string;
  pushPublicKey?: string;
}

/** Rejects on a passing fault, so that the browser tries again. Reads the alarms as they are now, not as they were when offline. */
export const handOverAlarms = (registration: ServiceWorkerRegistration): Promise<void> =>
  navigator.locks.request(`velmora:${HANDOVER}`, async () => {
    const token = await textTable.read((rows) => answerTo<string | undefined>(rows.get('user-token')));
    if (!token || Notification.permission !== 'granted') return; // the demo user, or signed out since
    const { apiUrl = '', pushPublicKey }: Server = await (await fetch('/app-config.json')).json();
    const manager = registration.pushManager;
    const subscription =
      (await manager.getSubscription()) ??
      (await manager.subscribe({ userVisibleOnly: true, applicationServerKey: pushPublicKey }));
    const pushToken = JSON.stringify(subscription);
    const table = await alarmStore.read(readAlarms);
    const language = [...table.values()].findLast((alarm) => alarm.language)?.language ?? 'en';
    const post = async (path: string, body: object) => {
      const headers = {
        Authorization: `Bearer ${token}`,
        'Content-Type': 'application/json',
        'Accept-Language': language,
      };
      const { status } = await fetch(apiUrl + path, { method: 'POST', headers, body: JSON.stringify(body) });
      if (status >= 500) throw new Error(`The server answered ${status}`);
      return status;
    };
    const send = () => post('/api/push/alarms', { pushToken, ...plannedAlarms(table) });
    if ((await send()) !== 404) return;
    await post('/api/push/register', { pushToken, platform: 'android' }); // this phone has never been online with it
    await send();
  });
