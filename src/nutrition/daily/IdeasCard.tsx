import { clsx } from 'clsx';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { FoodRecord } from '../../core/records/nutrition/foods.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { buildHungerIdeas, groupIdeasByMenuSection, type HungerIdea } from './hungerIdeas.ts';
import css from './IdeasCard.module.css';

interface IdeasCardProps {
  /** kcal; `Infinity` where nobody has to count them. */
  remaining: number;
  foods: FoodRecord[];
  /** The idea that is being logged. */
  addingId?: string;
  onAdd: (idea: HungerIdea) => void;
}

export function IdeasCard({ remaining, foods, addingId, onAdd }: IdeasCardProps) {
  const { t } = useTranslation();
  const sections = useMemo(
    () => groupIdeasByMenuSection(buildHungerIdeas(remaining, foods, t), t),
    [remaining, foods, t],
  );
  // Looked up once, not for each of over a hundred cards.
  const [kcal, fits, exceeds, eat, drink, adding] = [
    'common.kcal',
    'hungry.fitStatus.fits',
    'hungry.fitStatus.exceeds',
    'hungry.eatButton',
    'hungry.drinkButton',
    'hungry.adding',
  ].map((key) => t(key));

  const isLimited = remaining < Infinity;
  const card = (idea: HungerIdea) => (
    <li key={idea.id} className={clsx(css.idea, isLimited && (idea.fits ? css.fits : css.exceeds))}>
      <span className={css.top}>
        <span className={css.emoji} aria-hidden="true">
          {idea.emoji}
        </span>
        {isLimited && <span className={css.verdict}>{idea.fits ? fits : exceeds}</span>}
      </span>
      <span className={css.title}>{idea.title}</span>
      <span className={css.category}>{idea.category}</span>
      {idea.amount && (
        <bdi className={css.category} translate="no">
          {idea.amount}
        </bdi>
      )}
      <span className={css.calories}>
        {formatNumber(idea.calories)} {kcal}
      </span>
      <RaisedButton
        small
        wide
        look="soft"
        tone="light"
        aria-label={`${idea.isDrink ? drink : eat}: ${idea.title}`}
        busy={idea.id === addingId}
        busyLabel={adding}
        onClick={() => onAdd(idea)}
      >
        {idea.isDrink ? drink : eat}
      </RaisedButton>
    </li>
  );

  return (
    <SectionCard
      title={t(isLimited ? 'hungry.suggestionsTitle' : 'hungry.cardTitle')}
      hint={isLimited && t('hungry.suggestionsSubtitle', { remainingCalories: formatNumber(remaining), kcal })}
    >
      {sections.map(({ key, title, items }) => (
        <div key={key} className={css.section}>
          <h3 className={css.heading}>{title}</h3>
          <ul className={css.row} aria-label={title}>
            {items.map(card)}
          </ul>
        </div>
      ))}
    </SectionCard>
  );
}
