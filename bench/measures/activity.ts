/*
 * Measures what a walk costs the phone: how fast the records of a year open, and how much work one
 * new position causes when the route is already three hours long. For the second, an unfinished
 * walk is written into the phone's storage and a false receiver is put into the page before the
 * app loads. The app then resumes that walk, and its work is read second by second. Seconds
 * without a position give the base that is subtracted.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { north } from '../../src/activity/testing.ts';
import { toGoal } from '../../src/activity/walk/walkFigures.ts';
import { getWalkSessionState } from '../../src/core/walk/walkSession.ts';
import { sum } from '../../src/shared/numbers.ts';
import { afterAYear, cardIsThere, fromHome, fromTapTo, HOME_FIGURES, type Measure, median } from '../measuring.ts';
import type { Page } from '../slowPhone.ts';

/**
 * At one point every 4 s, 2,700 points make 10,800 s, which is three hours; at 8 m each the route
 * is 21.6 km long.
 */
const POINTS = 2700;
const POSITIONS = 9;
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

declare global {
  /** How many the page has read. */
  var positions: number;
}

/** Replaces the receiver with one that is 8 m further at each read. Runs in the page. */
function walkNorth(from: number): void {
  let latitude = from;
  globalThis.positions = 0;
  const granted = async () => 'granted' as const;
  globalThis.velmoraPhone = {
    VelmoraLocation: {
      async getCurrentLocation() {
        // A degree of latitude is about 111 km, so this step is about 8 m, the same as between the
        // stored points.
        latitude += 0.000072;
        globalThis.positions += 1;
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

/** Milliseconds that the page has spent on scripts, styles and layout. */
async function workMs(page: Page): Promise<number> {
  // The metrics are running totals in seconds, so one read means little by itself; the caller
  // subtracts two.
  const { metrics } = await page.ask<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics');
  const work = metrics.filter(({ name }) => ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'].includes(name));
  return 1000 * sum(work.map(({ value }) => value));
}

export const measures: Measure[] = [
  fromHome('walking: from tap to the walk records of a year', (page) =>
    page.run(fromTapTo, 'Walk Records', '[data-screen="YuruyusKaydi"] dd'),
  ),
  {
    what: 'walking: scripts and layout for a position after three hours (median)',
    atMost: 16,
    unit: 'ms',
    runs: 1,
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      // The session has to be in storage before the app loads, as the app offers to resume only
      // what it finds there.
      await (await page.services(url))('writeJSON', '@yuruyus_aktif_oturum', aLongWalk());
      // Starts at the latitude where the stored route ends, so the first new position continues it
      // without a leap.
      const source = `(${walkNorth})(${north(POINTS * 8).latitude})`;
      // Runs ahead of the scripts of each document opened from now on, so it must come before
      // goTo.
      await page.ask('Page.addScriptToEvaluateOnNewDocument', { source });
      await page.goTo(url);
      await page.settled();
      await cardIsThere(page, 'Start Walking');
      await page.run(fromTapTo, 'Start Walking', `${WALK} button`);
      // Tried again until the button exists, and clicks it in the same step.
      await page.until(() => {
        const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Resume');
        button?.click();
        return button !== undefined;
      });
      await page.until((sign) => document.querySelector(sign)?.textContent.includes('Pause'), WALK);
      await pause(14_000); // the start's jobs and toasts have ended
      // With threadTicks the durations count processor time of the thread, not time spent waiting
      // for it.
      await page.ask('Performance.enable', { timeDomain: 'threadTicks' });
      // Each second's work, by the positions that came in it: services that run anyway do not count.
      const seconds = { quiet: [] as number[], walked: [] as number[] };
      // The number of seconds watched is open: it goes on until nine of them had a position.
      while (seconds.walked.length < POSITIONS) {
        const before = [await page.run(() => positions), await workMs(page)] as const;
        await pause(1000);
        const work = (await workMs(page)) - before[1];
        // A second in which the counter rose is a walked one, even if more than one position came.
        seconds[(await page.run(() => positions)) > before[0] ? 'walked' : 'quiet'].push(work);
      }
      await page.close();
      // With a median of 20 ms in walked seconds and 6 ms in quiet ones, a position costs 14 ms.
      return median(seconds.walked) - median(seconds.quiet);
    },
  },
];
