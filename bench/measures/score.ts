import { afterAYear, fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';

const HUB_CARDS = '[data-screen="Profil"]:not([inert]) li';

const fromHub = (what: string, card: string, route: string, sign = 'dd'): Measure => ({
  what: `${what} with a year of records, from tap to figures`,
  atMost: 300,
  unit: 'ms',
  prepare: (place) => afterAYear(place, false),
  async measure({ url }, { phone }) {
    const page = await phone.openPage(HOME_FIGURES);
    await page.goTo(url);
    await page.settled();
    await page.run(fromTapTo, 'Next', HUB_CARDS);
    await page.until((text) => document.body.textContent.includes(text), 'Rate Velmora');
    const ms = await page.run(fromTapTo, card, `[data-screen="${route}"]:not([inert]) ${sign}`);
    await page.close();
    return ms;
  },
});

export const measures = [
  fromHub('score card', 'Velmora Score', 'ProfilVelmoraScore'),
  fromHub('recovery index', 'My VIE', 'VieEkrani'),
  fromHub('profile details', 'Details', 'ProfilDetaylari', '[aria-label="Daily Calories"]'),
];
