/*
 * Puts the water screen together: useWaterDay supplies the day, the counts and the handlers, and
 * the cards receive them as props. Changes to the target, the glasses and the reminder go back
 * through the hook's handlers, whereas the drinks card gets nothing but the user id. The cards
 * below the glasses are wrapped in Later.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Confetti } from '../../ui/layout/Confetti.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { BeverageCard } from './BeverageCard.tsx';
import { GlassesCard } from './GlassesCard.tsx';
import { ReminderCard } from './ReminderCard.tsx';
import { TargetValuePicker } from './TargetValuePicker.tsx';
import { useWaterDay } from './useWaterDay.ts';
import { GLASS_ML } from './waterRules.ts';

/** The day's glasses of water, the other drinks, and what reminds of them. */
export default function SuTakipAnimasyon() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const water = useWaterDay();

  const { day } = water;
  // This return has to stay below the hooks, since React needs the same hooks in the same order at
  // every render. Past it, day is known to be set.
  if (!day) return <PendingState page of={water.status} />;
  const { targetGlasses } = day;
  // The key on BeverageCard makes React mount a new card for another user, so no state of the
  // previous user's card is carried over.
  return (
    <ScreenBody
      title={t('waterAnim.title')}
      subtitle={t('waterAnim.liveSubtitle', { glasses: targetGlasses, total: formatNumber(targetGlasses * GLASS_ML) })}
    >
      {water.isCelebrating && <Confetti />}
      <TargetValuePicker value={targetGlasses} onChange={water.handleTargetCupSelect} />
      <GlassesCard
        count={water.waterCount}
        filled={day.waterCount}
        target={targetGlasses}
        pours={water.pours}
        onAdd={water.bardakEkle}
        onRemove={water.bardakAzalt}
      />
      <Later>
        <TargetAdvice />
        <BeverageCard key={day.userId} userId={day.userId} />
        <ReminderCard settings={day.reminder} onChange={water.handleReminderSelect} />
        <RaisedButton wide onClick={() => navigation.navigate('SuYarisi')}>
          {t('waterAnim.goRace')}
        </RaisedButton>
      </Later>
    </ScreenBody>
  );
}
