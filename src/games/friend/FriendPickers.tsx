import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import type { FriendFood } from '../../core/records/games/friendGame.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './friend.module.css';
import { activityTitleKey, caloriesOf, FRIEND_ACTIVITIES, FRIEND_FOODS, type FriendActivity } from './friendTables.ts';
import { kcalText } from './friendTexts.ts';

function Choice(props: { emoji: string; title: string; lines: string[]; onClick: () => void }) {
  return (
    <li>
      <button type="button" className={css.choice} onClick={props.onClick}>
        <span className={css.emoji} aria-hidden="true">
          {props.emoji}
        </span>
        <strong>{props.title}</strong>
        {props.lines.map((line) => (
          <span key={line}>{line}</span>
        ))}
      </button>
    </li>
  );
}

export function FriendFoodPicker({ given, onSelect }: { given: FriendFood[]; onSelect: (food: FriendFood) => void }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('friendGame.feedAvatar')} hint={t('friendGame.feedSubtitle')}>
      <ul className={css.lane}>
        {FRIEND_FOODS.map((food) => (
          <Choice
            key={food.id}
            emoji={food.emoji}
            title={t(food.nameKey)}
            lines={[kcalText(caloriesOf(food), t)]}
            onClick={() => onSelect(food)}
          />
        ))}
      </ul>
      <h3 className={css.laneTitle}>{t('friendGame.selectedFoods')}</h3>
      {given.length === 0 ? (
        <p className={css.quiet}>{t('friendGame.noFoodSelected')}</p>
      ) : (
        <ol className={css.plate}>
          {given.map((food, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: foods repeat, and the list only grows at its end
            <li key={i}>
              <span aria-hidden="true">{food.emoji}</span> <strong>{t(food.nameKey)}</strong>{' '}
              {kcalText(caloriesOf(food), t)}
            </li>
          ))}
        </ol>
      )}
    </SectionCard>
  );
}

const LANES = [
  { titleKey: 'friendGame.activityLaneSteady', look: css.cool },
  { titleKey: 'friendGame.activityLaneBoost', look: css.warm },
];

export function ActivityButtonRow({ onPress }: { onPress: (activity: FriendActivity) => void }) {
  const { t } = useTranslation();
  return (
    <SectionCard title={t('friendGame.selectActivity')} hint={t('friendGame.activitySubtitle')}>
      {LANES.map(({ titleKey, look }, lane) => [
        <h3 key={titleKey} className={css.laneTitle}>
          {t(titleKey)}
        </h3>,
        <ul key={look} className={clsx(css.lane, look)}>
          {FRIEND_ACTIVITIES.filter((_, i) => i % 2 === lane).map((activity) => (
            <Choice
              key={activity.id}
              emoji={activity.emoji}
              title={t(activityTitleKey(activity))}
              lines={[
                t('friendGame.activityBurnValue', { value: activity.calories }),
                t('friendGame.activityEnergyCost', { value: activity.energyCost }),
              ]}
              onClick={() => onPress(activity)}
            />
          ))}
        </ul>,
      ])}
    </SectionCard>
  );
}
