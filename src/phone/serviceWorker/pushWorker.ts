// The service worker's own part, beside the offline files: shows pushes, rings alarms while the app is closed, and
// takes a tapped notice to the app. `sw.ts` imports it; the app hears of it in `browser/worker.ts`.
import {
  type Alarm,
  type AlarmTable,
  forget,
  HANDOVER,
  isOnTime,
  isPastDose,
  ringsWhileClosed,
  takeDue,
  wordsOf,
} from '../browser/alarmRules.ts';
import { alarmStore, readAlarms, writeAlarms } from '../browser/alarmStore.ts';
import { forTheCoach, noticeOptions } from '../browser/noticeOptions.ts';
import type { FromWorker, PushMessage } from '../browser/worker.ts';
import { handOverAlarms } from './handOverAlarms.ts';

// TypeScript cannot load the types of a worker beside those of a page, so what is used here is declared here.
interface Page {
  url: string;
  visibilityState: string;
  focus(): Promise<Page>;
  postMessage(message: FromWorker): void;
}
interface WorkerEvents {
  install: { addRoutes?(rule: object): Promise<void> };
  push: { data: { json(): PushMessage & { alarm?: number } } | null };
  notificationclick: { notification: Notification };
  pushsubscriptionchange: object;
  sync: { tag: string };
}
declare const self: {
  registration: ServiceWorkerRegistration;
  clients: { matchAll(options: object): Promise<Page[]>; openWindow(url: string): Promise<Page | null> };
  addEventListener(type: string, listener: (event: never) => void): void;
};

/** The worker is kept alive until the handler's work has ended. */
function on<Type extends keyof WorkerEvents>(type: Type, handle: (event: WorkerEvents[Type]) => unknown) {
  self.addEventListener(type, (event: WorkerEvents[Type] & { waitUntil(work: unknown): void }) =>
    event.waitUntil(handle(event)),
  );
}

/** Legal texts and other pages of the server's own open beside the app: they hear nothing. */
const isApp = ({ url }: Page) => /^\/((auth|payment)\/callback)?$/.test(new URL(url).pathname);
const openPages = async () =>
  (await self.clients.matchAll({ type: 'window', includeUncontrolled: true })).filter(isApp);
const visiblePage = async () => (await openPages()).find((page) => page.visibilityState === 'visible');

const changeTable = (change: (table: AlarmTable) => void) =>
  alarmStore.write(async (rows) => {
    const table = await readAlarms(rows);
    change(table);
    writeAlarms(rows, table);
  });

/** Rings all that is due, so a lost push is made good by the next. */
async function ringDue(pushedFor: number): Promise<void> {
  const now = Math.max(Date.now(), pushedFor); // a phone whose clock is behind would find nothing due
  let due: Alarm[] = [];
  try {
    await changeTable((table) => {
      due = takeDue(table, now, ringsWhileClosed);
    });
  } catch (error) {
    console.warn('[Alarms] The table could not be written:', error);
    due = due.filter(({ at }) => at >= pushedFor); // on a full phone older ones stay in the table, and have rung
  }
  const page = await visiblePage();
  await Promise.allSettled(
    due.map(async (alarm) => {
      await self.registration.showNotification(alarm.title, noticeOptions(alarm.title, wordsOf(alarm, now), {}, alarm));
      await changeTable((table) => forget(table, alarm));
      if (isOnTime(alarm, now)) page?.postMessage({ opened: forTheCoach(alarm) });
    }),
  );
  for (const notice of await self.registration.getNotifications()) if (isPastDose(notice, now)) notice.close();
}

async function showPush(message: PushMessage): Promise<void> {
  const page = await visiblePage();
  if (page) return page.postMessage({ push: message }); // the app shows and speaks it itself
  const title = message.notification?.title || message.data?.title || 'Velmora';
  const body = message.notification?.body || message.data?.body;
  if (body) await self.registration.showNotification(title, noticeOptions(title, body, message.data ?? {}));
}

// Saves go straight to the server, without waking this worker for each, where the browser can do that.
on('install', (event) =>
  event.addRoutes?.({ condition: { requestMethod: 'POST' }, source: 'network' }).catch(() => {}),
);

on('push', ({ data }) => {
  const message = data?.json() ?? {};
  return typeof message.alarm === 'number' ? ringDue(message.alarm) : showPush(message);
});

on('notificationclick', async ({ notification }) => {
  notification.close();
  const [page] = await openPages(); // the one used last
  const shown = page ? await page.focus().catch(() => page) : await self.clients.openWindow('/');
  shown?.postMessage({ opened: notification.data ?? {} });
});

on('sync', ({ tag }) => tag === HANDOVER && handOverAlarms(self.registration));

on('pushsubscriptionchange', async () => {
  for (const page of await openPages()) page.postMessage({ subscriptionChanged: true });
});
