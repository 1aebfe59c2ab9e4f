import { fromHome, fromTapTo, type Measure } from '../measuring.ts';

export const measures: Measure[] = [
  fromHome('daily calories with a year of records, from tap to figures', (page) =>
    // The button's text begins with its badge.
    page.run(fromTapTo, "🍽️I'm Hungry", '[data-screen="GunlukKalori"] dd'),
  ),
];
