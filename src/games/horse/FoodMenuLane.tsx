import { clsx } from 'clsx';
import type { TFunction } from 'i18next';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import css from './FoodMenuLane.module.css';
import { categoryKey, foodNameKey, GAME_FOOD_TABLE, type GameFood } from './gameFoods.ts';

const TONES = { healthy: 'success', limited: 'warning', unhealthy: 'danger' } as const;

const signed = (value: number) => formatNumber(value, { signDisplay: 'always' });

export const describeEffect = ({ energy, healthScore, balanceScore }: GameFood, t: TFunction) =>
  t('horseGame.foodCard.meta', { energy, health: signed(healthScore), balance: signed(balanceScore) });

interface FoodMenuLaneProps {
  kind: 'healthy' | 'risky';
  onFeed: (food: GameFood) => void;
}

/** An endless row of food cards. The second copy only closes the loop: keyboard and screen reader skip it. */
export const FoodMenuLane = memo(function FoodMenuLane({ kind, onFeed }: FoodMenuLaneProps) {
  const { t } = useTranslation();
  const foods = GAME_FOOD_TABLE.filter(({ type }) => (type === 'healthy') === (kind === 'healthy'));
  const cards = (isCopy: boolean) => (
    <ul className={clsx(css.cards, isCopy && css.copy)} aria-hidden={isCopy || undefined}>
      {foods.map((food) => (
        <li key={food.id}>
          <button type="button" className={css.card} tabIndex={isCopy ? -1 : undefined} onClick={() => onFeed(food)}>
            <span className={css.emoji} aria-hidden="true">
              {food.emoji}
            </span>
            <strong className={css.name}>{t(foodNameKey(food))}</strong>
            <Badge tone={TONES[food.type]}>{t(`horseGame.types.${food.type}`)}</Badge>
            <span className={css.line}>{describeEffect(food, t)}</span>
            <span className={clsx(css.line, css.category)}>
              {t('horseGame.foodCard.category', { category: t(categoryKey(food.category)) })}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
  return (
    <section className={clsx(css.lane, css[kind])}>
      <div className={css.head}>
        <h3>{t(`horseGame.menuLanes.${kind}Title`)}</h3>
        <p>{t(`horseGame.menuLanes.${kind}Subtitle`)}</p>
      </div>
      <div className={css.window}>
        <div className={css.belt}>
          {cards(false)}
          {cards(true)}
        </div>
      </div>
    </section>
  );
});
