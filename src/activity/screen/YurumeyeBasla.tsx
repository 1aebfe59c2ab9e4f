import { useTranslation } from 'react-i18next';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { isBurnWalk } from '../walk/walkFigures.ts';
import { DistanceBadges, RouteBadges } from './BadgeCards.tsx';
import { ActivitiesCard, BurnCard, EnergyCard, PaceCard } from './EnergyCards.tsx';
import { GoalCard, RouteCard } from './RouteCards.tsx';
import { SummaryCard } from './SummaryCard.tsx';
import { useWalk } from './useWalk.ts';
import { useWalkValue } from './useWalkValue.ts';
import { WalkHero, WalkNotices } from './WalkHero.tsx';

export default function YurumeyeBasla({ route }: ScreenProps<'YurumeyeBasla'>) {
  const { t } = useTranslation();
  const walk = useWalk(route.params);
  const { details, goal, pickups, targetKm, plannedRoute } = walk;
  const earned = useWalkValue((state) => state.earnedBadges);
  const { isPreparingRoute, summary } = details;
  const plan = { goal, targetKm, plannedRoute };
  return (
    <ScreenBody>
      {summary && <SummaryCard {...summary} unseenMs={details.unseenMs} />}
      <WalkHero walk={walk} />
      {walk.isAskingHeart && (
        <SectionCard tone="blue" title={t('app.home.heartTitle')} hint={t('app.walk.heart.hint')}>
          <p>{t('app.home.heartBody')}</p>
          <ButtonRow>
            <RaisedButton look="soft" tone="light" onClick={() => walk.start(false)}>
              {t('app.home.heartNo')}
            </RaisedButton>
            <RaisedButton onClick={() => walk.start(true)}>{t('app.home.heartYes')}</RaisedButton>
          </ButtonRow>
        </SectionCard>
      )}
      <WalkNotices walk={walk} />
      {!details.isElsewhere && (
        <GoalCard {...plan} isPreparingRoute={isPreparingRoute} onDragTarget={walk.dragTarget} />
      )}
      {isBurnWalk(goal) ? <BurnCard goal={goal} /> : <PaceCard goal={goal} targetKm={targetKm} />}
      <RouteCard walk={walk} />
      <DistanceBadges targetKm={targetKm} earned={earned} />
      <RouteBadges pickups={pickups} earned={earned} />
      <EnergyCard {...plan} />
      <ActivitiesCard goal={goal} />
    </ScreenBody>
  );
}
