/*
 * Times the app in a real browser and its server under load, and exports the results as a list of
 * named limits. The browser measures open a phone-sized page with its processor slowed four times,
 * wait for a screen's heading and read the page's own clock. A recorder of long tasks goes into
 * the page before it navigates, and usableAfter later reads what it gathered. Two entries share
 * firstVisit, and each takes one of its two results. The server measure needs no page: it creates
 * an account and a session, and lets a worker thread do the saving.
 */
import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { Browser, Page } from 'playwright';
import { createAccount } from '../server/accounts/accounts.ts';
import { openSession } from '../server/accounts/sessions.ts';
import type { createApp } from '../server/app.ts';

interface Place {
  browser: Browser;
  url: string;
  services: Awaited<ReturnType<typeof createApp>>['services'];
}

/**
 * A limit and the way to its value. The number that measure resolves to must be in the same unit
 * as atMost, since nothing here converts it.
 */
interface Measure {
  what: string;
  atMost: number;
  unit: 's' | 'ms' | 'kB';
  runs?: number;
  measure: (place: Place) => Promise<number>;
}

/**
 * A screen can stay in the document while it is inert, so the selector takes only one that can be
 * used.
 */
const shown = (page: Page, screen: string) => page.locator(`[data-screen="${screen}"]:not([inert])`);

/** A page on a slow phone: a new visitor's, or that of a context which has been here before. */
async function openPhone({ browser }: Place, context = browser.newContext({ viewport: { width: 390, height: 844 } })) {
  const page = await (await context).newPage();
  // The DevTools session belongs to this one page, so the throttling has to be set again for each
  // page opened.
  const devtools = await (await context).newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  // An init script runs before the page's own scripts, so tasks of the very start are recorded
  // too. It must be added before the page navigates.
  await page.addInitScript(() => {
    const tasks: { end: number }[] = [];
    new PerformanceObserver((list) => {
      for (const task of list.getEntries()) tasks.push({ end: task.startTime + task.duration });
    }).observe({ type: 'longtask', buffered: true });
    Object.assign(window, { longTasks: tasks });
  });
  return { page, devtools };
}

/** When the screen can be used: it is there, and no task over 50 ms runs for half a second from then on. */
async function usableAfter(page: Page, screen: string): Promise<number> {
  const place = shown(page, screen).getByRole('heading').first();
  await place.waitFor();
  const drawn = await page.evaluate(() => performance.now());
  return page.evaluate(async (drawnAt) => {
    const { longTasks } = window as unknown as { longTasks: { end: number }[] };
    const paint = performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0;
    // Looks every 50 ms until half a second has been quiet. That half second is waited for but not
    // counted: with the heading seen at 300 ms and the last long task ending at 400 ms, the loop
    // ends after 900 ms and gives 0.4.
    for (;;) {
      const last = Math.max(paint, ...longTasks.map((task) => task.end));
      if (performance.now() - Math.max(last, drawnAt) > 500) return last / 1000;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }, drawn);
}

async function firstVisit(place: Place) {
  const { page, devtools } = await openPhone(place);
  let bytes = 0;
  await devtools.send('Network.enable');
  const scripts = new Set<string>();
  // The response tells the type and the end of loading tells the size, so the request id joins the
  // two events. The encoded length is what came over the network, that is, still compressed.
  devtools.on('Network.responseReceived', ({ requestId, response }) => {
    if (/javascript|css/.test(response.mimeType)) scripts.add(requestId);
  });
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (scripts.has(requestId)) bytes += encodedDataLength;
  });
  await page.goto(place.url);
  await shown(page, 'IlkEkran').getByRole('heading').first().waitFor();
  // Taken before usableAfter, so code that arrives during its wait does not count.
  const kilobytes = bytes / 1000;
  const seconds = await usableAfter(page, 'IlkEkran');
  await page.context().close();
  return { seconds, kilobytes };
}

export const measures: Measure[] = [
  {
    what: 'first visit: first screen usable',
    atMost: 0.6,
    unit: 's',
    measure: async (place) => (await firstVisit(place)).seconds,
  },
  {
    what: 'code fetched before the first screen is there, compressed',
    atMost: 130,
    unit: 'kB',
    runs: 3,
    measure: async (place) => (await firstVisit(place)).kilobytes,
  },
  {
    what: 'opening a screen whose code is there',
    atMost: 100,
    unit: 'ms',
    // Opens the screen once to have its code loaded, goes back, and times only the second opening.
    async measure(place) {
      const { page } = await openPhone(place);
      await page.goto(place.url);
      await page.getByRole('button', { name: 'Start Demo' }).click();
      const home = shown(page, 'AnaSayfaCanliEntegre');
      await home.getByRole('button', { name: 'Next' }).click();
      await shown(page, 'Profil').getByRole('heading').first().waitFor();
      await page.goBack();
      await home.waitFor();
      // The loop below ends at once if a Profil heading is still in the document, so this pause
      // has to outlast the first visit's screen.
      await page.waitForTimeout(700);
      const ms = await page.evaluate(async () => {
        const start = performance.now();
        const next = document.querySelector<HTMLElement>('[data-screen]:not([inert]) nav button:last-child');
        next?.click();
        while (!document.querySelector('[data-screen="Profil"] h1')) await new Promise(requestAnimationFrame);
        // One more frame, so that the one with the heading has been drawn before the clock is
        // read.
        await new Promise(requestAnimationFrame);
        return performance.now() - start;
      });
      await page.context().close();
      return ms;
    },
  },
  {
    what: 'server: one save, median, 50 at once',
    atMost: 10,
    unit: 'ms',
    async measure({ url, services }) {
      const id = await createAccount(services.db, { name: 'Deniz', email: `${Math.random()}@example.com` });
      const token = await openSession(services.db, id);
      // The saving phones get a thread of their own, so their work does not hold up this thread's
      // event loop.
      const phones = new Worker(new URL('./savingPhones.ts', import.meta.url), { workerData: { url, id, token } });
      const [times] = (await once(phones, 'message')) as [number[]];
      // The index is whole only for an even number of times; of 50 it takes the 26th smallest.
      return times.toSorted((a, b) => a - b)[times.length / 2] as number;
    },
  },
];
