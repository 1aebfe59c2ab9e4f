import { setTimeout as pause } from 'node:timers/promises';
import { north } from '../../src/activity/testing.ts';
import { toGoal } from '../../src/activity/walk/walkFigures.ts';
import { getWalkSessionState } from '../../src/core/clients/walkSession.ts';
import { afterAYear, fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';
import type { Page } from '../slowPhone.ts';

const POINTS = 2700;
const POLLS = 8;
const WALK = '[data-screen="YurumeyeBasla"]';

/** Three hours with a point at every poll. */
const aLongWalk = () => ({
  ...getWalkSessionState(),
  startedAt: new Date(Date.now() - POINTS * 4000).toISOString(),
  routePoints: Array.from({ length: POINTS }, (_, i) => north(i * 8, { capturedAt: Date.now() - (POINTS - i) * 4000 })),
  mesafe: POINTS * 8,
  goal: toGoal({}, 'Walk'),
  lastActiveAt: Date.now(),
  plannedRoute: null,
  unsavedEnd: null,
});

/** Replaces the receiver with one that is 8 m further at each read. Runs in the page. */
function walkNorth(from: number): void {
  let latitude = from;
  const granted = async () => 'granted' as const;
  globalThis.velmoraPhone = {
    VelmoraLocation: {
      async getCurrentLocation() {
        latitude += 0.000072;
        return { latitude, longitude: 29, accuracy: 5 };
      },
    },
    permissions: {
      isDefined: () => true,
      check: async () => true,
      request: granted,
      requestMany: async () => ({ ACCESS_FINE_LOCATION: await granted() }),
    },
  };
}

async function busyMs(page: Page): Promise<number> {
  const { metrics } = await page.ask<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
  return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
}

export const measures: Measure[] = [
  {
    what: 'walking: from tap to the walk records of a year',
    atMost: 300,
    unit: 'ms',
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      await page.goTo(url);
      await page.settled();
      const ms = await page.run(fromTapTo, 'Walk Records', '[data-screen="YuruyusKaydi"] dd');
      await page.close();
      return ms;
    },
  },
  {
    what: 'walking: processor time of a position after three hours (median)',
    atMost: 16,
    unit: 'ms',
    runs: 1,
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      await (await page.services(url))('writeJSON', '@yuruyus_aktif_oturum', aLongWalk());
      const source = `(${walkNorth})(${north(POINTS * 8).latitude})`;
      await page.ask('Page.addScriptToEvaluateOnNewDocument', { source });
      await page.goTo(url);
      await page.usable();
      await page.run(fromTapTo, 'Start Walking', 'dialog[open] button');
      for (const answer of [/^(No|Normal Walk)$/, /^Not now$/, /^Resume$/]) {
        await page.until((name) => {
          const button = [...document.querySelectorAll('button')].find((one) => one.textContent.match(name));
          button?.click();
          return button !== undefined;
        }, answer.source);
      }
      await page.until((sign) => document.querySelector(sign)?.textContent.includes('Pause'), WALK);
      await pause(14_000); // the start's jobs and toasts have ended
      await page.ask('Performance.enable', { timeDomain: 'threadTicks' });
      const costs: number[] = [];
      for (let i = 0; i < POLLS; i++) {
        const before = await busyMs(page);
        await pause(4000);
        costs.push((await busyMs(page)) - before);
      }
      await page.close();
      return costs.sort((a, b) => a - b)[POLLS / 2] as number;
    },
  },
];
