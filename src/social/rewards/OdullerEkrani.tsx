import { mdiPodium } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPoints } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import entrance from '../entrance.module.css';
import css from './OdullerEkrani.module.css';
import { earnedBadges } from './rewardRules.ts';
import { readRewardFigures, refreshRewardFigures } from './rewardService.ts';

/** The badges that the user's records have earned. Nothing is stored: they are derived each time. */
export default function OdullerEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({ read: readRewardFigures, refresh: refreshRewardFigures });
  const badges = status.data && earnedBadges({ ...status.data, ...status.remote });

  return (
    <ScreenBody>
      <div className={entrance.hero}>
        <HeroCard
          eyebrow={t('awardsScreen.eyebrow')}
          picture="🏆"
          headline={t('awardsScreen.title')}
          text={t('awardsScreen.subtitle')}
        />
      </div>
      {!badges && <PendingState of={status} />}
      {badges?.length === 0 && (
        <SectionCard>
          <EmptyState picture="🏅" text={t('awardsScreen.empty')} />
        </SectionCard>
      )}
      {badges && badges.length > 0 && (
        <ul className={`${css.badges} ${entrance.rows}`}>
          {badges.map(({ id, icon, area, kind, value }) => (
            <li key={id} className={css.badge}>
              <span className={css.medal} aria-hidden="true">
                {icon}
              </span>
              <div className={css.words}>
                <h2 className={css.title}>{t(`awardsScreen.badges.${area}.title`)}</h2>
                <p className={css.description}>{t(`awardsScreen.badges.${area}.description`)}</p>
                <Badge>
                  {t(`awardsScreen.values.${kind}`, {
                    value: kind === 'points' ? formatPoints(value) : formatNumber(value, kind === 'hours' ? 1 : 0),
                  })}
                </Badge>
              </div>
            </li>
          ))}
        </ul>
      )}
      {/* Under badges that are still being read it would move away from the finger. */}
      {badges && (
        <RaisedButton wide icon={mdiPodium} onClick={() => navigation.navigate('Leaderboard')}>
          {t('awardsScreen.openLeaderboard')}
        </RaisedButton>
      )}
    </ScreenBody>
  );
}
