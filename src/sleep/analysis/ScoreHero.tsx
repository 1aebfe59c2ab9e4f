/*
 * Shows one score as a ring with a verdict, followed by the times of the latest night and three
 * figures about the whole trend. The latest night decides score, hint and time rows, while tracked
 * nights, coverage and best score come from the trend. A score without a band shows as unknown and
 * leaves the ring unfilled.
 */
import { useTranslation } from 'react-i18next';
import { formatDateRange, formatNumber, formatPercent, joined, UNKNOWN } from '../../core/i18n/format.ts';
import type { SleepDayRecord } from '../../core/records/sleep/sleep.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { formatClockRange, formatCount, formatSleepDurationLabel } from '../sleepFormat.ts';
import css from './analysis.module.css';
import { getSleepScoreDescriptor, hasData } from './sleepQuality.ts';
import { meanOfKnown } from './sleepStats.ts';

interface ScoreHeroProps {
  latest?: SleepDayRecord;
  trend: SleepDayRecord[];
  /** The server or the health store may still know a night. */
  isLoading: boolean;
}

/** The latest night's score, or the week's average when no single night is known. */
export function ScoreHero({ latest, trend, isLoading }: ScoreHeroProps) {
  const { t } = useTranslation();
  const scores = trend.map((night) => night.sleepScore);
  // A latest night with a score of 0 keeps that 0 and does not fall back to the average. Rounding
  // comes before the band is chosen, so the number and its band agree: 59.5 is shown and judged as
  // 60, 59.4 as 59.
  const score = Math.round(latest ? latest.sleepScore : meanOfKnown(scores));
  const band = getSleepScoreDescriptor(score);
  // Coverage divides this by the length of the trend, so the trend must hold days without data
  // too: 2 nights in 7 days give 2/7.
  const daysWithData = trend.filter(hasData).length;
  // The second colour has position 0, which CSS moves up to the end of the first, so the edge is
  // sharp. A score of 75 colours three quarters of the ring.
  const ring = band && `conic-gradient(${band.accent} ${score}%, ${band.soft} 0)`;
  return (
    <SectionCard
      title={t('app.sleep.estimatedScore')}
      hint={latest?.startTime && latest.endTime && formatDateRange(latest.startTime, latest.endTime)}
    >
      <div className={css.hero}>
        <div className={css.ring} style={{ background: ring }}>
          <p>
            <strong>{band ? formatNumber(score) : UNKNOWN}</strong>
            {band && joined('/100')}
          </p>
        </div>
        <div className={css.verdict}>
          {band && <h3>{band.title}</h3>}
          {isLoading && !band && !latest ? (
            <p>
              <Spinner size={14} /> {t('sleepAnalysis.loadingMessage')}
            </p>
          ) : (
            <p>{band?.subtitle ?? t(latest ? 'app.sleep.noScore' : 'sleepAnalysis.status.noRecords')}</p>
          )}
        </div>
      </div>
      <ValueRows>
        <ValueRow label={t('app.sleep.window')} value={formatClockRange(latest?.startTime, latest?.endTime)} />
        <ValueRow label={t('app.sleep.actualDuration')} value={formatSleepDurationLabel(latest?.durationMinutes)} />
      </ValueRows>
      <Figures>
        <Figure label={t('app.sleep.trackedNights')} value={formatNumber(daysWithData)} />
        <Figure label={t('app.sleep.coverage')} value={formatPercent(daysWithData / trend.length)} />
        <Figure label={t('app.sleep.bestScore')} value={formatCount(Math.max(...scores))} />
      </Figures>
    </SectionCard>
  );
}
