import type { Worker } from 'playwright/test';
import { expect, notices, showNoticesInTurn, startDemo, test } from './journey.ts';
import { connectPushService, giveVoice, said } from './pushAndVoice.ts';

const message = {
  notification: { title: 'Velmora Motivation', body: 'A short walk now?' },
  data: { voiceMessage: 'How about a short walk?' },
};

test('a push is spoken and shown by an open app, and shown as a notice when it is not on the screen', async ({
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

  await page.goto('/drelma/gizlilik-kvkk.html'); // a page of the same site, which is not the app
  const [worker] = context.serviceWorkers() as [Worker];
  await worker.evaluate(showNoticesInTurn);
  await push({ notification: { title: 'Deniz', body: 'accepted your challenge' } });
  await expect.poll(() => notices(worker)).toContainEqual({ title: 'Deniz', body: 'accepted your challenge' });
});
