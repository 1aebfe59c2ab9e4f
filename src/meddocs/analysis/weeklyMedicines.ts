import type { Plan } from './directions.ts';
import type { MedicineEntry } from './medicineLines.ts';
import { anyOf, slug } from './words.ts';

// Taken daily, methotrexate kills and a weekly bone medicine burns the gullet. So a plain "1x1" is not believed below what
// may be one of them, only directions that say "weekly". A false alarm costs the user ten seconds.

/** Found also with a letter misread. Those behind the bone medicines are injections for a week or a month and a patch for three days. */
const NAMES = anyOf(
  'methotrexat metotreksat emthexat zexate trexan metoject metoart nordimet lantarel jylamvo xatmep ' +
    'alendronat risedronat ibandronat fosamax fosavance actonel bonviva ozempic wegovy trulicity mounjaro durogesic maintena',
);
/** What other makers' names have in common: "Ebetrex", "Methofill", "alendronik asit". Valtrex is against herpes. */
const STEMS = /metho|imeth|(?<!val)trex|treks|exat|dron[ai]/;
/** "MTX", also with a letter misread. */
const ABBREVIATION = /^(?:.tx|m.x|mt.)\b/;

/** For one dose a day, only bone medicines and high doses of vitamin D have these. */
const RARE_STRENGTH = /(?<![\d.,])(?:(?:35|70) ?m?g|(?:50|300)[., ]?000 ?iu)(?![a-z]| ?\/)/;
const UNREADABLE_STRENGTH = / (?:mg|mcg|g|iu)\b/;
/** It lasts a month or is a short course. Without a number below it, "1 tablet" is the amount. */
const SMALL_BOX = /(?<![\d.,x] ?)[1-4] (?:film |yumusak )?(?:tablet|f?tb|kapsul|ampul)/;
/** Methotrexate is taken so, whatever its name: "1x6". */
const MANY_AT_ONCE = /\b1 ?x ?(?:[3-9]|1\d)(?!\d)|\b(?:[3-9]|1\d) ?(?:tablet|f?tb|tab|tane|adet)\b/;
const IS_TABLET = /tablet|tb|mg$/;

export function mayBeWeekly({ name, pack, directions }: MedicineEntry, { times, days }: Plan): boolean {
  const folded = slug(name).replaceAll('.', '');
  if ([NAMES, STEMS, ABBREVIATION].some((names) => names.test(folded))) return true;
  if (times.length !== 1) return false;
  const isShortCourse = days !== undefined;
  return (
    RARE_STRENGTH.test(pack) ||
    UNREADABLE_STRENGTH.test(folded) ||
    (!isShortCourse && SMALL_BOX.test(pack) && /\d/.test(directions)) ||
    (IS_TABLET.test(pack) && MANY_AT_ONCE.test(directions))
  );
}

/** What is saved as daily only after a question, by its name and dose. The question costs a tap, so it need not know every name. */
export const soundsWeekly = (medicine: string) =>
  [NAMES, STEMS, ABBREVIATION, RARE_STRENGTH].some((signs) => signs.test(slug(medicine)));
