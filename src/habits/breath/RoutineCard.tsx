import { mdiPause, mdiPlay } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './breath.module.css';
import { Lungs } from './Lungs.tsx';
import type { useBreathRoutine } from './useBreathRoutine.ts';

export function RoutineCard({ routine }: { routine: ReturnType<typeof useBreathRoutine> }) {
  const { t } = useTranslation();
  const { preset, phase, startedAt, isRunning } = routine;
  const action = phase === 'inhale' || phase === 'exhale' ? phase : 'hold';
  // Nobody is told to hold their breath once the routine is over.
  const isOver = routine.secondsLeft === 0;
  return (
    <SectionCard>
      <div className={css.guide}>
        <h2 aria-live="assertive">{isOver ? t('app.breath.done') : t(`breath.${action}`)}</h2>
        <p>{isOver ? t('app.breath.doneHint') : t(`breath.${action}Hint`)}</p>
      </div>
      <Lungs key={startedAt} phase={startedAt === undefined || isOver ? undefined : phase} seconds={preset[phase]} />
      <Figures perRow={2}>
        <Figure label={t('breath.seconds')} value={formatNumber(routine.secondsLeft)} />
        <Figure label={t('breath.cycle')} value={`${formatNumber(routine.cycle)}/${formatNumber(preset.cycles)}`} />
      </Figures>
      <ButtonRow>
        <RaisedButton
          icon={isRunning ? mdiPause : mdiPlay}
          onClick={isRunning ? routine.stopRoutine : routine.startRoutine}
        >
          {isRunning ? t('breath.stop') : t('breath.start')}
        </RaisedButton>
        <RaisedButton look="soft" tone="light" onClick={routine.resetRoutine}>
          {t('breath.reset')}
        </RaisedButton>
      </ButtonRow>
    </SectionCard>
  );
}
