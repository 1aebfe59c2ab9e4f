/*
 * Draws one weekly category as a card: the ranking, then the names of those without data, then a
 * button that unfolds both. The category's key picks the texts and the unit, and a single rule,
 * isShown, decides for both lists who is visible while the card is folded. Whether the friends'
 * figures are still on their way decides between a loading text and a statement that there is no
 * data.
 */
import type { TFunction } from 'i18next';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber, joined } from '../../core/i18n/format.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { describeActivity } from '../../ui/friends/challengeActivities.ts';
import { UserNames } from '../../ui/friends/UserText.tsx';
import { RankedList, RankedRow } from '../../ui/layout/RankedList.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './CategoryCard.module.css';
import type { AllowedUser, WeeklyCategory } from './leaderboardRules.ts';

const POINTS = 'leaderboard.pointsValue';
/** By category key: the group of its title and description, and the text of a value. */
const TEXTS: Record<string, { group: string; unit: string; digits?: number }> = {
  'weekly-steps': { group: 'steps', unit: 'awardsScreen.values.steps' },
  'weekly-water': { group: 'water', unit: 'awardsScreen.values.glasses' },
  'weekly-jumps': { group: 'jumps', unit: 'awardsScreen.values.jumps' },
  'weekly-food-basket': { group: 'foodBasket', unit: POINTS },
  'weekly-calorie-balance': { group: 'calories', unit: 'app.social.units.kcalOff' },
  'weekly-sleep-balance': { group: 'sleep', unit: 'app.social.units.hoursAverage', digits: 1 },
  'weekly-quiz-awareness': { group: 'quiz', unit: POINTS },
};
/**
 * For keys that TEXTS does not hold, such as the 'activity-…' ones, whose number depends on the
 * challenges.
 */
const ACTIVITY_TEXTS = { group: 'activity', unit: POINTS, digits: 0 };

/** Until the card is opened. The user's own row always shows. */
const SHOWN = 3;

export const nameOf = (user: AllowedUser, t: TFunction) => (user.isCurrentUser ? t('challenge.self') : user.name);

interface CategoryCardProps {
  category: WeeklyCategory;
  /** The friends' figures are still on their way. */
  isWaiting: boolean;
}

export function CategoryCard({ category: { key, activityType, entries, withoutData }, isWaiting }: CategoryCardProps) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const { group, unit, digits } = TEXTS[key] ?? ACTIVITY_TEXTS;
  // The fixed categories have no activityType, hence the fallback to an empty string; the
  // activity's name is there for the title of the activity group.
  const title = t(`app.social.categories.${group}.title`, { activity: describeActivity(activityType ?? '', t).name });
  // The index is the position in the list being filtered, so the ranking and the list of names
  // each get their own first three.
  const isShown = (user: AllowedUser, index: number) => isOpen || index < SHOWN || user.isCurrentUser;
  // Empty while friends' figures may still arrive, since they would be named too early. It is also
  // empty without entries: the card then says once that there is no data, which covers everybody.
  const missing = entries.length > 0 && !isWaiting ? withoutData : [];
  const missingNames = missing.filter(isShown).map((user) => nameOf(user, t));
  // True when at least one row or name is hidden. With five entries and the user fifth, positions
  // 1, 2, 3 and 5 show and the fourth is cut. With five missing and the user among the first
  // three, three names show, followed by +2.
  const isCut = !entries.every(isShown) || missingNames.length < missing.length;

  // An open card cuts nothing, so isCut alone would remove the button that folds it again; isOpen
  // keeps it there. Rows take their place from the entry, so a hidden row leaves the numbers of
  // the others unchanged.
  return (
    <SectionCard title={title} hint={t(`app.social.categories.${group}.description`)} className={css.card}>
      {entries.length > 0 && (
        <RankedList label={title}>
          {entries.map(
            (entry, index) =>
              isShown(entry, index) && (
                <RankedRow
                  key={entry.id}
                  place={entry.place}
                  name={nameOf(entry, t)}
                  value={t(unit, { value: formatNumber(entry.displayValue, digits) })}
                  isOwn={entry.isCurrentUser}
                />
              ),
          )}
        </RankedList>
      )}
      {entries.length === 0 && <p className={css.missing}>{t(isWaiting ? 'common.loading' : 'world.noData')}</p>}
      {missing.length > 0 && (
        <p className={css.missing}>
          <strong>{t('world.noData')}</strong>
          <UserNames names={missingNames} />
          {missingNames.length < missing.length &&
            ` ${joined(`+${formatNumber(missing.length - missingNames.length)}`)}`}
        </p>
      )}
      {(isCut || isOpen) && (
        <LinkButton aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {t(isOpen ? 'app.social.showLess' : 'world.moreRanking')}
        </LinkButton>
      )}
    </SectionCard>
  );
}
