/*
 * Times the weight screen, from the tap on its home card until a figure stands on the active
 * screen.
 */
import { cardIsThere, fromHome, fromTapTo, type Measure } from '../measuring.ts';

const CARD = 'BMI and Target Weight';

export const measures: Measure[] = [
  fromHome('weight screen with a year of weighings, from tap to figures', async (page) => {
    await cardIsThere(page, CARD);
    return page.run(fromTapTo, CARD, '[data-screen="VucutHedef"]:not([inert]) dd');
  }),
];
