import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatTime } from '../../core/i18n/format.ts';
import { HEALTH_METRICS } from '../../core/records/daily/healthMetrics.ts';
import { CALORIE_GOAL_RECORDS } from '../../core/records/nutrition/calorieGoal.ts';
import { getFoodsFor } from '../../core/records/nutrition/foods.ts';
import { phone } from '../../phone/index.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { PendingBurnCard } from '../BurnList.tsx';
import { BURN_RECORDS, readPendingBurns } from '../burnQueue.ts';
import { recordConsumedCalories, refreshFoodDay } from '../eating.ts';
import { KcalFigure } from '../KcalFigure.tsx';
import { readCalorieDay } from './calorieDay.ts';
import type { HungerIdea } from './hungerIdeas.ts';
import { IdeasCard } from './IdeasCard.tsx';

async function readScreen(userId: string) {
  const [day, pending, foods] = await Promise.all([
    readCalorieDay(userId),
    readPendingBurns(userId),
    getFoodsFor(userId),
  ]);
  return { ...day, userId, pending, foods, readAt: Date.now() };
}

/** What may still be eaten today. */
export default function GunlukKaloriEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => readScreen(id),
    refresh: ({ id }) => refreshFoodDay(id),
    watch: [...BURN_RECORDS, HEALTH_METRICS, ...CALORIE_GOAL_RECORDS],
  });
  const adding = useBusy();
  const [chosenId, setChosenId] = useState<string>();
  if (!status.data) return <PendingState page of={status} />;
  const { userId, consumed, target, remaining, pending, foods, readAt } = status.data;
  const isLosing = pending !== null;

  const add = ({ id, title, titleKey, calories }: HungerIdea) =>
    adding.run(async () => {
      setChosenId(id);
      try {
        await recordConsumedCalories(userId, { title, titleKey, calories, via: 'hungry_list' });
        void phone.dialogs.alert(
          t('hungry.alertSavedTitle'),
          isLosing ? t('hungry.alertSavedBody', { itemTitle: title }) : '',
        );
      } catch (error) {
        console.warn('Aciktim yiyecek kaydi eklenemedi:', error);
        void phone.dialogs.alert(t('common.error'), t('hungry.alertSaveError'));
      }
    });
  const inKcal = (value: number) => `${formatNumber(value)} ${t('common.kcal')}`;

  return (
    <ScreenBody
      eyebrow={t('hungry.badge')}
      title={t('hungry.screenTitle')}
      subtitle={isLosing && t('hungry.screenSubtitle', { time: formatTime(readAt) })}
    >
      <HeroCard
        eyebrow={t(isLosing ? 'hungry.metrics.remaining' : 'hungry.metrics.consumed')}
        aside={<RefreshButton of={status} />}
        figure={<KcalFigure value={isLosing ? remaining : consumed} />}
      />
      <Figures perRow={2}>
        {isLosing && <Figure label={t('hungry.metrics.consumed')} value={inKcal(consumed)} />}
        <Figure label={t('hungry.metrics.target')} value={inKcal(target)} />
      </Figures>
      <ProgressBar
        share={consumed / target}
        label={t('hungry.metrics.consumed')}
        color={isLosing && consumed > target ? 'var(--danger)' : undefined}
      />
      <Later>
        <IdeasCard
          remaining={isLosing ? remaining : Infinity}
          foods={foods}
          addingId={adding.isBusy ? chosenId : undefined}
          onAdd={add}
        />
        <PendingBurnCard foods={pending} />
      </Later>
    </ScreenBody>
  );
}
