import { formatNumber, formatTime, UNKNOWN } from '../core/i18n/format.ts';
import { i18n } from '../core/i18n/i18n.ts';

// In sleep records a duration, score or stage figure of 0 was not measured, so these show it as "-".

/** "7h 30m" */
export function formatSleepDurationLabel(minutes: number | null | undefined): string {
  const total = Math.max(0, Math.round(minutes ?? 0));
  const parts = [
    total >= 60 && `${Math.floor(total / 60)}${i18n.t('sleepAnalysis.units.hourShort')}`,
    total % 60 > 0 && `${total % 60}${i18n.t('sleepAnalysis.units.minuteShort')}`,
  ];
  return parts.filter(Boolean).join(' ') || UNKNOWN;
}

/** "82/100" */
export const formatScore = (score: number | null | undefined) => (score ? `${formatNumber(score)}/100` : UNKNOWN);

export const formatCount = (count: number) => formatNumber(count || null, { maximumFractionDigits: 1 });

/** Null is unknown; 0 is shown. */
export const formatMinutes = (minutes: number | null, decimals = 0) =>
  minutes === null ? UNKNOWN : `${formatNumber(minutes, decimals)} ${i18n.t('sleepAnalysis.units.minute')}`;

export const formatClockRange = (start: number | null | undefined, end: number | null | undefined) =>
  start && end ? `${formatTime(start)} - ${formatTime(end)}` : UNKNOWN;
