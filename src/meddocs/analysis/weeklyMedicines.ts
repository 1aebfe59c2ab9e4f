import { anyOf, slug } from './words.ts';

// Taken daily, methotrexate kills and a weekly bone medicine burns the gullet. So a plain "1x1" on paper gives such a medicine
// no times, and it is saved as daily only after a question.

/** Found also with a letter misread. Those behind the bone medicines are injections for a week or a month and a patch for three days. */
const NAMES = anyOf(
  'methotrexat metotreksat emthexat zexate trexan metoject metoart nordimet lantarel jylamvo xatmep ' +
    'alendronat risedronat ibandronat fosamax fosavance actonel bonviva ozempic wegovy trulicity mounjaro durogesic maintena',
);
/** What other makers' names have in common: "Ebetrex", "Methofill", "alendronik asit". Valtrex, naltrexone and trimethoprim are daily. */
const STEMS = /metho(?!p|c)|(?<!tr)imeth|(?<!val|nal)trex|treks|exat|dron[ai]/;
/** "MTX", also with a letter misread. */
const ABBREVIATION = /^(?:.tx|m.x|mt.)\b/;

/** For one dose a day, only bone medicines and high doses of vitamin D have these. */
const RARE_STRENGTH = /(?<![\d.,])(?:70 ?m?g|(?:50|300)[., ]?000 ?iu(?! ?\/ ?\d))(?![a-z])/;

/** By its name and dose. The question costs a tap, so it need not know every name. */
export const soundsWeekly = (medicine: string) =>
  [NAMES, STEMS, ABBREVIATION, RARE_STRENGTH].some((signs) => signs.test(slug(medicine)));
