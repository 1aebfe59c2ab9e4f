import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { WalkSessionState } from '../../core/walk/walkSession.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { useLosingAim } from '../../ui/hooks/useLosingAim.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AKTIVITELER, minutesToBurn } from '../burn/burnRates.ts';
import { energyPercent, figuresOf, kcalOver, type WalkGoal } from '../walk/walkFigures.ts';
import { averageSpeedKmh, resolveWalkDurationMinutes } from '../walk/walkRecord.ts';
import { describePlan, type Plan } from './RouteCards.tsx';
import { useWalkValue, WalkText } from './useWalkValue.ts';
import css from './walk.module.css';

const LEAST_BAR = 0.04;
const LEAST_BAND_KCAL = 90;

export function PaceFigures({ speed, calories }: Record<'speed' | 'calories', ReactNode>) {
  const { t } = useTranslation();
  return (
    <Figures perRow={2}>
      <Figure value={speed} label={t('app.walk.averageSpeed')} />
      <Figure value={calories} label={t('app.walk.estimatedCalories')} />
    </Figures>
  );
}

const speedOf = ({ startedAt, routePoints, mesafe }: WalkSessionState) =>
  averageSpeedKmh(mesafe / 1000, resolveWalkDurationMinutes(startedAt, routePoints.at(-1)?.capturedAt ?? 0));

export const PaceCard = memo(({ goal, targetKm }: { goal: WalkGoal; targetKm: number }) => {
  const { t } = useTranslation();
  const calories = useWalkValue((walk) => Math.round(figuresOf(walk, goal).calories));
  const calorieBand = Math.max(LEAST_BAND_KCAL, kcalOver(targetKm, goal));
  return (
    <SectionCard className={css.steady}>
      <PaceFigures
        speed={<WalkText read={(walk) => formatNumber(speedOf(walk), 1)} />}
        calories={formatNumber(calories)}
      />
      <ProgressBar share={calories / calorieBand} least={LEAST_BAR} label={t('app.walk.estimatedCalories')} />
      <p className={css.note}>{t('app.walk.calorieBand', { calories: formatNumber(calorieBand) })}</p>
    </SectionCard>
  );
});

export const BurnCard = memo(({ goal }: { goal: WalkGoal }) => {
  const { t } = useTranslation();
  const burned = useWalkValue((walk) => Math.round(figuresOf(walk, goal).burned));
  const isBurnDone = useWalkValue((walk) => figuresOf(walk, goal).isBurnDone);
  const targetKm = useWalkValue((walk) => figuresOf(walk, goal).targetKm);
  const remaining = goal.hedefKalori - burned;
  const left = isBurnDone
    ? t('walk.burnCompleted')
    : t('walk.burnRemainingKcal', { calories: formatNumber(remaining) });
  return (
    <SectionCard
      className={css.steady}
      title={t('walk.burnTrackingTitle')}
      aside={<Badge tone={isBurnDone ? 'success' : 'warning'}>{left}</Badge>}
      hint={t('walk.burnMeta', {
        burned: formatNumber(burned),
        target: formatNumber(goal.hedefKalori),
        km: formatNumber(targetKm, 1),
      })}
    >
      <ProgressBar share={isBurnDone ? 0 : remaining / goal.hedefKalori} least={LEAST_BAR} size="thick" label={left} />
      <p className={css.note}>{t('walk.burnFootnote', { food: goal.gida })}</p>
    </SectionCard>
  );
});

export const EnergyCard = memo((plan: Plan) => {
  const { t } = useTranslation();
  const percent = energyPercent(plan.goal);
  const title = t('walk.energyLevel', { percent });
  return (
    <SectionCard title={title} hint={t('walk.estimatedTimeGoal', describePlan(plan))}>
      <ProgressBar share={percent / 100} label={title} color="var(--sky)" />
      <p className={css.note}>{t('walk.weekendRewardHint')}</p>
    </SectionCard>
  );
});

export const ActivitiesCard = memo(({ goal: { hedefKalori, kilo } }: { goal: WalkGoal }) => {
  const { t } = useTranslation();
  if (!useLosingAim()) return null;
  return (
    <SectionCard title={t('walk.activitiesTitle')} hint={`${formatNumber(hedefKalori)} ${t('common.kcal')}`}>
      <RowList>
        {AKTIVITELER.map(({ id, MET, ikon }) => (
          <ListRow
            key={id}
            picture={ikon}
            title={t(`app.walk.activities.${id}`)}
            value={`≈ ${t('walkRecordsScreen.minuteValue', { value: formatNumber(minutesToBurn(hedefKalori, MET, kilo)) })}`}
          />
        ))}
      </RowList>
    </SectionCard>
  );
});
