import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { usageOf } from '../register/register.ts';
import { anyOf, slug } from './words.ts';

// Taken daily, methotrexate kills and a weekly bone medicine burns the gullet. So a plain "1x1" on paper gives no times to what is
// taken once a week, at an attack or in cycles, and it is saved as daily only after a question.

const METHOTREXATE = [
  /** Found also with a letter misread. */
  anyOf(
    'methotrexat metotreksat emthexat zexate trexan metoject metoart nordimet lantarel jylamvo xatmep folitrax rasuvo zlatal bertanel ' +
      'meksratu artroject artjet submex rheumetex',
  ),
  /** In other scripts. */
  anyOf(
    'метотрексат методжект мтх μεθοτρεξάτη ميثوتريكسات متوترکسات मेथोट्रेक्सेट মেথোট্রেক্সেট เมโธเทรกเซท เมโทเทรกเซต メトトレキサート メソトレキセート リウマトレックス 메토트렉세이트',
  ),
  /[甲氨胺]{2}[蝶喋]呤/,
  /** What other makers' names have in common: "Ebetrex", "Methofill". Valtrex, naltrexone and simethicone are others. */
  /metho(?!p|c)|\bimeth|(?<!val|nal)trex|t[iu]?reks|exat|(?<!l)(?:[ae]|tro)ksat|metotrak|ametopt/,
  /** Short names, "MTX" also with a letter misread where only its strength or "tablet" follows: "Max D3" is a vitamin. */
  /\b(?:mtx|mxt|metex|folex)(?![a-z])|^(?:.tx|m.x|mt.)(?:[^a-z]+(?:m?[gl]|tb|tab|tablet))*[^a-z]*$/,
];
/** Missing in the register: new, or sold in other countries. */
const ELSEWHERE = anyOf(
  'actonel bydureon benepali cosentyx kevzara kesimpta betaferon aimovig praluent neulasta firmagon relprevv penadur transtec ' +
    'matrifen norspan estraderm semaglutid tirzepatid dulaglutid lomustin cabergolin',
);
/** These only as they are written: with a letter misread, "Zometa" would be an olmesartan. */
const SHORT = /\b(?:butrans|evra|idacio|ilumya|leqvio|taltz|xeloda|zometa)\b/;
/** For days to months, while others of their name are taken daily: "Clopixol Depot", "Sandostatin LAR". */
const DEPOT =
  /\bdepo(?:t\b|-)|^depo |\b(?:consta|lar|maintena|sustenna|trinza)\b|de[kc]anoa|(?<!\be)dron[ais]|fentan[iy]l/;
/** One has 300,000 IU. */
const VITAMIN_D_AMPOULE = /(?:\bd|vit)[- ]?3\b.*amp/;
/** For one dose a day, only bone medicines and high doses of vitamin D have these, and "25 mcg/saat" patches for days. */
const RARE_STRENGTH = /mcg ?\/ ?sa|(?<![\d.,])(?:70 ?m?g|(?:20|50|300)[., ]?000 ?(?:iu|unite)(?! ?\/ ?\d))(?![a-z])/;

export const isMethotrexate = (medicine: string) => METHOTREXATE.some((signs) => signs.test(slug(medicine)));

/** By its name and dose. The question costs a tap, so it need not know every name. */
export const isRarelyDaily = (medicine: string) =>
  isMethotrexate(medicine) ||
  usageOf(medicine) === 'notDaily' ||
  [ELSEWHERE, SHORT, DEPOT, VITAMIN_D_AMPOULE, RARE_STRENGTH].some((signs) => signs.test(slug(medicine)));

export const isUsuallyNotDaily = ({ ilacAdi, doz = '', dozBirimi = '' }: MedicationRecord) =>
  isRarelyDaily(`${ilacAdi} ${doz} ${dozBirimi}`);
