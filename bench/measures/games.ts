/*
 * Plays each game for ten seconds and reports how long its slower frames take. A fresh visitor
 * goes from the first screen through the home screen and the game centre to the game, and any
 * greeting is closed before the frames are counted. The frame counter is also exported for screens
 * that are driven in another way.
 */
import { firstVisit, fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';

/** Runs in the page: the 95th percentile of the frame times over ten seconds, with a tap every 700 ms. */
export async function slowFrameMs(tapped: string[]): Promise<number> {
  let taps = 0;
  const tapping = setInterval(() => {
    // The names are tapped in turn, round and round. With an empty list the remainder is NaN and
    // the name undefined, so nothing is tapped.
    const name = tapped[taps++ % tapped.length];
    const buttons = [...document.querySelectorAll<HTMLElement>('[data-screen]:not([inert]) button')];
    buttons.find(({ textContent }) => name && textContent.includes(name))?.click();
  }, 700);
  const times: number[] = [];
  // The first frame only starts the clock; each later one adds its distance from the one before.
  let last = await new Promise(requestAnimationFrame);
  for (const end = last + 10_000; last < end; ) {
    const now = await new Promise(requestAnimationFrame);
    times.push(now - last);
    last = now;
  }
  clearInterval(tapping);
  // Of 600 times this takes index 570, so 29 are as slow or slower and one long hitch does not
  // decide the result.
  return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] as number;
}

/** Runs in the page: closes a greeting, if there is one. */
const dismissDialog = () => document.querySelector<HTMLElement>('dialog[open] button')?.click();

export const hasGameCentreCard = () => document.body.textContent.includes('Game Center');

const GAMES = [
  { route: 'AtiDogruBesle', card: '🐴', tapped: ['Carrot', 'OK'] },
  { route: 'VelmoraFriend', card: '🧍', tapped: ['Salad', 'Walking'] },
  { route: 'GidaSepetiOyunu', card: '🧺', tapped: ['Healthy Food', 'Unhealthy Food'] },
  { route: 'SaglikliGidaAlisverisi', card: '🛒', tapped: ['Start Game'] },
];

/**
 * The card's picture finds the tap target in the game centre, and the route names the screen that
 * must follow.
 */
export const measures: Measure[] = GAMES.map(({ route, card, tapped }) => ({
  what: `games: 95 % of the frames of ${route} take at most`,
  atMost: 33,
  unit: 'ms',
  runs: 1,
  // The second of waiting gives a greeting time to appear; one that opened later would stay over
  // the game while its buttons are tapped.
  measure: (place) =>
    firstVisit(place, async (page) => {
      await page.usable();
      await page.run(fromTapTo, 'Start Demo', HOME_FIGURES);
      await page.until(hasGameCentreCard);
      await page.run(fromTapTo, 'Game Center', '[data-screen="OyunMerkezi"] li');
      await page.run(fromTapTo, card, `[data-screen="${route}"] h1`);
      await new Promise((resolve) => setTimeout(resolve, 1000));
      await page.run(dismissDialog);
      return page.run(slowFrameMs, tapped);
    }),
}));
