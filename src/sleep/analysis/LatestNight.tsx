import { useTranslation } from 'react-i18next';
import { formatDay, formatPercent, formatTime, UNKNOWN } from '../../core/i18n/format.ts';
import type { SleepDayRecord } from '../../core/records/sleep/sleep.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { formatClockRange, formatCount, formatScore, formatSleepDurationLabel } from '../sleepFormat.ts';
import css from './analysis.module.css';
import type { SleepStage } from './healthNights.ts';
import { buildSleepScoreFactors, getSleepStageLabel } from './sleepQuality.ts';
import { stageMinutesOf } from './sleepStats.ts';

const STAGE_COLORS = { awake: '#ff7f73', rem: '#24b6ff', light: '#4a78ff', deep: '#2f49d1', other: '#8497ae' };

function StageName({ type }: { type: SleepStage['stageType'] }) {
  return (
    <span className={css.stage}>
      <span className={css.dot} style={{ background: STAGE_COLORS[type] }} />
      {getSleepStageLabel(type)}
    </span>
  );
}

export function FactorCard({ night }: { night: SleepDayRecord }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('app.sleep.factorsTitle')} hint={t('app.sleep.factorsHint')}>
      {buildSleepScoreFactors(night).map(({ key, label, valueLabel, percent, color }) => (
        <div key={key} className={css.stack}>
          <p className={css.spread}>
            {label} <strong>{valueLabel}</strong>
          </p>
          <ProgressBar share={percent / 100} label={label} color={color} />
        </div>
      ))}
    </SectionCard>
  );
}

export function StageCard({ night }: { night: SleepDayRecord }) {
  const { t } = useTranslation();
  const total = stageMinutesOf(night);
  const slices = (['awake', 'rem', 'light', 'deep'] as const).map((type) => ({
    type,
    minutes: night[`${type}Minutes`],
  }));
  const hint =
    total > 0 ? t('app.sleep.stagesTracked', { duration: formatSleepDurationLabel(total) }) : t('app.sleep.noStages');
  return (
    <SectionCard title={t('app.sleep.stagesTitle')} hint={hint}>
      {total > 0 && (
        <>
          <div className={css.stageBar}>
            {slices.map(({ type, minutes }) => (
              <span
                key={type}
                style={{ flexGrow: Math.max(minutes, 1), background: STAGE_COLORS[type], opacity: minutes ? 1 : 0.18 }}
              />
            ))}
          </div>
          <ValueRows>
            {slices.map(({ type, minutes }) => (
              <ValueRow
                key={type}
                label={<StageName type={type} />}
                value={[formatPercent(minutes / total), minutes && formatSleepDurationLabel(minutes)]
                  .filter(Boolean)
                  .join(' · ')}
              />
            ))}
          </ValueRows>
        </>
      )}
    </SectionCard>
  );
}

const formatMoment = (time: number | null) => (time ? `${formatDay(time)} · ${formatTime(time)}` : UNKNOWN);

export function NightFacts({ night }: { night: SleepDayRecord }) {
  const { t } = useTranslation();
  return (
    <SectionCard>
      <ValueRows>
        <ValueRow label={t('sleepAnalysis.latestSleepScore')} value={formatScore(night.sleepScore)} />
        <ValueRow
          label={t('sleepAnalysis.latestSleepDuration')}
          value={formatSleepDurationLabel(night.durationMinutes)}
        />
        <ValueRow label={t('sleepAnalysis.latestSleepStart')} value={formatMoment(night.startTime)} />
        <ValueRow label={t('sleepAnalysis.latestSleepEnd')} value={formatMoment(night.endTime)} />
        <ValueRow label={t('sleepAnalysis.latestSleepCycles')} value={formatCount(night.cycleCount)} />
        <ValueRow label={t('sleepAnalysis.latestSleepStages')} value={formatCount(night.stageCount)} />
      </ValueRows>
    </SectionCard>
  );
}

export function StageTimeline({ stages }: { stages: SleepStage[] }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('app.sleep.timelineTitle')} hint={t('app.sleep.timelineHint')}>
      <ValueRows>
        {stages.map(({ startTime, endTime, durationMinutes, stageType }) => (
          <ValueRow
            key={`${startTime} ${endTime} ${stageType}`}
            label={<StageName type={stageType} />}
            value={formatSleepDurationLabel(durationMinutes)}
            description={formatClockRange(startTime, endTime)}
          />
        ))}
      </ValueRows>
    </SectionCard>
  );
}
