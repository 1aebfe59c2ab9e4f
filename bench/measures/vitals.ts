import { afterAYear, fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';

const WEIGHT_FIGURES = '[data-screen="VucutHedef"]:not([inert]) dd';

export const measures: Measure[] = [
  {
    what: 'weight screen with a year of weighings, from tap to figures',
    atMost: 300,
    unit: 'ms',
    prepare: (place) => afterAYear(place, false),
    async measure({ url }, { phone }) {
      const page = await phone.openPage(HOME_FIGURES);
      await page.goTo(url);
      await page.settled();
      await page.until((title) => document.body.textContent.includes(title), 'BMI and Target Weight');
      const ms = await page.run(fromTapTo, 'BMI and Target Weight', WEIGHT_FIGURES);
      await page.close();
      return ms;
    },
  },
];
