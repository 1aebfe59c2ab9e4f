import { afterAYear, fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';

export const measures: Measure[] = [
  {
    what: 'daily calories with a year of records, from tap to figures',
    atMost: 300,
    unit: 'ms',
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      await page.goTo(url);
      await page.settled();
      // The button's text begins with its badge.
      const ms = await page.run(fromTapTo, "🍽️I'm Hungry", '[data-screen="GunlukKalori"] dd');
      await page.close();
      return ms;
    },
  },
];
