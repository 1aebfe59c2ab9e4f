/*
 * Shows one kind of food as a row of cards that moves by itself, and reports the food that the
 * player picks. The cards have no handlers of their own: the window around them notes the food
 * under a pointer when it goes down, and the click that follows feeds that food, even if the lane
 * has moved on. Clicks without a press, from a keyboard or screen reader, feed the card they hit.
 */
import { clsx } from 'clsx';
import type { TFunction } from 'i18next';
import { type MouseEvent, memo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import css from './FoodMenuLane.module.css';
import { categoryKey, foodNameKey, GAME_FOOD_TABLE, type GameFood } from './gameFoods.ts';

const TONES = { healthy: 'success', limited: 'warning', unhealthy: 'danger' } as const;

/**
 * Writes a plus sign, too, so that gains and losses read alike: 5 becomes "+5".
 */
const signed = (value: number) => formatNumber(value, { signDisplay: 'always' });

export const describeEffect = ({ energy, healthScore, balanceScore }: GameFood, t: TFunction) =>
  t('horseGame.foodCard.meta', { energy, health: signed(healthScore), balance: signed(balanceScore) });

interface FoodMenuLaneProps {
  kind: 'healthy' | 'risky';
  /**
   * Keep this function the same between renders: memo compares it, and a new one would draw all
   * cards again.
   */
  onFeed: (food: GameFood) => void;
}

/** An endless row of food cards. The second copy only closes the loop: keyboard and screen reader skip it. */
export const FoodMenuLane = memo(function FoodMenuLane({ kind, onFeed }: FoodMenuLaneProps) {
  const { t } = useTranslation();
  // Both sides are compared with "healthy", so the risky lane takes limited and unhealthy foods
  // alike.
  const foods = GAME_FOOD_TABLE.filter(({ type }) => (type === 'healthy') === (kind === 'healthy'));
  const cardAt = (target: EventTarget) => {
    // The target may be an emoji or a badge inside the card, so the button around it is looked up.
    // Its value is the food id, the same in both copies. Between cards there's no button, and the
    // result is undefined.
    const id = (target as Element).closest('button')?.value;
    return foods.find((food) => food.id === id);
  };
  // The lane moves on under a finger, so the click may end on the next card or between two.
  const pressed = useRef<{ pointerId: number; food?: GameFood }>(undefined);
  function feedClicked({ target, nativeEvent }: MouseEvent) {
    // The press isn't cleared after a click, so the pointer id tells whether the two belong
    // together. A key press or a scripted click carries another id and goes by its target.
    const isPress = pressed.current?.pointerId === (nativeEvent as PointerEvent).pointerId; // not of a keyboard
    const food = isPress ? pressed.current?.food : cardAt(target);
    // A press that began between two cards has no food and feeds nothing, even if a card is under
    // the finger at the end.
    if (food) onFeed(food);
  }
  // Both copies need the same cards in the same order, or the loop would show a seam.
  const cards = (isCopy: boolean) => (
    <ul className={clsx(css.cards, isCopy && css.copy)} aria-hidden={isCopy || undefined}>
      {foods.map((food) => (
        <li key={food.id}>
          <button type="button" className={css.card} value={food.id} tabIndex={isCopy ? -1 : undefined}>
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
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons inside are what is pressed */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: a key clicks them, too */}
      <div
        className={css.window}
        onPointerDown={({ pointerId, target }) => {
          pressed.current = { pointerId, food: cardAt(target) };
        }}
        onClick={feedClicked}
      >
        <div className={css.belt}>
          {cards(false)}
          {cards(true)}
        </div>
      </div>
    </section>
  );
});
