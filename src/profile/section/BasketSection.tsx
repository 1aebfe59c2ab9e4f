/*
 * Shows the user's calorie bank: three figures, the amounts saved by day, and the food ideas that
 * the savings would cover. `useScreenData` gets a read, a refresh and the records to watch, and
 * `PendingState` replaces the whole section until there is a bank. The figures and the history
 * come from the bank as they are; only the choice of ideas is made here. The button at the end
 * leads on to the calorie target screen.
 */
import { useTranslation } from 'react-i18next';
import { formatDate, formatNumber, joined } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { refreshFoodDay } from '../../nutrition/eating.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { BASKET_RECORDS, CALORIE_IDEAS, readCalorieBasket } from '../calorieBasket.ts';
import { formatKcal } from '../formatKcal.ts';

/** Only shows the bank: it awards no points. */
export function BasketSection() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    read: ({ id }) => readCalorieBasket(id),
    refresh: ({ id }) => refreshFoodDay(id),
    watch: BASKET_RECORDS,
  });
  // Data may have arrived with no bank in it, so the check reaches one level deeper than `data`.
  // The destructuring below relies on that.
  if (!status.data?.bank) return <PendingState of={status} />;
  // The rows show `history` from its last entry to its first. `toReversed` makes a copy for this;
  // reversing in place would change the array that the hook still holds, and flip the order again
  // at each render.
  const { savedCalories, todaySavedCalories, scoreBonus, history } = status.data.bank;
  // With 250 kcal saved, an idea of 250 stays and one of 251 goes. The texts are looked up by
  // position in this filtered list, so they fit their ideas only while `CALORIE_IDEAS` runs from
  // the fewest kcal to the most.
  const ideas = CALORIE_IDEAS.filter(({ kcal }) => kcal <= savedCalories);
  return (
    <>
      <Figures>
        <Figure highlight value={formatNumber(savedCalories)} label={t('profileDetail.savedKcal')} />
        <Figure value={formatNumber(todaySavedCalories)} label={t('profileDetail.remainingToday')} />
        <Figure value={formatNumber(scoreBonus)} label={t('profileDetail.scoreBonus')} />
      </Figures>
      <SectionCard
        title={t('profileDetail.lastSevenDays')}
        hint={!history.length && t('profileDetail.noCalorieHistory')}
      >
        {history.length > 0 && (
          <ValueRows>
            {history.toReversed().map((day) => (
              <ValueRow
                key={day.dayKey}
                label={formatDate(day.dayKey, { weekday: 'short', day: 'numeric', month: 'short' })}
                value={joined(`+${formatKcal(day.savedCalories)}`)}
                tone="success"
              />
            ))}
          </ValueRows>
        )}
      </SectionCard>
      <SectionCard title={t('profileDetail.basketIdeas')} hint={!ideas.length && t('profileDetail.keepSavingCalories')}>
        {ideas.length > 0 && (
          <ValueRows>
            {ideas.map(({ name, kcal }, position) => (
              <ValueRow key={name} label={t(`profileDetail.calorieIdeas.${position}`)} value={formatKcal(kcal)} />
            ))}
          </ValueRows>
        )}
      </SectionCard>
      <RaisedButton wide onClick={() => navigation.navigate('KaloriHedefEkrani')}>
        {t('profileDetail.openCalorieTarget')}
      </RaisedButton>
    </>
  );
}
