import type { Worker } from 'playwright/test';
import { expect, notices, showNoticesInTurn, startDemo, test } from './journey.ts';
import { connectPushService, giveVoice, said } from './pushAndVoice.ts';

const message = {
  notification: { title: 'Velmora Motivation', body: 'A short walk now?' },
  data: { voiceMessage: 'How about a short walk?' },
};

/** What the browser does in the service worker when the user taps a notice. */
async function tapNotice(body: string) {
  const { registration } = globalThis as unknown as { registration: ServiceWorkerRegistration };
  const notification = (await registration.getNotifications()).find((notice) => notice.body === body);
  dispatchEvent(Object.assign(new Event('notificationclick'), { notification, waitUntil() {} }));
}

test('a push is spoken and shown by an open app, spoken again when tapped, and a notice when the app is closed', async ({
  page,
  context,
  server,
}) => {
  await giveVoice(page);
  await page.clock.install({ time: '2026-05-12T15:00:00+03:00' }); // at night nothing is spoken
  await startDemo(page);
  await page.evaluate(async () => void (await navigator.serviceWorker.ready)); // until then a push reaches nobody
  const push = await connectPushService(context, server.url);
  await page.bringToFront();
  await push(message);
  await expect.poll(() => said(page)).toContain('How about a short walk?');
  await expect.poll(() => notices(page)).toContainEqual({ title: 'Velmora Motivation', body: 'A short walk now?' });

  const legalPage = await context.newPage(); // of the same site, but not the app
  await legalPage.goto('/drelma/gizlilik-kvkk.html');
  const [worker] = context.serviceWorkers() as [Worker];
  await worker.evaluate(tapNotice, 'A short walk now?');
  await expect
    .poll(async () => (await said(page)).filter((text) => text === message.data.voiceMessage))
    .toHaveLength(2);

  await page.close();
  await worker.evaluate(showNoticesInTurn);
  await push({ notification: { title: 'Deniz', body: 'accepted your challenge' } });
  await expect.poll(() => notices(worker)).toContainEqual({ title: 'Deniz', body: 'accepted your challenge' });
});
