/*
 * Lays out the jump game: the figure, the count with its score and calories, the buttons, and the
 * live sensor readings. The state and actions come from the game hook, and this screen merely
 * decides which button or text fits them. A round runs from start to stop and can then be saved
 * once, or saved directly while counting.
 */
import { mdiPlay, mdiStarOutline, mdiStop } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { describeFall } from '../../safety/safety.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { SaveFailure } from '../shared/SaveFailure.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import { JumpScene } from './JumpScene.tsx';
import { COOLDOWN_MS, jumpCalories } from './jumpRules.ts';
import { useJumpGame } from './useJumpGame.ts';

/**
 * The filtered acceleration swings around zero, and this sign setting drops the minus from a value
 * that rounds to zero: -0.001 shows as 0.00 instead of -0.00.
 */
const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2, signDisplay: 'negative' } as const;

/**
 * The count tells a fresh screen from a stopped round: not counting with 0 jumps is ready, with 5
 * jumps it is stopped.
 */
function statusKey(isCounting: boolean, count: number) {
  if (isCounting) return count > 0 ? 'jump.detected' : 'jump.sensorListening';
  return count > 0 ? 'jump.sessionStopped' : 'jump.ready';
}

export default function ZiptaPuanTopla() {
  const { t } = useTranslation();
  const { counter, isCounting, fall, saving, isStarting, start, stopTracking, save } = useJumpGame();
  // The score figure repeats this number, as one jump is one point. Calories are rounded, so 20
  // jumps show 7 and a single jump shows 0.
  const { count } = counter;
  // Stays undefined until a save has been answered. From then on the save button is done, which
  // keeps the same round from being stored twice.
  const saved = saving.answer;
  // One button both starts and stops, and it is locked during a save so that no new round begins
  // meanwhile. After a failed save, the failure notice takes the place of the save button. A
  // recorded fall takes precedence over the usual status text.
  return (
    <ScreenBody title={t('jump.title')} subtitle={t('jump.subtitle')}>
      <JumpScene count={count} />
      <Figures>
        <Figure label={t('jump.jumpCountLabel')} value={formatNumber(count)} highlight={isCounting} />
        <Figure label={t('jump.scoreLabel')} value={formatNumber(count)} />
        <Figure label={t('jump.caloriesLabel')} value={formatNumber(jumpCalories(count))} />
      </Figures>
      <RaisedButton
        tone={isCounting ? 'slate' : 'blue'}
        icon={isCounting ? mdiStop : mdiPlay}
        busy={isStarting}
        disabled={saving.isSaving}
        onClick={isCounting ? stopTracking : start}
      >
        {t(isCounting ? 'jump.stopButton' : 'jump.startButton')}
      </RaisedButton>
      {saving.hasFailed ? (
        <SaveFailure of={saving} />
      ) : (
        <RaisedButton
          tone="success"
          icon={mdiStarOutline}
          disabled={count === 0 || saved !== undefined}
          done={saved !== undefined}
          busy={saving.isSaving}
          busyLabel={t('quiz.questionScreen.saving')}
          onClick={save}
        >
          {t('jump.saveButton')}
        </RaisedButton>
      )}
      <SectionCard title={t('jump.liveSensorTitle')}>
        <TextLines
          lines={[
            t('jump.statusLine', { value: fall ? describeFall(fall.aciklama) : t(statusKey(isCounting, count)) }),
            t('jump.accelerationLine', { value: formatNumber(counter.filtered, TWO_DECIMALS) }),
            t('jump.gyroLine', { value: formatNumber(counter.gyro, TWO_DECIMALS) }),
            t('jump.cooldownLine', { value: formatNumber(COOLDOWN_MS) }),
            ...(saved ? [t('jump.savedTotalLine', { value: formatNumber(saved.totalJumps) })] : []),
          ]}
        />
      </SectionCard>
      <SectionCard title={t('jump.challengeTitle')}>
        <TextLines lines={[t('jump.challengeBody'), t('jump.challengeThresholds')]} />
      </SectionCard>
    </ScreenBody>
  );
}
