/*
 * Draws a card of members' ratings, with the full count in a badge. The caller hands in the list,
 * and while it is undefined a spinner stands in the badge's place.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber } from '../../core/i18n/format.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import { NewestOf } from '../NewestOf.tsx';
import type { Rating } from './panelRules.ts';

/**
 * The card does not sort, so these are the first ten in the order given. With 23 ratings the badge
 * is handed 23 and ten rows are drawn.
 */
const SHOWN_RATINGS = 10;

/**
 * Undefined and an empty array differ here: only a length of exactly 0 brings up the empty state,
 * so a list that has not come yet is not announced as having no ratings.
 */
export function RatingsCard({ ratings }: { ratings: Rating[] | undefined }) {
  const { t } = useTranslation();
  return (
    <SectionCard
      title={t('adminDashboard.feedback.ratingsTitle')}
      aside={ratings ? <Badge>{t('adminDashboard.common.recordCount', { count: ratings.length })}</Badge> : <Spinner />}
    >
      {ratings?.length === 0 ? (
        <EmptyState picture="⭐" text={t('adminDashboard.feedback.noRatings')} />
      ) : (
        <RowList>
          {ratings?.slice(0, SHOWN_RATINGS).map(({ id, userId, rating, createdAt }) => (
            <ListRow
              key={`${userId} ${id}`}
              title={t('adminDashboard.feedback.user', { userId })}
              line={formatDateTime(createdAt)}
              value={`${formatNumber(rating)}/5`}
            />
          ))}
        </RowList>
      )}
      <NewestOf total={ratings?.length} shown={SHOWN_RATINGS} />
    </SectionCard>
  );
}
