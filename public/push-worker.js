/*
 * The service worker's own part, beside the offline files: shows pushes, and takes a tapped notice to the app.
 * The app hears of both in src/phone/browser/worker.ts.
 */

// Saves go straight to the server, without waking this worker for each, where the browser can do that.
self.addEventListener('install', (event) => {
  event.waitUntil(event.addRoutes?.({ condition: { requestMethod: 'POST' }, source: 'network' }).catch(() => {}));
});

const openPages = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true });

self.addEventListener('push', (event) => {
  event.waitUntil(receive(event.data));
});

async function receive(data) {
  const message = data?.json() ?? {};
  const visible = (await openPages()).find((page) => page.visibilityState === 'visible');
  if (visible) return visible.postMessage({ push: message }); // the app shows and speaks it itself
  const title = message.notification?.title || message.data?.title || 'Velmora';
  const body = message.notification?.body || message.data?.body;
  if (!body) return;
  await self.registration.showNotification(title, {
    body,
    icon: '/icon-192.png',
    badge: '/badge.png',
    data: message.data ?? {},
  });
}

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(event.notification.data ?? {}));
});

async function openApp(userInfo) {
  const [page] = await openPages(); // the one used last
  const shown = page ? await page.focus().catch(() => page) : await self.clients.openWindow('/');
  shown?.postMessage({ opened: userInfo });
}

self.addEventListener('pushsubscriptionchange', (event) => {
  event.waitUntil(tellPages({ subscriptionChanged: true }));
});

async function tellPages(message) {
  for (const page of await openPages()) page.postMessage(message);
}
