/*
 * Lays out the averages of a range of nights as tiles, two to a row, and calculates none of them
 * itself. A missing average arrives as null and goes on to the formatter as null, so that it is
 * not mistaken for a measured zero.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { formatCount, formatSleepDurationLabel } from '../sleepFormat.ts';
import css from './analysis.module.css';
import { getSleepStageLabel } from './sleepQuality.ts';
import type { SleepRangeStats } from './sleepStats.ts';

/** A number of minutes for a tile, where the unit has to be small. */
export function Minutes({ value, decimals = 0 }: { value: number | null; decimals?: number }) {
  // The unit depends on null alone: a value of 0 keeps it, while a missing value has no unit
  // beside it.
  const { t } = useTranslation();
  return (
    <span>
      {formatNumber(value, decimals)}{' '}
      {value !== null && <small className={css.unit}>{t('sleepAnalysis.units.minute')}</small>}
    </span>
  );
}

/** The averages of a range. Stages and cycles are left out where no night has them. */
export function RangeFigures({ stats }: { stats: SleepRangeStats }) {
  // Deep minutes are compared with null because an average of 0 is still a figure, whereas cycles
  // count only above 0. Either one brings in the whole group, so null deep minutes with 4 cycles
  // still give four tiles.
  const { t } = useTranslation();
  return (
    <Figures perRow={2}>
      <Figure label={t('app.sleep.avgDuration')} value={formatSleepDurationLabel(stats.averageDurationMinutes)} />
      <Figure label={t('app.sleep.avgScore')} value={formatCount(stats.averageScore)} />
      {(stats.averageDeepMinutes !== null || stats.averageCycles > 0) && (
        <>
          <Figure label={getSleepStageLabel('deep')} value={<Minutes value={stats.averageDeepMinutes} />} />
          <Figure label={getSleepStageLabel('rem')} value={<Minutes value={stats.averageRemMinutes} />} />
          <Figure label={getSleepStageLabel('awake')} value={<Minutes value={stats.averageAwakeMinutes} />} />
          <Figure label={t('app.sleep.avgCycles')} value={formatCount(stats.averageCycles)} />
        </>
      )}
    </Figures>
  );
}
