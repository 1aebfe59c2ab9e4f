import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { BREATH_PRESETS, rhythmOf, routineSeconds } from './breathRules.ts';
import { readBreathData, saveReminderChoice, saveRoutine } from './breathService.ts';
import { MonthCard, ReminderCard } from './MonthCards.tsx';
import { RoutineCard } from './RoutineCard.tsx';
import { useBreathRoutine } from './useBreathRoutine.ts';

const CHIPS = BREATH_PRESETS.map((preset) => ({ value: preset.key, label: rhythmOf(preset) }));

/** A paced breathing routine, and the last 30 days of them. */
export default function NefesEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readBreathData(id) });
  const { data, user } = status;

  const store = (save: (userId: string) => Promise<void>) => {
    if (!user) return;
    save(user.id).then(status.reread, (error) => {
      console.warn('[Breath] not saved:', error);
      phone.toasts.show(t('app.vitals.notSaved'), 'long');
    });
  };
  const routine = useBreathRoutine((preset) => store((userId) => saveRoutine(userId, preset)));
  const handleReminderChoice = (enabled: boolean) => store((userId) => saveReminderChoice(userId, enabled));

  if (!data) return <PendingState page of={status} />;
  return (
    <ScreenBody title={t('breath.title')} subtitle={t('breath.subtitle')}>
      <ChoiceChips
        label={t('breath.title')}
        chips={CHIPS}
        selected={routine.preset.key}
        onSelect={routine.choosePreset}
      />
      <RoutineCard routine={routine} />
      <MonthCard stats={data.stats} routineMinutes={Math.round(routineSeconds(routine.preset) / 60)} />
      <ReminderCard reminder={data.reminder} onChoose={handleReminderChoice} />
    </ScreenBody>
  );
}
