import type { BrowserContext, Worker } from 'playwright/test';
import { expect, notices, showNoticesInTurn, startDemo, test } from './journey.ts';

/** Answers what hands a message to the app's service worker, as the push service would. */
async function connectPushService(context: BrowserContext, origin: string) {
  const anyPage = await context.newPage();
  const devtools = await context.newCDPSession(anyPage);
  const registered = new Promise<string>((resolve) => {
    devtools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      if (registrations[0]) resolve(registrations[0].registrationId);
    });
  });
  await devtools.send('ServiceWorker.enable');
  const registrationId = await registered;
  return (message: object) =>
    devtools.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data: JSON.stringify(message) });
}

const message = {
  notification: { title: 'Velmora Motivation', body: 'A short walk now?' },
  data: { voiceMessage: 'How about a short walk?' },
};

test('a push is spoken and shown by an open app, and shown as a notice when it is not on the screen', async ({
  page,
  context,
  server,
}) => {
  // The browser of the tests has no voice: this one notes what it is given to say.
  await page.addInitScript(() => {
    const said: string[] = [];
    const finished: ((id: number) => void)[] = [];
    Object.assign(window, { said });
    window.velmoraPhone = {
      speech: {
        ready: async () => {},
        setDucking: async () => {},
        setDefaultLanguage: async () => {},
        setDefaultRate: async () => {},
        setDefaultVoice: async () => {},
        voices: async () => [],
        speak: async (text) => {
          const id = said.push(text);
          setTimeout(() => {
            for (const tell of finished) tell(id);
          }, 10);
          return id;
        },
        stop: async () => {},
        on: (event, listener) => {
          if (event === 'finish') finished.push(listener);
          return { remove: () => {} };
        },
      },
    };
  });
  await page.clock.install({ time: '2026-05-12T15:00:00+03:00' }); // at night nothing is spoken
  await startDemo(page);
  await page.evaluate(async () => void (await navigator.serviceWorker.ready)); // until then a push reaches nobody
  const push = await connectPushService(context, server.url);
  await page.bringToFront();
  await push(message);
  const said = () => page.evaluate(() => (window as unknown as { said: string[] }).said);
  await expect.poll(said).toContain('How about a short walk?');
  await expect.poll(() => notices(page)).toContainEqual({ title: 'Velmora Motivation', body: 'A short walk now?' });

  await page.close();
  const [worker] = context.serviceWorkers() as [Worker];
  await worker.evaluate(showNoticesInTurn);
  await push({ notification: { title: 'Deniz', body: 'accepted your challenge' } });
  await expect.poll(() => notices(worker)).toContainEqual({ title: 'Deniz', body: 'accepted your challenge' });
});
