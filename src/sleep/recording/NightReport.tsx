import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateRange, formatNumber, formatTime } from '../../core/i18n/format.ts';
import type { SleepSessionSummary } from '../../core/records/sleep/sleepSessions.ts';
import { MIN_NIGHT_MINUTES } from '../../shared/sleepNight.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { formatClockRange, formatMinutes, formatScore, formatSleepDurationLabel } from '../sleepFormat.ts';
import css from './recording.module.css';
import { gapMinutesOf, isMostlyGap } from './sleepEngine.ts';

interface NightReportProps {
  night?: SleepSessionSummary;
  /** The night's end, or now while it runs. */
  until?: number;
  /** Only an ended night has one. */
  score?: number;
}

/** A smaller difference is rounding. */
const MIN_SHOWN_GAP_MINUTES = 0.2;

const oneDecimal = (value: number) => formatNumber(value, { maximumFractionDigits: 1 });

// Memoised: the screen renders with every sound level.
export const NightReport = memo(({ night, until, score }: NightReportProps) => {
  const { t } = useTranslation();
  const title = t('sleepTracking.morningReportTitle');
  if (!night || !until) {
    return (
      <SectionCard title={title}>
        <EmptyState picture="🌙" text={t('sleepAnalysis.status.noRecords')} />
      </SectionCard>
    );
  }
  const gap = gapMinutesOf(night, until);
  const figures = {
    'sleepTracking.totalSnore': night.totalSnoreMinutes,
    'sleepTracking.snoreCount': night.snoreCount,
    'sleepTracking.averageSound': night.avgDb,
    'sleepTracking.peakSound': night.peakDb,
    'sleepTracking.totalTracking': night.totalDurationMinutes,
    ...(gap >= MIN_SHOWN_GAP_MINUTES && { 'app.sleep.gap': gap }),
  };
  const durationOf = (seconds: number) =>
    seconds >= 60 ? formatSleepDurationLabel(seconds / 60) : formatNumber(seconds, { style: 'unit', unit: 'second' });

  return (
    <SectionCard
      title={title}
      hint={`${formatDateRange(night.startedAt, until)} · ${formatClockRange(night.startedAt, until)}`}
      aside={score !== undefined && <Badge>{t('app.sleep.score', { value: formatScore(score) })}</Badge>}
    >
      {score === 0 &&
        (isMostlyGap(night, until) ? (
          <StatusLine tone="warning">{t('app.sleep.noScore')}</StatusLine>
        ) : (
          <StatusLine>{t('app.sleep.tryOut', { value: formatMinutes(MIN_NIGHT_MINUTES) })}</StatusLine>
        ))}
      <ul className={css.figures}>
        {Object.entries(figures).map(([key, value]) => (
          <li key={key}>{t(key, { value: oneDecimal(value) })}</li>
        ))}
      </ul>
      {night.segments.length === 0 ? (
        <p className={css.details}>{t('sleepTracking.emptySegments')}</p>
      ) : (
        <RowList>
          {night.segments.map(({ start, end, durationSec, avgDb, peakDb }) => (
            <ListRow
              key={start}
              picture={<span aria-hidden="true">💤</span>}
              title={t('sleepTracking.segmentTitle', { start: formatTime(start), end: formatTime(end) })}
              line={t('sleepTracking.segmentMeta', {
                duration: durationOf(durationSec),
                avg: oneDecimal(avgDb),
                peak: oneDecimal(peakDb),
              })}
            />
          ))}
        </RowList>
      )}
    </SectionCard>
  );
});
