/*
 * Shows heart rate ranges in two cards that take the same samples: one for the whole span and its
 * days, one for the hours of the latest day. `heartRules.ts` filters and groups the samples; here
 * the rows become text, bar positions and percentages. Each card falls back to a hint when there
 * are no rows, so the minima and maxima taken afterwards have at least one value to work on.
 */
import { useTranslation } from 'react-i18next';
import { formatDate, formatDateTime, formatDay, formatNumber, formatTime } from '../../core/i18n/format.ts';
import type { HeartRateSample } from '../../device/health/healthAnswers.ts';
import { BarChart } from '../../ui/charts/BarChart.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import shared from '../vitals.module.css';
import {
  buildDailyHeartRanges,
  buildHourlyHeartRanges,
  type HeartRangeRow,
  hourStart,
  summarizeHeartRange,
} from './heartRules.ts';
import css from './RangeCards.module.css';

/**
 * 60 and 100 give "60-100"; 80 and 80 give just "80".
 */
const formatRange = ({ min, max }: HeartRangeRow) =>
  min === max ? formatNumber(min) : `${formatNumber(min)}-${formatNumber(max)}`;

function formatHour({ latestTime }: HeartRangeRow): string {
  // The row holds no start of its hour, so it is found from the latest reading: 9:59 gives 9:00,
  // and the text runs from 9:00 to 9:59.
  const start = hourStart(latestTime);
  return `${formatTime(start)} - ${formatTime(start + 59 * 60_000)}`;
}

const CHART = { width: 300, ground: 90, highest: 72, slot: 42, bar: 18 };

/** A pale bar up to each day's maximum, and on it the day's range. */
function DailyBars({ days, label }: { days: HeartRangeRow[]; label: string }) {
  const largest = Math.max(...days.map(({ max }) => max));
  // Keeps the bars centred for any number of days: one lies at 150, two lie at 129 and 171, and
  // seven reach from 24 to 276, inside the width of 300.
  const centreOf = (i: number) => CHART.width / 2 + (i - (days.length - 1) / 2) * CHART.slot;
  const bars = days.flatMap((day, i) => {
    // All days share one scale. With a largest maximum of 120, a day of 60-90 is 90 / 120 * 72 =
    // 54 high; the floor of 18 keeps a low day visible.
    const height = Math.max(18, (day.max / largest) * CHART.highest);
    // The same day's range is 31 / 120 * 72 = 18.6 high. A day with a single rate would get 0.6,
    // so it is raised to 10.
    const range = Math.max(10, ((day.max - day.min + 1) / largest) * CHART.highest);
    const place = { x: centreOf(i) - CHART.bar / 2, width: CHART.bar };
    // Both bars start at the day's maximum: at a height of 54 the range begins at y 36, and the
    // pale bar at 37, ending on the ground at 90. Only the range carries text.
    return [
      { ...place, y: CHART.ground - height + 1, height: height - 1, color: 'var(--heart-soft)' },
      { ...place, y: CHART.ground - height, height: range, color: 'var(--heart)', text: formatRange(day) },
    ];
  });
  return (
    <BarChart
      width={CHART.width}
      height={112}
      bars={bars}
      ticks={days.map((day, i) => ({ x: centreOf(i), text: formatDay(day.key) }))}
      label={`${label}: ${days.map((day) => `${formatDay(day.key)} ${formatRange(day)}`).join(', ')}`}
    />
  );
}

export function RangeCard({ samples }: { samples: HeartRateSample[] }) {
  const { t } = useTranslation();
  const title = t('app.heart.rangeTitle');
  const week = summarizeHeartRange(samples);
  if (!week) return <SectionCard title={title} hint={t('app.heart.noRange')} />;
  return (
    <SectionCard title={title} hint={t('body.stats.weeklySubtitle')}>
      <div className={shared.lines}>
        <p className={shared.figure}>{t('app.heart.bpm', { value: formatRange(week) })}</p>
        <p className={shared.note}>
          {t('app.heart.latest', { bpm: week.latest, time: formatDateTime(week.latestTime) })}
        </p>
      </div>
      <DailyBars days={buildDailyHeartRanges(samples)} label={title} />
    </SectionCard>
  );
}

export function HourlyCard({ samples }: { samples: HeartRateSample[] }) {
  const { t } = useTranslation();
  const hours = buildHourlyHeartRanges(samples);
  // Rows are oldest first, so the last is the latest hour; it is marked as current and gives the
  // card its date.
  const focus = hours.at(-1);
  if (!focus) return <SectionCard title={t('app.heart.hourlyTitle')} hint={t('app.heart.noHours')} />;
  // Four beats of room on either side keep the bars off the ends of the track and the span at 8 or
  // more, so `percent` does not divide by 0. For hours of 60-70 and 80-90, `low` is 56 and `span`
  // 38: the first bar starts at 10.5% and is 26.3% wide.
  const low = Math.min(...hours.map(({ min }) => min)) - 4;
  const span = Math.max(...hours.map(({ max }) => max)) + 4 - low;
  const percent = (bpm: number) => `${(100 * bpm) / span}%`;
  return (
    <SectionCard title={t('app.heart.hourlyTitle')} hint={formatDate(focus.latestTime, { dateStyle: 'full' })}>
      <ul className={css.hours}>
        {hours.map((hour) => (
          <li key={hour.key} aria-current={hour === focus || undefined}>
            <span>{formatHour(hour)}</span>
            <span className={css.track}>
              <span style={{ left: percent(hour.min - low), width: percent(hour.max - hour.min) }} />
            </span>
            <b>{t('app.heart.bpm', { value: formatRange(hour) })}</b>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
