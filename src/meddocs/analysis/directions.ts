import type { MealState } from '../../core/records/meddocs/documentTypes.ts';
import type { Frequency } from '../reminders/doseSchedule.ts';
import { type Kind, type Phrase, readPhrases } from './phrases.ts';
import { plainDirections } from './words.ts';

export interface Plan {
  /** Undefined: not understood. */
  frequency?: Frequency;
  times: string[];
  /** The length of the course. */
  days?: number;
  meal: MealState;
}

export const NOT_UNDERSTOOD: Plan = { times: [], meal: 'belirsiz' };

/** Seven times a day is a misread 1 or 2. */
const TIMES_BY_COUNT: Record<number, string[]> = {
  1: ['09:00'],
  2: ['09:00', '21:00'],
  3: ['08:00', '14:00', '20:00'],
  4: ['08:00', '12:00', '16:00', '20:00'],
  5: ['07:00', '11:00', '15:00', '19:00', '23:00'],
  6: ['08:00', '12:00', '16:00', '20:00', '00:00', '04:00'],
};
/** Where they differ from the usual times. */
const TIMES_BY_HOURS_APART: Record<number, string[]> = {
  6: ['06:00', '12:00', '18:00', '00:00'],
  8: ['08:00', '16:00', '00:00'],
};
const PARTS_OF_DAY = Object.entries({ sabah: '08:00', ogle: '13:00', aksam: '20:00', gece: '22:00' }) as [
  Kind,
  string,
][];
const MEALS = ['ac', 'tok', 'farketmez'] as const;

const isOf =
  (...wanted: Kind[]) =>
  ({ kinds }: Phrase) =>
    kinds.some((kind) => wanted.includes(kind));
const isLength = isOf('days', 'weeks', 'openEnd');
const isDose = isOf('count', 'hoursApart', 'row', 'sabah', 'ogle', 'aksam', 'gece', 'clock', 'amount', 'weekly');

/** "5 gün 2x1, 5 gün 1x1", "2x2 5 gün, 2x1" and "sağ göze 2x1, sol göze 1x1" are more than one plan. */
function isOnePlan(phrases: Phrase[]): boolean {
  const isRepeated = [isLength, isOf('times'), isOf('row'), isOf('place'), isOf('printedAt')].some(
    (isIt) => phrases.filter(isIt).length > 1,
  );
  const length = phrases.findIndex(isLength);
  return !isRepeated && !(length > 0 && phrases.slice(0, length).some(isDose) && phrases.slice(length).some(isDose));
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
  // "Yemeklerden sonra ve yatarken" is four times a day.
  const isBesideMeals = phrases.some(({ words }) => /^(?:yemek|ogun)ler/.test(words));
  if (times.length === 1 && isBesideMeals && !isWrittenOut) return null;
  if (/^(pa)*$/.test(order)) return times.filter((_, index) => !/^0(?![.,])/.test(amounts[index] ?? '')).sort();
  const isForAll = amounts[0] ? /[a-z]/.test(amounts[0]) : times.length < 2 || isWrittenOut;
  return /^(a?p*|p+a)$/.test(order) && isForAll ? times.sort() : null;
}

/** The times that the text names itself. Null when they contradict each other, as in "akşam 8:00". */
function namedTimes(phrases: Phrase[], isWrittenOut: boolean): string[] | null {
  const parts = partsOfDay(phrases, isWrittenOut);
  const row = phrases.find(isOf('row'))?.words.match(/[\d½¼]/g);
  if (row) {
    const taken = PARTS_OF_DAY.filter((_, index) => (row[index] ?? '0') !== '0').map(([, time]) => time);
    return parts?.length === 0 ? taken : null;
  }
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

/** Reads folded directions. A wrong dose time can harm, so whatever is in doubt gives no times at all. */
export function readPlan(text: string): Plan {
  const phrases = readPhrases(plainDirections(text));
  if (!phrases || !isOnePlan(phrases)) return NOT_UNDERSTOOD;
  const numbers = (kind: Kind) => phrases.filter(isOf(kind)).map(({ number }) => number);
  const [meal = 'belirsiz', ...otherMeals] = MEALS.filter((state) => phrases.some(isOf(state)));
  const unclear: Plan = { times: [], meal: otherMeals.length > 0 ? 'belirsiz' : meal };
  if (phrases.some(isOf('asNeeded'))) return { ...unclear, frequency: 'asNeeded' };

  const [hoursApart = 0] = numbers('hoursApart');
  const counts = new Set([...numbers('count'), ...numbers('hoursApart').map((hours) => 24 / hours)]);
  const named = namedTimes(phrases, counts.size > 0 || phrases.some(isOf('and')));
  if (named?.length) counts.add(named.length);
  const rarely = (['weekly', 'everySecondDay'] as const).filter((kind) => phrases.some(isOf(kind)));
  if (rarely.length > 0) counts.add(1);
  const days = numbers('days')[0] ?? (numbers('weeks')[0] ?? 0) * 7;
  const isContradicted =
    rarely.length > 1 ||
    (rarely.length > 0 && phrases.some(({ words }) => words.startsWith('her gun'))) ||
    (rarely[0] === 'weekly' && days % 7 > 0);
  if (!named || counts.size !== 1 || isContradicted) return unclear;

  const [count = 0] = counts;
  const times = named.length > 0 ? named : (TIMES_BY_HOURS_APART[hoursApart] ?? TIMES_BY_COUNT[count]);
  return times ? { ...unclear, frequency: rarely[0] ?? 'daily', times, ...(days > 0 && { days }) } : unclear;
}
