import { roundTo } from './numbers.ts';

/** A shorter recording is a try-out or a nap: it counts as no night in averages, scores and days. */
export const MIN_NIGHT_MINUTES = 30;
export const MIN_NIGHT_HOURS = MIN_NIGHT_MINUTES / 60;

export const toSleepHours = (minutes: number) => roundTo(minutes / 60, 1);

const MINUTES = ['durationMinutes', 'awakeMinutes', 'lightMinutes', 'deepMinutes', 'remMinutes'] as const;

type Moment = number | string | null;

interface SleepDay extends Record<(typeof MINUTES)[number] | 'sleepHours', number> {
  startTime?: Moment;
  endTime?: Moment;
}

/** The minutes from the start of the day's sleep to its end. Infinity when one of them is not known. */
function sleepSpanMinutes({ startTime, endTime }: SleepDay): number {
  if (!startTime || !endTime) return Infinity;
  const minutes = Math.round((new Date(endTime).getTime() - new Date(startTime).getTime()) / 60_000);
  return minutes > 0 ? minutes : Infinity;
}

/** What is longer than the span was counted twice, by a watch and a phone. Returns the day itself when nothing is. */
export function cutToSleepSpan<Day extends SleepDay>(day: Day): Day {
  const span = sleepSpanMinutes(day);
  if (MINUTES.every((name) => day[name] <= span)) return day;
  const cut = Object.fromEntries(MINUTES.map((name) => [name, Math.min(day[name], span)]));
  return { ...day, ...cut, sleepHours: Math.min(day.sleepHours, toSleepHours(span)) };
}

/** Whether the day has sleep that is too short for a night. */
export const isTryOut = ({ durationMinutes }: Pick<SleepDay, 'durationMinutes'>) =>
  durationMinutes > 0 && durationMinutes < MIN_NIGHT_MINUTES;
