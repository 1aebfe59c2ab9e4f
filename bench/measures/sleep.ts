/*
 * Measures what a year of nights and one long recording cost. The first measure opens two screens
 * on a phone whose storage was filled beforehand, while the other two run the sound engine in this
 * Node process, without a browser. Those two each play a whole night of their own and compare its
 * last hour with its first, so they catch work or memory that piles up rather than the cost of an
 * hour as such.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { buildSleepHistoryFromLocalSessions } from '../../src/core/records/sleep/sleepDayRules.ts';
import { aNight } from '../../src/core/records/sleep/testing.ts';
import { startSession } from '../../src/sleep/recording/sleepEngine.ts';
import { decodeChunk } from '../../src/sleep/recording/soundLevel.ts';
import { aSound, chunksOf, toBase64 } from '../../src/sleep/recording/testing.ts';
import { afterAYear, fromHome, fromTapTo, type Measure, type Place } from '../measuring.ts';

const DAY_MS = 86_400_000;
/**
 * One chunk stands for 100 ms, which is why chunk i is added at i * 100 below.
 */
const CHUNKS_PER_HOUR = 36_000;

async function afterAYearOfNights(place: Place) {
  const used = await afterAYear(place, false);
  const userId = used.member.id;
  const nights = Array.from({ length: 365 }, (_, i) =>
    aNight(Date.now() - (i + 1) * DAY_MS, 380 + (i % 90), { userId, syncStatus: 'synced' }),
  );
  const page = await used.phone.openPage();
  const call = await page.services(place.url);
  // Only the newest 180 nights are stored as sessions; the day history is built from all 365.
  await call('writeJSON', 'VE_SLEEP_SESSIONS', nights.slice(0, 180));
  await call('writeJSON', 'VE_SLEEP_DAY_HISTORY', buildSleepHistoryFromLocalSessions(nights));
  await page.close();
  return used;
}

/** Plays eight hours, snoring for one minute in five, and measures each hour. */
function playEightHours() {
  // The flag reaches only contexts made after it, so gc is fetched from a new one.
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc');
  const chunks = [...chunksOf(aSound(60)), ...chunksOf(aSound(240, { amplitude: 0 }))].map(toBase64);
  const engine = startSession(0);
  return Array.from({ length: 8 }, (_, hour) => {
    const before = process.cpuUsage();
    for (let i = hour * CHUNKS_PER_HOUR; i < (hour + 1) * CHUNKS_PER_HOUR; i++) {
      engine.addChunk(decodeChunk(chunks[i % chunks.length] as string), i * 100);
      if (i % 10 === 0) engine.getSessionSummary(i * 100);
    }
    // Read before the forced collection, whose time would otherwise count; cpuUsage gives
    // microseconds.
    const ms = process.cpuUsage(before).user / 1000;
    collectGarbage();
    return { ms, kB: process.memoryUsage().heapUsed / 1000 };
  });
}

function growthOverNight(figure: 'ms' | 'kB'): number {
  const hours = playEightHours().map((hour) => hour[figure]);
  // Hours of 120 and 150 give 30; a figure that fell gives 0.
  return Math.max(0, (hours.at(-1) as number) - (hours[0] as number));
}

export const measures: Measure[] = [
  fromHome(
    'sleep: the slower of analysis and yearly statistics with a year of nights',
    async (page) => {
      const analysis = await page.run(fromTapTo, 'Sleep Analysis', '[data-screen="UykuAnalizEkrani"] dd');
      await new Promise((resolve) => setTimeout(resolve, 2000));
      const year = await page.run(fromTapTo, 'Yearly Detail', '[data-screen="UykuIstatistikDetayEkrani"] dd');
      return Math.max(analysis, year);
    },
    { runs: 1, prepare: afterAYearOfNights },
  ),
  {
    what: 'sleep: what the eighth hour of sound costs more than the first',
    atMost: 200,
    unit: 'ms',
    runs: 1,
    measure: async () => growthOverNight('ms'),
  },
  {
    what: 'sleep: memory gained from the first hour of sound to the eighth',
    atMost: 200,
    unit: 'kB',
    runs: 1,
    measure: async () => growthOverNight('kB'),
  },
];
