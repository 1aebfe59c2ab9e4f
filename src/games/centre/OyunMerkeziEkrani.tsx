import { mdiChevronRight } from '@mdi/js';
import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { navigateTo, useAppNavigation } from '../../core/navigation/routes.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import css from './OyunMerkeziEkrani.module.css';

const GAMES = [
  {
    route: 'AtiDogruBesle',
    emoji: '🐴',
    accent: '#f3b562',
    panel: '#fff6e8',
    title: 'home.horseGameTitle',
    line: 'home.horseGameSubtitle',
  },
  {
    route: 'VelmoraFriend',
    emoji: '🧍',
    accent: '#b5a0f2',
    panel: '#f4f0ff',
    title: 'home.friendGameTitle',
    line: 'home.friendGameSubtitle',
  },
  {
    route: 'ZiptaPuanTopla',
    emoji: '⬆️',
    accent: '#86c3ee',
    panel: '#eaf5fe',
    title: 'home.jumpScoreTitle',
    line: 'home.jumpScoreSubtitle',
  },
  {
    route: 'SaglikliGidaAlisverisi',
    emoji: '🛒',
    accent: '#84d3a6',
    panel: '#eaf9f0',
    title: 'home.routes.healthyShoppingTitle',
    line: 'home.routes.healthyShoppingSubtitle',
  },
  {
    route: 'GidaSepetiOyunu',
    emoji: '🧺',
    accent: '#f5a3ad',
    panel: '#fff0f2',
    title: 'foodBasketGame.title',
    line: 'foodBasketGame.feedbackIdle',
  },
] as const;

export default function OyunMerkeziEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <ScreenBody eyebrow={t('gameCenter.eyebrow')} title={t('home.gameCenterTitle')}>
      <ul className={css.games}>
        {GAMES.map(({ route, emoji, accent, panel, title, line }) => (
          <li key={route}>
            <button
              type="button"
              className={css.game}
              style={{ '--accent': accent, background: panel } as CSSProperties}
              onClick={() => navigateTo(navigation, { route })}
            >
              <span className={css.tile} aria-hidden="true">
                {emoji}
              </span>
              <span className={css.words}>
                <strong>{t(title)}</strong> {t(line)}
              </span>
              <Icon path={mdiChevronRight} />
            </button>
          </li>
        ))}
      </ul>
    </ScreenBody>
  );
}
