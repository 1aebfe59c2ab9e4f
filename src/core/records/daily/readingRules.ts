import { countedApart, mergeGlasses, totalGlasses } from '../../../shared/glassCounts.ts';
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
 * Flying west or a corrected clock brings a day back that was over. So the readings of the last days that have any stay
 * in the list: a clock may have been wrong by a month.
 */
const DAYS_KEPT = 2;

/** Whether a day has ended whose readings the archive does not have yet. */
const isClosing = (row: HealthMetricSnapshot, today: string) =>
  !row.isArchived && (dayOf(row) < today || Number.isNaN(timeOf(row)));

export const hasClosingDay = (rows: readonly HealthMetricSnapshot[], today: string) =>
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
  const oldest = [...pastDays].sort().at(-DAYS_KEPT) ?? '';
  const staysFor = (row: HealthMetricSnapshot) =>
    dayOf(row) >= today || (row.metric !== HEART_RATE && dayOf(row) >= oldest);
  return [
    rows
      .filter((row) => staysFor(row) && !Number.isNaN(timeOf(row)))
      .map((row) => (dayOf(row) < today && !row.isArchived ? { ...row, isArchived: true } : row)),
    closing
      .filter(isFigureOfDay)
      .reduceRight(
        (days, row) =>
          withArchive(days, { userId: row.userId, dayKey: dayOf(row), metrics: { [row.metric]: row.value } }),
        archives,
      ),
  ];
}

export const CLOCK_TOLERANCE_MS = 5 * 60_000;

/**
 * The readings of days to come, made while the phone's clock ran ahead. Seen by a clock that lags, those of the real day
 * lie ahead too. But only a clock that leapt leaves a pause before them as long as they lie ahead.
 */
export function findAhead(newestFirst: readonly HealthMetricSnapshot[], now = new Date()): HealthMetricSnapshot[] {
  const today = getBusinessDayKey(now);
  if (!newestFirst.some((row) => dayOf(row) > today)) return [];
  const saved = newestFirst.filter((row) => row.metric !== HEART_RATE).reverse();
  const lead = Math.max(...saved.map(timeOf)) - now.getTime();
  if (!(lead > CLOCK_TOLERANCE_MS)) return [];
  const isFirstDay = saved.every((row) => dayOf(row) > today);
  const timeBefore = (i: number, time: number) =>
    saved[i - 1] ? timeOf(saved[i - 1] as HealthMetricSnapshot) : isFirstDay ? 0 : time;
  const isAhead = (row: HealthMetricSnapshot) => timeOf(row) > now.getTime();
  const leap = saved.findIndex((row, i) => isAhead(row) && timeOf(row) - timeBefore(i, timeOf(row)) >= lead);
  if (leap < 0) return [];
  const pulses = newestFirst.filter((row) => row.metric === HEART_RATE);
  return [...saved.slice(leap), ...pulses].filter((row) => isAhead(row) && dayOf(row) > today);
}

/** What is counted up during a day. The others follow from their own records. */
export const COUNTED = ['steps', 'water', 'distance_km'];

/** The reading as one of today, together with what its source had counted today before. */
export function asOfToday(row: HealthMetricSnapshot, rows: HealthMetricSnapshot[], now = new Date()) {
  const today = getBusinessDayKey(now);
  const known = rows.find((other) => isSameSeries(other, row) && dayOf(other) === today);
  const glasses = row.glasses && mergeGlasses(known?.glasses ?? {}, countedApart(row.glasses, dayOf(row)));
  return {
    ...row,
    value: glasses ? totalGlasses(glasses) : (known?.value ?? 0) + row.value,
    glasses,
    dayKey: today,
    recordedAt: now.toISOString(),
    syncStatus: 'pending' as const,
  };
}
