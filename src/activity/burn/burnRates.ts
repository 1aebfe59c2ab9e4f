import { parseAmount } from '../../shared/numbers.ts';

/** The walking screen's table. Names are `app.walk.activities.<id>`. */
export const AKTIVITELER = [
  { id: 'slowWalk', MET: 3, ikon: '🚶‍♂️' },
  { id: 'briskWalk', MET: 4.5, ikon: '🚶‍♀️' },
  { id: 'run', MET: 8, ikon: '🏃‍♂️' },
  { id: 'rope', MET: 12.3, ikon: '🤾‍♀️' },
  { id: 'swim', MET: 6, ikon: '🏊‍♂️' },
  { id: 'bike', MET: 7.5, ikon: '🚴‍♂️' },
  { id: 'yoga', MET: 3, ikon: '🧘‍♀️' },
];

export const minutesToBurn = (kcal: number, met: number, kilo: number) =>
  Math.max(1, Math.round((kcal / (met * kilo)) * 60));

/** The calculator's table, in kcal per minute whatever the weight. Fastest first. */
export const BURN_RATES = [
  { id: 'rope', rate: 12.5 },
  { id: 'run', rate: 11.5 },
  { id: 'swim', rate: 9.8 },
  { id: 'bike', rate: 8.4 },
  { id: 'dance', rate: 7.3 },
  { id: 'walk', rate: 5.2 },
];

/** The amount in a text such as "320 kcal". Null unless it is above 0. */
export function readCalories(text: string): number | null {
  return parseAmount(text.replace(/[^\d.,]/g, '')) || null;
}

export function formatDuration(minutes: number, t: (key: string) => string): string {
  const whole = Math.max(1, Math.round(minutes));
  const hours = whole >= 60 && `${Math.floor(whole / 60)} ${t('burnCalculator.hourShort')}`;
  const rest = whole % 60 > 0 && `${whole % 60} ${t('burnCalculator.minuteShort')}`;
  return [hours, rest].filter(Boolean).join(' ');
}
