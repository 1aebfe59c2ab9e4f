/*
 * Draws the current state of a round and holds none of its own: every render works out mood, win
 * sign, trough and needs from the given game. The picture is hidden from screen readers, which get
 * the same values from a status line instead.
 */
import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { Scene } from '../shared/Scene.tsx';
import { StatBar } from '../shared/StatBar.tsx';
import { categoryKey, GAME_FOOD_TABLE } from './gameFoods.ts';
import css from './horse.module.css';
import { DEFAULT_HORSE_LEVEL, evaluateHorseGame, type HorseRoundState, moodOf } from './horseRules.ts';

const MOOD_SIGNS = { happy: '💖', careful: '💭', tired: '💤' };
/**
 * Keyed by the fields of the game, which run up to 100 for a full bar: 75 gives a share of 0.75.
 */
const COLORS = { energy: '#f0a92e', health: '#ef6f7f', balance: '#2fae96' };
/**
 * Just the latest foods are drawn: after seven feedings, turns 2 to 6.
 */
const TROUGH_HOLDS = 5;

/** The horse in its meadow, with the round's values and the categories that it still needs. */
export function HorseHeader({ game }: { game: HorseRoundState }) {
  const { t } = useTranslation();
  const { energy, health, balance, selectedIds } = game;
  const mood = moodOf(game);
  // A won round outranks the mood. The sign is also the key of its element, so a new sign mounts
  // anew and can play its entry animation.
  const sign = evaluateHorseGame(game).won ? '🏁' : MOOD_SIGNS[mood]; // the flag of "Finish Game"
  // The turn is taken before the list is cut. The same food can occur twice, so its id wouldn't do
  // as a key, and an index after the cut would shift with each feeding.
  const fed = selectedIds.map((id, turn) => ({ turn, emoji: GAME_FOOD_TABLE.find((food) => food.id === id)?.emoji }));
  return (
    <Scene className={css.meadow}>
      <div className={css.paddock} aria-hidden="true">
        <span className={css.horse}>🐴</span>
        <span key={sign} className={css.mood}>
          {sign}
        </span>
        <span className={css.trough}>
          {fed.slice(-TROUGH_HOLDS).map(({ turn, emoji }) => (
            <span key={turn}>{emoji}</span>
          ))}
        </span>
      </div>
      <div className={css.values}>
        {(['energy', 'health', 'balance'] as const).map((name) => (
          <StatBar
            key={name}
            label={t(`horseGame.stats.${name}`)}
            value={formatNumber(game[name])}
            share={game[name] / 100}
            color={COLORS[name]}
          />
        ))}
      </div>
      <div className={css.foot}>
        <ul className={css.needs}>
          {DEFAULT_HORSE_LEVEL.requiredCategories.map((category) => {
            // A category once fed gets a tick; until then the first food of that category in the
            // table lends its emoji as a hint.
            const isFed = game.selectedCategories.includes(category);
            return (
              <li key={category} className={clsx(isFed && css.met)}>
                {isFed ? '✓' : GAME_FOOD_TABLE.find((food) => food.category === category)?.emoji}{' '}
                {t(categoryKey(category))}
              </li>
            );
          })}
        </ul>
        <div className={css.counts}>
          <span>{t('horseGame.stats.wrongChoices', { value: game.wrongChoices })}</span>
          <span>{t('horseGame.stats.instantScore', { value: formatNumber(game.totalScore) })}</span>
        </div>
        <p className={css.status} role="status">
          {t('horseGame.header.status', { mood: t(`horseGame.moods.${mood}`), energy, health, balance })}
        </p>
      </div>
    </Scene>
  );
}
