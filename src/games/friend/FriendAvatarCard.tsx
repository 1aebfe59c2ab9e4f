import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent } from '../../core/i18n/format.ts';
import type { FriendGameState } from '../../core/records/games/friendGame.ts';
import { Scene } from '../shared/Scene.tsx';
import { StatBar } from '../shared/StatBar.tsx';
import css from './FriendAvatarCard.module.css';
import { FriendFigure } from './FriendFigure.tsx';
import { kcalText, messageText } from './friendTexts.ts';
import type { FriendMove } from './useVelmoraFriend.ts';

function emojiOf(weight: number): string {
  if (weight >= 88) return '🧍';
  return weight >= 75 ? '🏃' : '🏋️';
}

/** The avatar with what it has to say, and its four meters. It stays in sight over the foods and activities. */
export function FriendAvatarCard({ state, move }: { state: FriendGameState; move?: FriendMove }) {
  const { t } = useTranslation();
  const { energy, health, dailyIntake, dailyBurn, warnings, positiveMessages } = state;
  const message = warnings[0] ?? positiveMessages[0] ?? [{ key: 'friendGame.topDefault' }];
  return (
    <section className={css.card}>
      <Scene className={css.park}>
        <div key={move?.turn} className={clsx(css.avatar, move && css[move.kind])} aria-hidden="true">
          <FriendFigure state={state} />
          <span className={css.prop}>{move?.emoji}</span>
        </div>
        <div className={css.words}>
          <p className={clsx(css.bubble, warnings.length > 0 && css.warning)} aria-live="polite">
            {messageText(message, t)}
          </p>
          <p className={css.body}>
            <strong>
              <span aria-hidden="true">{emojiOf(state.weight)} </span>
              {t('friendGame.weightMetric', { value: formatNumber(state.weight, 1) })}
            </strong>
            <span>{t('friendGame.fatMetric', { value: formatNumber(state.fatRate, 1) })}</span>
          </p>
        </div>
      </Scene>
      <div className={css.meters}>
        <StatBar
          label={t('friendGame.energyLabel')}
          value={formatPercent(energy / 100)}
          share={energy / 100}
          color="#f0a92e"
        />
        <StatBar
          label={t('friendGame.healthLabel')}
          value={formatPercent(health / 100)}
          share={health / 100}
          color="#ef6f7f"
        />
        <StatBar
          label={t('friendGame.dailyIntakeLabel')}
          value={kcalText(dailyIntake, t)}
          share={dailyIntake / 2000}
          color="#2fae96"
        />
        <StatBar
          label={t('friendGame.dailyBurnLabel')}
          value={kcalText(dailyBurn, t)}
          share={dailyBurn / 1200}
          color="#7d62e0"
        />
      </div>
    </section>
  );
}
