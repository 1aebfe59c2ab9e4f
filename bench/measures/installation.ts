import { setTimeout as pause } from 'node:timers/promises';
import type { Measure } from '../measuring.ts';
import { startSlowLine } from '../slowLine.ts';

const BREAK_MS = 10_000;

const isInstalled = () =>
  navigator.serviceWorker?.getRegistration().then((found) => found?.active?.state === 'activated');

/** Seconds from the address typed until the app opens without a network. */
const install = (what: string, atMost: number, breaks: number): Measure => ({
  what,
  atMost,
  unit: 's',
  runs: 1,
  async measure({ url, browser }) {
    const line = await startSlowLine(url);
    const phone = await browser.newPhone();
    const page = await phone.openPage();
    const start = performance.now();
    void page.goTo(line.url);
    // The first break hits the app's first code.
    await page.until(() => document.getElementById('root') !== null);
    for (let i = 0; i < breaks; i += 1) {
      await line.cut(BREAK_MS);
      await pause(BREAK_MS);
    }
    // It may take longer than anything that a screen waits for.
    await page.until(isInstalled).catch(() => page.until(isInstalled));
    const seconds = (performance.now() - start) / 1000;
    await phone.close();
    line.close();
    return seconds;
  },
});

export const measures: Measure[] = [
  install('installation at 400 kbit/s with 400 ms delay', 50, 0),
  install('installation there with two breaks of 10 s', 80, 2),
];
