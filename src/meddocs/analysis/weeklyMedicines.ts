import { anyOf, slug } from './words.ts';

// Taken daily, methotrexate kills and a weekly bone medicine burns the gullet. So what may be one of them is saved as daily
// only after a question. It costs a tap, and need not know every name.

/** Found also with a letter misread. Those behind the bone medicines are injections for a week or a month and a patch for three days. */
const NAMES = anyOf(
  'methotrexat metotreksat emthexat zexate trexan metoject metoart nordimet lantarel jylamvo xatmep ' +
    'alendronat risedronat ibandronat fosamax fosavance actonel bonviva ozempic wegovy trulicity mounjaro durogesic maintena',
);
/** What other makers' names have in common: "Ebetrex", "Methofill", "alendronik asit". Valtrex is against herpes. */
const STEMS = /^mtx\b|metho|imeth|(?<!val)trex|treks|exat|dron[ai]/;
/** Only weekly bone medicines and high doses of vitamin D have these. */
const STRENGTHS = /(?<![\d.,])(?:(?:35|70) ?mg|(?:50|300)[., ]?000 ?iu)(?![a-z]| ?\/)/;

/** A medicine by its name, with its dose. */
export const mayBeWeekly = (medicine: string) => [NAMES, STEMS, STRENGTHS].some((signs) => signs.test(slug(medicine)));
