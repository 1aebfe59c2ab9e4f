import { figuresOfReading } from '../../../shared/dayFigure.ts';
import type { DayKey } from '../../../shared/days.ts';
import { getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { type DailyArchive, withArchive } from './dailyArchives.ts';
import type { HealthMetricSnapshot } from './healthMetrics.ts';

// On which day a reading counts, and what becomes of it when that day is over.

export const HEART_RATE = 'heart_rate';

export const dayOf = (row: HealthMetricSnapshot) => getRecordDay(row, row.recordedAt);
export const sourceOf = (row: HealthMetricSnapshot) => row.source ?? '';
export const isPossible = ({ metric, value }: HealthMetricSnapshot) =>
  metric === HEART_RATE ? value >= 25 && value <= 240 : Number.isFinite(value);

/** The jump game counts jumps and the calories they burn: neither is a figure of the day. */
export const isFigureOfDay = (row: HealthMetricSnapshot) => row.source !== 'jump_game' && isPossible(row);

export const isSameSeries = (a: HealthMetricSnapshot, b: HealthMetricSnapshot) =>
  a.userId === b.userId && a.metric === b.metric && sourceOf(a) === sourceOf(b);

const timeOf = (row: HealthMetricSnapshot) => Date.parse(row.recordedAt);

/**
 * A flight west, or a clock that lags after an empty battery, brings a day back that was over. So the readings of the
 * last days that have any stay in the list: for a month those that go on from what was counted, as no record repeats it.
 */
const DAYS_KEPT = 2;
const COUNTED_DAYS_KEPT = 31;
const COUNTED = ['steps', 'water', 'distance_km'];

/** Whether a day has ended whose readings the archive does not have yet. */
const isClosing = (row: HealthMetricSnapshot, today: DayKey) =>
  !row.isArchived && (dayOf(row) < today || Number.isNaN(timeOf(row)));

export const hasClosingDay = (rows: readonly HealthMetricSnapshot[], today: DayKey) =>
  rows.some((row) => isClosing(row, today));

/** The list and the archive, which takes over the readings of days that have ended. */
export function closeDays(
  rows: HealthMetricSnapshot[],
  archives: DailyArchive[],
  now = new Date(),
): [HealthMetricSnapshot[], DailyArchive[]] {
  const today = getBusinessDayKey(now);
  const closing = rows.filter((row) => isClosing(row, today));
  if (closing.length === 0) return [rows, archives];
  const pastDays = new Set(
    rows
      .filter((row) => row.metric !== HEART_RATE)
      .map(dayOf)
      .filter((day) => day < today),
  );
  const oldest = (days: number) => [...pastDays].sort().at(-days) ?? '';
  const [recent, counted] = [oldest(DAYS_KEPT), oldest(COUNTED_DAYS_KEPT)];
  const staysFor = (row: HealthMetricSnapshot) =>
    dayOf(row) >= today ||
    (row.metric !== HEART_RATE && dayOf(row) >= (COUNTED.includes(row.metric) ? counted : recent));
  return [
    rows
      .filter((row) => staysFor(row) && !Number.isNaN(timeOf(row)))
      .map((row) => (dayOf(row) < today && !row.isArchived ? { ...row, isArchived: true } : row)),
    closing.filter(isFigureOfDay).reduceRight((days, row) => {
      const metrics = Object.fromEntries(figuresOfReading(row).map((figure) => [figure, row.value]));
      return withArchive(days, { userId: row.userId, dayKey: dayOf(row), metrics });
    }, archives),
  ];
}
