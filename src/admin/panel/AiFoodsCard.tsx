/*
 * Lists the foods of the dashboard as a sideways strip of buttons, each with averages, a note and
 * a model name. It loads nothing itself: the panel passes the foods in, and a press opens the
 * detail screen with the food's id alone. Undefined foods give a spinner, an empty array gives an
 * empty state, and the count and the list appear only when there is something to show.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber, formatPercent, UNKNOWN } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Spinner } from '../../ui/layout/Spinner.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { VirtualList } from '../../ui/layout/VirtualList.tsx';
import lists from '../lists.module.css';
import css from './panel.module.css';
import type { AdminFood } from './panelRules.ts';

export function AiFoodsCard({ foods }: { foods: AdminFood[] | undefined }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const title = t('adminDashboard.aiFoods.title');
  // Undefined means that the foods have not come, while an empty array is a real answer. This test
  // has to come first, since reading the length of undefined would throw.
  if (!foods) return <SectionCard title={title} aside={<Spinner />} />;
  if (foods.length === 0) {
    return (
      <SectionCard title={title}>
        <EmptyState picture="🍽️" text={t('adminDashboard.aiFoods.empty')} />
      </SectionCard>
    );
  }
  // The note line takes the first text that is not empty: the latest notes, then the ingredients,
  // then a fixed phrase. Ingredients 'rice' and 'egg' read as 'rice, egg', and an empty array
  // joins to an empty string, so it falls through to the phrase. The list hands its items to the
  // function below, which builds one button per food.
  return (
    <SectionCard
      title={title}
      aside={<Badge>{t('adminDashboard.common.recordCount', { count: foods.length })}</Badge>}
      hint={t('adminDashboard.aiFoods.hint')}
    >
      <StatusLine>{t('adminFoodDetail.subtitle')}</StatusLine>
      <VirtualList sideways label={title} items={foods}>
        {(food) => (
          <button
            type="button"
            className={css.food}
            onClick={() => navigation.navigate('AdminGidaDetay', { foodId: food.id })}
          >
            <Badge>
              {formatNumber(food.sampleCount)} {t('adminDashboard.aiFoods.samples')}
            </Badge>
            <span className={css.foodName} translate="no">
              {food.name || UNKNOWN}
            </span>
            <span className={css.calories}>
              {formatNumber(food.averageCalories)} {t('common.kcal')}
            </span>
            <span>
              {formatNumber(food.averagePortionGrams)} {t('adminDashboard.aiFoods.gramsPerPortion')}
            </span>
            <span>
              {t('adminDashboard.aiFoods.confidence')}: {formatPercent(food.averageConfidence)}
            </span>
            <span className={css.notes}>
              {food.latestNotes || food.latestIngredients.join(', ') || t('adminDashboard.aiFoods.noNotes')}
            </span>
            <span className={lists.note}>{food.latestModel || t('adminDashboard.aiFoods.noModel')}</span>
          </button>
        )}
      </VirtualList>
    </SectionCard>
  );
}
