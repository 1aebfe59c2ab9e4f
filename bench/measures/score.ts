/*
 * Times three screens with personal figures, each opened by a tap on its card in the list that
 * Next leads to from the home screen.
 */
import { cardIsThere, fromHome, fromTapTo, type Measure } from '../measuring.ts';

const HUB_CARDS = '[data-screen="Profil"]:not([inert]) li';

/**
 * Only the last tap is timed. The sign is what must be drawn at the end: a figure, unless the
 * entry names something else.
 */
const fromHub = (what: string, card: string, route: string, sign = 'dd'): Measure =>
  fromHome(`${what} with a year of records, from tap to figures`, async (page) => {
    await page.run(fromTapTo, 'Next', HUB_CARDS);
    await cardIsThere(page, 'Rate Velmora');
    return page.run(fromTapTo, card, `[data-screen="${route}"]:not([inert]) ${sign}`);
  });

export const measures = [
  fromHub('score card', 'Velmora Score', 'ProfilVelmoraScore'),
  fromHub('recovery index', 'My VIE', 'VieEkrani'),
  fromHub('profile details', 'Details', 'ProfilDetaylari', '[aria-label="Daily Calories"]'),
];
