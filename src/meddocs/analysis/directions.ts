import type { MealState } from '../../core/records/meddocs/documentTypes.ts';
import { addDays, type DayKey } from '../../shared/days.ts';
import { type Frequency, readDay } from '../reminders/doseSchedule.ts';
import { AS_NEEDED, type Kind, type Phrase, readPhrases } from './phrases.ts';
import { plainDirections } from './words.ts';

export interface Plan {
  /** As far as the paper says it. The user is asked all the same. */
  frequency?: Frequency;
  /** The times of a day with doses, whichever days these are. */
  times: string[];
  /** The length of the course. */
  days?: number;
  /** Its last day. */
  end?: string;
  meal: MealState;
}

const NOT_UNDERSTOOD: Plan = { times: [], meal: 'belirsiz' };

/** Once to six times a day. Seven times is a misread 1 or 2. */
const TIMES_BY_COUNT = [
  '09:00',
  '09:00 21:00',
  '08:00 14:00 20:00',
  '08:00 12:00 16:00 20:00',
  '07:00 11:00 15:00 19:00 23:00',
  '08:00 12:00 16:00 20:00 00:00 04:00',
];
/** Where they differ from the usual times. */
const TIMES_BY_HOURS_APART: Record<number, string> = { 6: '06:00 12:00 18:00 00:00', 8: '08:00 16:00 00:00' };
const PARTS_OF_DAY: [Kind, string][] = [
  ['sabah', '08:00'],
  ['ogle', '13:00'],
  ['aksam', '20:00'],
  ['gece', '22:00'],
];
const MEALS = ['ac', 'tok', 'farketmez'] as const;

const isOf =
  (...wanted: Kind[]) =>
  ({ kinds }: Phrase) =>
    kinds.some((kind) => wanted.includes(kind));
const isLength = isOf('days', 'weeks', 'range', 'until', 'openEnd');
const isRemark = isOf('remark');
export const isDose = isOf('count', 'hoursApart', 'sabah', 'ogle', 'aksam', 'gece', 'clock', 'amount', 'weekly');
/** Twice, each of these is more than one plan: "2x1, 1x1", "sağ göze 2x1, sol göze 1x1". */
const ONCE = [isLength, isOf('times'), isOf('weekly'), isOf('side')];

/** Not so "5 gün 2x1, 5 gün 1x1", "2x2 5 gün, 2x1" or, below another medicine, "Ağrı kesici 3x1". */
function isOnePlan(phrases: Phrase[]): boolean {
  const [first, last] = [phrases.findIndex(isDose), phrases.findLastIndex(isDose)];
  const isBeforeMore = (phrase: Phrase, index: number) =>
    index < last && (isRemark(phrase) || (index > first && isLength(phrase)));
  return ONCE.every((isIt) => phrases.filter(isIt).length < 2) && !phrases.some(isBeforeMore);
}

/** The parts of the day to take it at. Null where the amounts leave that open, as when a printed table lost its ticks. */
function partsOfDay(phrases: Phrase[], isWrittenOut: boolean): string[] | null {
  const times: string[] = [];
  const amounts: string[] = [];
  let order = '';
  for (const { kinds, words } of phrases) {
    const named = PARTS_OF_DAY.filter(([part, time]) => kinds.includes(part) && !times.includes(time));
    times.push(...named.map(([, time]) => time));
    if (kinds.includes('amount')) amounts.push(words);
    order += 'p'.repeat(named.length) + (kinds.includes('amount') ? 'a' : '');
  }
  // "Yemeklerden sonra, yatarken" is four times a day.
  const isBesideMeals = phrases.some(({ words }) => /^(?:yemek|ogun)ler/.test(words));
  // "Akşam yemeğinden sonra, yatmadan" is once.
  const isUnclear = times.length === 1 ? isBesideMeals : times.join() === '20:00,22:00' && amounts.length < 2;
  if (isUnclear && !isWrittenOut) return null;
  if (/^(pa)*$/.test(order)) return times.filter((_, index) => !/^0(?![.,])/.test(amounts[index] ?? '')).sort();
  const isForAll = isWrittenOut || (times.length < 3 ? /^(?!\d\d$)/ : /[a-z]/).test(amounts[0] ?? '');
  return /^(a?p*|p+a)$/.test(order) && isForAll ? times.sort() : null;
}

/** The times that the text names itself. Null when they contradict each other, as in "akşam 8:00". */
function namedTimes(phrases: Phrase[], isWrittenOut: boolean): string[] | null {
  const parts = partsOfDay(phrases, isWrittenOut);
  const written = phrases.filter(isOf('clock')).flatMap(({ words }) => [...words.matchAll(/(\d+)[.:](\d\d)/g)]);
  const clocks = [...new Set(written.map(([, hour = '', minute]) => `${hour.padStart(2, '0')}:${minute}`))];
  if (!parts || clocks.length === 0) return parts;
  // Alone, "14:30" is when it was printed and "08:30-19:00" when the pharmacy is open. "20:00'de" is when to take it.
  const isPrinted = written.some(({ input }) => /[-\n]/.test(input) || (clocks.length === 1 && !/[a-z]$/.test(input)));
  if (parts.length === 0 && !isWrittenOut && isPrinted) return null;
  const isNear = (part: string) => (clock: string) => {
    const hours = Math.abs(Number.parseInt(part, 10) - Number.parseInt(clock, 10));
    return Math.min(hours, 24 - hours) <= 4;
  };
  return parts.length <= clocks.length && parts.every((part) => clocks.some(isNear(part))) ? clocks : null;
}

/** The last day of a course, where it is no exact number of days: "5-7 gün", "Bitiş: 31.12.2026". */
function lastDay(phrases: Phrase[], today: DayKey): DayKey | undefined {
  const range = phrases.find(isOf('range'));
  if (range) return addDays(today, range.number - 1);
  const [day, month, year = ''] = phrases.find(isOf('until'))?.words.match(/\d+/g) ?? [];
  return readDay(`${day}.${month}.${year.padStart(4, '20')}`) ?? undefined;
}

/** Reads folded directions. A wrong dose time can harm, so whatever is in doubt gives no times at all. */
export function readPlan(text: string, today: DayKey): Plan {
  if (AS_NEEDED.test(text)) return { ...NOT_UNDERSTOOD, frequency: 'asNeeded' };
  const phrases = readPhrases(plainDirections(text));
  if (!phrases || !isOnePlan(phrases)) return NOT_UNDERSTOOD;
  const numbers = (kind: Kind) => phrases.filter(isOf(kind)).map(({ number }) => number);
  const [meal = 'belirsiz', ...otherMeals] = MEALS.filter((state) => phrases.some(isOf(state)));
  const unclear: Plan = { times: [], meal: otherMeals.length > 0 ? 'belirsiz' : meal };

  const [hoursApart = 0] = numbers('hoursApart');
  const counts = new Set([...numbers('count'), ...numbers('hoursApart').map((hours) => 24 / hours)]);
  const named = namedTimes(phrases, counts.size > 0 || phrases.some(isOf('and')));
  if (named?.length) counts.add(named.length);
  const rarely = (['weekly', 'everySecondDay'] as const).find((kind) => phrases.some(isOf(kind)));
  if (rarely === 'weekly' || counts.size === 0) counts.add(rarely ? 1 : 0);
  const [count = 0] = counts;
  if (!named || counts.size !== 1) return unclear;

  const usual = TIMES_BY_HOURS_APART[hoursApart] ?? TIMES_BY_COUNT[count - 1];
  const times = named.length > 0 ? named : usual?.split(' ');
  if (!times) return unclear;
  const days = numbers('days')[0] ?? (numbers('weeks')[0] ?? 0) * 7;
  const course = days > 0 ? { days, end: addDays(today, days - 1) } : { end: lastDay(phrases, today) };
  return { ...unclear, frequency: rarely ?? 'daily', times, ...course };
}
