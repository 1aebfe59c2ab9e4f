import type { MealState } from '../../core/records/meddocs/documentTypes.ts';
import type { Frequency } from '../reminders/doseSchedule.ts';
import { AS_NEEDED, anyWord, FORM, PORTION, SYMPTOM, UNIT, WEEKDAY, withDigits } from './words.ts';

// Every function here takes folded text. A wrong dose time can harm, so whatever is in doubt gives no times at all.

export interface Dosing {
  /** Undefined: not understood. */
  frequency?: Frequency;
  times: string[];
}

export const NOT_UNDERSTOOD: Dosing = { times: [] };
const MOST_A_DAY = 24;

const TIMES_BY_COUNT: Record<number, string[]> = {
  1: ['09:00'],
  2: ['09:00', '21:00'],
  3: ['08:00', '14:00', '20:00'],
  4: ['08:00', '12:00', '16:00', '20:00'],
};
const TIMES_BY_HOURS_APART: Record<number, string[]> = {
  4: ['08:00', '12:00', '16:00', '20:00', '00:00', '04:00'],
  6: ['06:00', '12:00', '18:00', '00:00'],
  8: ['08:00', '16:00', '00:00'],
  12: ['09:00', '21:00'],
  24: ['09:00'],
};
const PARTS_OF_DAY: [word: RegExp, time: string][] = [
  [/\b(sabah(lari|leyin)?|kahvalti[a-z]*)\b/, '08:00'],
  [/\bogle(n|nleri|leri|yin)?\b/, '13:00'],
  [/\baksam(lari|leyin)?\b(?! yat(madan|arken))/, '20:00'],
  [/\b(gece(leri)?|yatmadan|yatarken)\b/, '22:00'],
];
const PART = '(?:sabah|ogle|aksam|gece)[a-z]*';
const NAMES_A_TIME = new RegExp(`\\b(?:${PART}|ikindi|saat \\d)`);
/** With one of these, the parts of the day that are named are not simply the times to take it. */
const UNCLEAR_PARTS = [
  /\b(ogleden|ikindi|haric|disinda|(al|alin|kullan|kullanil|ic)ma(z|yin[a-z]*|mali[a-z]*))\b/,
  new RegExp(`${PART} (veya|ya da)\\b`),
  // A printed form names them all: "Sabah 1 Öğle 0 Akşam 1", "Öğle: -", "Öğle ( )", "Öğle yok".
  new RegExp(`${PART} ?:? ?(0(?![\\d.,:])|yok\\b|x(?! ?\\d)|[[(] ?\\S? ?[\\])]|[□☐☑☒])|${PART} ?: ?-`),
  new RegExp(`${PART} ?:? ?\\d.*${PART} ?-`, 's'),
];

const ABOVE_ONE = String.raw`(?<![\d.,])(?:[2-9]|[1-9]\d+)`;

/** Schedules that a list of daily, weekly or every-second-day times cannot express. */
const BEYOND_REACH = [
  /\d ?(-|ila|veya|ya da) ?\d|\bma(x|ks)\b/, // a range or a limit
  /(?<![\d.,]|x ?)\d[ /]\d ?(kez|defa|kere|x|saat)/, // "bir iki kez"
  new RegExp(anyWord('ayda aylik ayin yilda yillik senede')),
  // From abroad, where "1x1" is written too.
  new RegExp(
    anyWord('weekly weeks? monthly months? other needed woche[a-z]* monat[a-z]* bedarf wekelijks maand[a-z]* nodig'),
  ),
  /(her|\/) ?ay\b/,
  new RegExp(`${ABOVE_ONE} ?(gunde|haftada)`),
  new RegExp(`haftada ${ABOVE_ONE}`),
  new RegExp(`${WEEKDAY}|${anyWord('sal car cum cmt paz')}`),
  /\bhafta ?(ici|sonu)|\b(tek|cift) gun|gun ?as(?!iri)/, // the last is "gün aşırı" misread
  /\btek (doz|sefer|kez|defa|kere)|\b1 (kereye|defaya|kerelik|defalik|seferlik)/, // a single dose
  /(gun|hafta|ay) ara|\bilk (\d+ )?(gun|hafta)|\d\. ?(gun|hafta)|itibaren/, // a pause or a later start
  // A changing dose: "2x1, sonra 1x1", but not "yemekten sonra".
  /(?<!([dt][ae]n|hemen|yemek|saat|dakika|dk\.?) )\bsonra\b(?! (kontrol|kes|birak))|ardindan|azalt|artir|kademeli/,
  /periyo[td][a-z]*\W*(?!1 ?gun)\d/, // "Periyot: 1 Ay"
  /^(\d([ -]+[\d-])+|x( x)+)$/m, // the amounts of a table, under "Sabah Öğle Akşam"
  /\b(?!bursa)[a-z]+(r|maz|mez)s[ae]\b/, // a condition: "geçmezse"
  /\b(?!uyan|kalk|yat|boyu|sure|yeter)[a-z]{2,}([dt][iu]g[iu]nd[ae]|[iu]nc[ae])\b/, // "yükseldiğinde", "yükselince"
  /\b(ise\b|durumunda|uzerinde|ustunde|en az|diyaliz|adet(in| donem)|gere[gk]|icab)/,
  /\b(kriz|ata[kg]|nobet|darlig|carpinti|ishal|kabiz)|\b(l\.?h|p\.?r\.?n|s\.?o\.?s)\b/, // "L.H.": lüzumu halinde
  new RegExp(`(?!agriyan)${SYMPTOM}`), // "ağrıyan bölgeye" says only where
];

const TIMES_BY_PORTION = /(?<![\d.,])(\d+) ?x ?(?:\d+(?:[.,/]\d+)?|½|yarim)/g;
/** Of "günde 2 tablet" nobody can tell whether the two are taken together. */
const ONE_A_DAY = new RegExp(
  `(?<![a-z])(?:gunde|her gun) 1 ?(?:adet|tane|${PORTION})(?!.*\\d ?(?:adet|tane|${PORTION}))`,
  's',
);
const CLOCK_TIME = new RegExp(
  String.raw`(?<![\d.,:/]|% ?)([01]?\d|2[0-3])([:.])([0-5]\d)(?![.,:/]?\d| ?(?:%|tl\b|${UNIT}|${PORTION}|${FORM}))`,
  'g',
);
const STRENGTH_OR_FORM = new RegExp(`${UNIT}|${FORM}`);

const numbersOf = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, number]) => Number(number));
const twoDigits = (number: number) => String(number).padStart(2, '0');

/** More than four go round the clock, which keeps the doses as far apart as they can be. */
function varsayilanSaatler(count: number): string[] {
  const spread = (_: unknown, index: number) => {
    const minute = (8 * 60 + Math.round((index * 1440) / count)) % 1440;
    return `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;
  };
  return TIMES_BY_COUNT[count] ?? Array.from({ length: count }, spread);
}

function clockTimes(text: string): string[] {
  const afterName = text.slice(Math.max(0, text.search(STRENGTH_OR_FORM)));
  const found = [...afterName.replace(TIMES_BY_PORTION, ' ').matchAll(CLOCK_TIME)];
  // On its own, "0.50" or "6.25" is a strength without its unit.
  if (found.length === 1 && /^\d\./.test(found[0]?.[0] ?? '') && !/\bsaat \d/.test(text)) return [];
  return [...new Set(found.map(([, hour, , minute]) => `${twoDigits(Number(hour))}:${minute}`))];
}

/** The times that the text names itself. Null when they contradict each other, as in "akşam 8:00". */
function namedTimes(text: string): string[] | null {
  const clocks = clockTimes(text);
  const parts = PARTS_OF_DAY.filter(([word]) => word.test(text)).map(([, time]) => time);
  if (clocks.length === 0) return UNCLEAR_PARTS.some((pattern) => pattern.test(text)) ? [] : parts;
  const isNear = (part: string) => (clock: string) => {
    const hours = Math.abs(Number.parseInt(part, 10) - Number.parseInt(clock, 10));
    return Math.min(hours, 24 - hours) <= 4;
  };
  return parts.length <= clocks.length && parts.every((part) => clocks.some(isNear(part))) ? clocks : null;
}

/** The times of one day with doses; empty when the text says nothing of them, null when it contradicts itself. */
function satirdanSaatler(text: string): string[] | null {
  const hoursApart = numbersOf(text, /(\d*) ?saat(?:te(?!n)|(?:lik)? ?ara| de 1)/g);
  if (hoursApart.some((hours) => !TIMES_BY_HOURS_APART[hours])) return null;
  const byPortion = numbersOf(text, TIMES_BY_PORTION);
  const perDay = numbersOf(text, /(?<![a-z])(?:gunde|(?<!\d ?)gunluk|her gun) ?(\d+) ?(?:kez|defa|kere|sefer)\b/g);
  const counts = new Set([...byPortion, ...perDay, ...hoursApart.map((hours) => 24 / hours)]);
  const named = namedTimes(text);
  if (counts.size > 1 || !named) return null;

  const [count] = counts;
  if (count === undefined) {
    const [bare = named.length] = numbersOf(text, /(\d+) ?(?:kez|defa|kere)\b/g);
    if (bare > 1 && bare !== named.length) return null;
    return named.length === 0 && ONE_A_DAY.test(text) ? varsayilanSaatler(1) : named;
  }
  if (count < 1 || count > MOST_A_DAY) return null;
  if (named.length === count) return named;
  if (byPortion.length > 1 || named.length > count) return null; // "sabah akşam 1x1" is hardly once a day
  if (count === 1 && NAMES_A_TIME.test(text)) return null; // "öğleden sonra 1x1" is not at nine
  return TIMES_BY_HOURS_APART[hoursApart[0] ?? 0] ?? varsayilanSaatler(count);
}

function courseLengths(text: string): number[] {
  const lengths = text
    .replace(TIMES_BY_PORTION, ' ')
    .matchAll(/(?<![\d.,]|haftada )(\d{1,3}) ?(gun|hafta)(?:luk|lik)?\b(?! (?:asiri|sonra|once|ara))/g);
  return [...lengths]
    .map(([, number, unit]) => Number(number) * (unit === 'hafta' ? 7 : 1))
    .filter((length) => length !== 1); // "1 gün 2x1" is daily
}

/** Two lengths, also equal ones, are two courses: "sabah 2 tablet 5 gün, sabah 1 tablet 5 gün". */
const isBeyondReach = (text: string) =>
  BEYOND_REACH.some((pattern) => pattern.test(text)) || courseLengths(text).length > 1;

/** The length of the course in days. In "haftada 5 gün 1 tablet, 2 gün yarım" no number is one. */
export function satirdanSure(details: string): number | undefined {
  const text = withDigits(details);
  return isBeyondReach(text) ? undefined : courseLengths(text)[0] || undefined;
}

export function readDosing(details: string): Dosing {
  if (new RegExp(AS_NEEDED).test(details)) return { frequency: 'asNeeded', times: [] };
  const text = withDigits(details);
  if (isBeyondReach(text)) return NOT_UNDERSTOOD;
  const times = satirdanSaatler(text);
  if (!times) return NOT_UNDERSTOOD;

  // Any word that looks like "hafta" or "hf.", also a misread one, rules out a daily plan, unless it is the course's length.
  if (/(?<![a-z])ha?f(?!if)/.test(text.replace(/\d ?hafta(lik)?\b/g, ''))) {
    const isOnce = /haftada 1(?![\d.,]\d|\d)/.test(text) || (/haftada|haftalik/.test(text) && /\b1 ?x/.test(text));
    const isMore = times.length > 1 || (namedTimes(text)?.length ?? 0) > 1;
    return isOnce && !isMore ? { frequency: 'weekly', times: times.length ? times : ['09:00'] } : NOT_UNDERSTOOD;
  }
  if (/gun ?asiri/.test(text)) return { frequency: 'everySecondDay', times: times.length ? times : ['09:00'] };
  return times.length > 0 ? { frequency: 'daily', times } : NOT_UNDERSTOOD;
}

const MEAL = String.raw`\b(?:yeme[kg]|kahvalti|ogun)[a-z]*(?: [a-z\d]+){0,2}? `;

export function satirdanAcTok(details: string): MealState {
  if (/\b(ac|tok|once|sonra)( karnina)? ?(veya|ya da|\/) ?(ac|tok|once|sonra)\b/.test(details)) return 'farketmez';
  const isNamed = /\b(ac|tok)\b/.test(details);
  const isEmpty = (isNamed ? /\bac\b/ : new RegExp(`${MEAL}once`)).test(details);
  const isFull = (isNamed ? /\btok\b/ : new RegExp(`${MEAL}sonra`)).test(details);
  if (isEmpty === isFull) return 'belirsiz';
  return isEmpty ? 'ac' : 'tok';
}
