/*
 * Measures the fall detection: how fast its screen opens, and how much processor time it takes
 * while it watches. For the second, the phone gets false sensors at rest and a stored switch, so
 * the app starts watching by itself. The load is the difference between two reads of the browser's
 * running totals.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';
import type { Page } from '../slowPhone.ts';

const FALL_SWITCH = '[data-screen="DusmeAlgilama"] [role="switch"]';
const WATCHED_MS = 5000;

/**
 * Makes the phone lie still. The accelerometer includes gravity and so shows 9.81, while the
 * linear acceleration leaves it out and shows 0. Call it before the app opens, so that the app
 * finds the sensors at its start.
 */
export async function giveSensors(page: Page): Promise<void> {
  for (const type of ['accelerometer', 'linear-acceleration', 'gyroscope']) {
    await page.ask('Emulation.setSensorOverrideEnabled', { enabled: true, type, metadata: {} });
    const xyz = { x: 0, y: type === 'accelerometer' ? 9.81 : 0, z: 0 };
    await page.ask('Emulation.setSensorOverrideReadings', { type, reading: { xyz } });
  }
}

/** How many ms of each second the main thread works. */
async function busyPerSecond(page: Page): Promise<number> {
  const read = async () => {
    const { metrics } = await page.ask<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
    // A metric that is missing gives NaN, which carries through to the result instead of passing
    // for no load.
    const value = (wanted: string) => metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN;
    return { busy: value('TaskDuration'), at: value('Timestamp') };
  };
  // Must come before the first read, because the metrics are collected only once enabled;
  // threadTicks makes the durations processor time.
  await page.ask('Performance.enable', { timeDomain: 'threadTicks' });
  const before = await read();
  await pause(WATCHED_MS);
  const after = await read();
  // Divides by the time between the reads as the browser saw it, as that is a little more than the
  // pause. Busy for 0.2 s within 5 s gives 40 ms for each second.
  return (1000 * (after.busy - before.busy)) / (after.at - before.at);
}

export const measures: Measure[] = [
  {
    what: 'fall detection: from tap to its screen',
    atMost: 300,
    unit: 'ms',
    runs: 3,
    // It shows only the last fall, so a year of records makes no difference.
    async measure({ url, browser }) {
      const phone = await browser.newPhone();
      const page = await phone.openPage();
      await page.goTo(url);
      // The body can still be null while the document loads, hence the question mark.
      await page.until(() => document.body?.textContent.includes('Start Demo'));
      await page.run(fromTapTo, 'Start Demo', HOME_FIGURES);
      await page.until(() =>
        [...document.querySelectorAll('[data-screen]:not([inert]) button')].some(({ textContent }) =>
          textContent.startsWith('Fall Detection'),
        ),
      );
      await pause(3000);
      const ms = await page.run(fromTapTo, 'Fall Detection', FALL_SWITCH);
      await phone.close();
      return ms;
    },
  },
  {
    what: 'fall detection: processor time of each second while it watches',
    atMost: 50,
    unit: 'ms',
    runs: 1,
    async measure({ url, browser }) {
      const phone = await browser.newPhone();
      const page = await phone.openPage();
      await giveSensors(page);
      // Written before the app opens, which reads it at its start and turns the detection on
      // without a tap.
      await (await page.services(url))('writeJSON', '@dusme_aktif', 1);
      await page.goTo(url);
      // Proof that the detection runs; without it the measure could end up timing an app that
      // watches nothing.
      await page.until(() => document.body?.textContent.includes('Fall detection is on again'));
      await page.until(() => document.body.textContent.includes('Start Demo'));
      await page.run(fromTapTo, 'Start Demo', HOME_FIGURES); // the first screen is animated
      await pause(10_000); // the jobs of the app's start have ended
      const ms = await busyPerSecond(page);
      await phone.close();
      return ms;
    },
  },
];
