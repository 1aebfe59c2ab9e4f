import { useTranslation } from 'react-i18next';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { GameCard } from './GameCard.tsx';
import { RankingCard } from './RankingCard.tsx';
import { useWaterRace } from './useWaterRace.ts';

/** A tapping game in rounds of a minute, with a daily ranking among friends. */
export default function SuYarisi() {
  const { t } = useTranslation();
  const race = useWaterRace();
  const day = race.status.data;
  if (!day) return <PendingState page of={race.status} />;
  return (
    <ScreenBody title={t('app.race.title')} subtitle={t('app.race.subtitle')}>
      <StatusLine tone="warning">{t('app.race.thirst')}</StatusLine>
      <GameCard race={race} day={day} />
      <RankingCard status={race.status} day={day} />
    </ScreenBody>
  );
}
