/*
 * Turns the days of the week and the single snore recordings into charts, then adds totals and a
 * written comment. The trend gives one bar for each day, while snoreNights gives one for each
 * recording, so the two snore charts can differ in length. Both are shaped as a title with its
 * nights, which is what the chart components take. The highest sound level of the week decides
 * whether its snoring counts as known.
 */
import { useTranslation } from 'react-i18next';
import { formatDay, formatNumber, joined, UNKNOWN } from '../../core/i18n/format.ts';
import type { SleepDayRecord, SleepSession } from '../../core/records/sleep/sleep.ts';
import { sum } from '../../shared/numbers.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { formatMinutes, formatSleepDurationLabel } from '../sleepFormat.ts';
import { DurationChart, ScoreChart, SnoreChart } from './NightCharts.tsx';
import { hasData, yorumOlustur } from './sleepQuality.ts';
import { meanOfKnown } from './sleepStats.ts';

interface WeekCardsProps {
  trend: SleepDayRecord[];
  snoreNights: SleepSession[];
  /** There are nights, if only older ones. */
  hasNights: boolean;
}

/** The charts, totals and comment of the last seven days. */
export function WeekCards({ trend, snoreNights, hasNights }: WeekCardsProps) {
  const { t } = useTranslation();
  // The days are taken over as they are, with zeros for those without data, so the three charts
  // built from this have the same days in the same places.
  const chartOf = (titleKey: string, figure: 'sleepScore' | 'durationMinutes' | 'totalSnoreMinutes') => ({
    title: t(titleKey),
    nights: trend.map((night) => ({
      value: night[figure],
      tick: formatDay(night.dayKey),
    })),
  });
  const scores = chartOf('sleepAnalysis.scoreTrend', 'sleepScore');
  const durations = chartOf('sleepAnalysis.duration', 'durationMinutes');
  const snoring = chartOf('sleepAnalysis.snoreRecords', 'totalSnoreMinutes');
  // A recording is labelled by the day on which it ended, so one that runs past midnight stands
  // under the morning's day.
  const sessions = {
    title: t('sleepAnalysis.allSnoreSessions'),
    nights: snoreNights.map((night) => ({
      value: night.totalSnoreMinutes,
      tick: formatDay(night.endedAt),
      subTick: t('app.sleep.times', { value: night.snoreCount }),
    })),
  };
  // The leading 0 matters when there are no recordings, because Math.max of nothing is minus
  // infinity and this text is built even if the card does not use it. Recordings of 12.5 and 3
  // minutes give 12.5.
  const longest = t('sleepAnalysis.peak', {
    value: formatNumber(Math.max(0, ...snoreNights.map((night) => night.totalSnoreMinutes)), 1),
    unit: t('sleepAnalysis.units.minute'),
  });
  // Only a recording has a sound level: without one, nothing is known about snoring.
  const peakDb = Math.max(...trend.map((night) => night.peakDb));
  // Null and 0 mean different things here. A week whose peak is 40 with no snoring adds up to 0
  // minutes, but a week whose peak is 0 has an unknown total.
  const snoreMinutes = peakDb > 0 ? sum(trend.map((night) => night.totalSnoreMinutes)) : null;

  // The comment at the end has two cases. If older nights exist but the week has none with data,
  // it says that the period is empty; otherwise yorumOlustur words it from the trend, including
  // the case of no nights at all.
  return (
    <>
      <SectionCard title={scores.title}>
        <ScoreChart {...scores} />
      </SectionCard>
      <SectionCard title={durations.title}>
        <DurationChart {...durations} />
      </SectionCard>
      <SectionCard title={snoring.title}>
        <SnoreChart {...snoring} heavyAbove={15} />
      </SectionCard>
      {snoreNights.length > 0 ? (
        <SectionCard
          title={sessions.title}
          hint={`${t('sleepAnalysis.lastSessions', { count: snoreNights.length })} · ${longest}`}
        >
          <SnoreChart {...sessions} heavyAbove={20} />
        </SectionCard>
      ) : (
        <SectionCard title={sessions.title} hint={t('sleepAnalysis.emptySessions')} />
      )}
      <SectionCard>
        <ValueRows>
          <ValueRow
            label={t('sleepAnalysis.avgSleep')}
            value={formatSleepDurationLabel(meanOfKnown(trend.map((night) => night.durationMinutes)))}
          />
          <ValueRow label={t('sleepAnalysis.totalSnore')} value={formatMinutes(snoreMinutes, 1)} />
          <ValueRow
            label={t('sleepAnalysis.peakSound')}
            value={peakDb > 0 ? joined(`${formatNumber(peakDb)} dB`) : UNKNOWN}
          />
        </ValueRows>
      </SectionCard>
      <SectionCard tone="blue" title={t('sleepAnalysis.commentTitle')}>
        <p>{hasNights && !trend.some(hasData) ? t('app.sleep.emptyPeriod') : yorumOlustur(trend)}</p>
      </SectionCard>
    </>
  );
}
