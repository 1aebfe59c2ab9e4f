/*
 * Draws the horse feeding game, whose state and actions come from useHorseFeedingGame. Cards in
 * two lanes feed the horse, the header shows the effect, and a dialog comments on the food just
 * given. Finishing brings up the result card, and the award follows once saving has given an
 * answer. A restart can be chosen at any time.
 */
import { mdiFlagCheckered, mdiRestart } from '@mdi/js';
import { clsx } from 'clsx';
import { useTranslation } from 'react-i18next';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Confetti } from '../../ui/layout/Confetti.tsx';
import { Modal } from '../../ui/layout/Modal.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { reveal } from '../shared/reveal.ts';
import { SaveFailure } from '../shared/SaveFailure.tsx';
import { describeEffect, FoodMenuLane } from './FoodMenuLane.tsx';
import { foodNameKey, foodWarningKey, type GameFood } from './gameFoods.ts';
import { HorseHeader } from './HorseHeader.tsx';
import css from './horse.module.css';
import { DEFAULT_HORSE_LEVEL } from './horseRules.ts';
import { AwardCard, ResultCard, RuleLines } from './ResultCard.tsx';
import { useHorseFeedingGame } from './useHorseFeedingGame.ts';

/**
 * The round's container is keyed by roundId, so a restart mounts the header and both lanes afresh
 * and lets their entry styles play again. On the first round, with id 0, neither the restart class
 * nor the reveal applies, so opening the screen looks plain.
 */
export default function AtiDogruBesleScreen() {
  const { t } = useTranslation();
  const horse = useHorseFeedingGame();
  // These two arrive separately: a result can be on show while its points are still being saved or
  // have failed to save. The finish button is disabled as soon as there's a result. The award is
  // tested against undefined, so an answer of 0 points is shown as well.
  const { result, saving } = horse;
  return (
    <ScreenBody title={t('horseGame.header.title')} subtitle={t('horseGame.header.subtitle')}>
      {horse.isJustRestarted && (
        <div className={css.notice}>
          <StatusLine>{t('horseGame.actions.resetNotice')}</StatusLine>
        </div>
      )}
      <div key={horse.roundId} className={clsx(css.round, horse.roundId > 0 && css.restarted)}>
        <div ref={horse.roundId > 0 ? reveal : undefined} className={css.header}>
          <HorseHeader game={horse.game} />
        </div>
        <h2 className="sr-only">{t('horseGame.foodSectionTitle')}</h2>
        <FoodMenuLane kind="healthy" onFeed={horse.feed} />
        <FoodMenuLane kind="risky" onFeed={horse.feed} />
      </div>
      <ButtonRow>
        <RaisedButton icon={mdiFlagCheckered} disabled={result !== undefined} onClick={horse.finishGame}>
          {t('horseGame.actions.finish')}
        </RaisedButton>
        <RaisedButton tone="light" icon={mdiRestart} onClick={horse.resetGame}>
          {t('horseGame.actions.reset')}
        </RaisedButton>
      </ButtonRow>
      {result && (
        <div ref={reveal}>
          <ResultCard result={result} />
        </div>
      )}
      <SaveFailure of={saving} />
      {saving.answer !== undefined && (
        <div ref={reveal}>
          <AwardCard points={saving.answer} />
          <Confetti />
        </div>
      )}
      <SectionCard title={t('horseGame.rules.title')}>
        <RuleLines rules={DEFAULT_HORSE_LEVEL} />
      </SectionCard>
      {horse.feedback && <FeedbackDialog food={horse.feedback} onClose={horse.clearFeedback} />}
    </ScreenBody>
  );
}

/**
 * Keyed by the type of the food and not by its lane: the risky lane holds both limited and
 * unhealthy foods.
 */
const REACTIONS = { healthy: '💖', limited: '💭', unhealthy: '💢' };

/**
 * Shown while the hook holds a feedback food. Both the OK button and the modal itself close it
 * through onClose, which clears that food.
 */
function FeedbackDialog({ food, onClose }: { food: GameFood; onClose: () => void }) {
  const { t } = useTranslation();
  const title = t(`horseGame.feedback.${food.type}Title`);
  // Healthy foods share one text that names the food; the others bring their own warning. Where
  // that warning reads the same as the title, the subtitle falls back to a general text, so that
  // the dialog doesn't say the same thing twice.
  const message =
    food.type === 'healthy'
      ? t('horseGame.feedback.healthyBody', { name: t(foodNameKey(food)) })
      : t(foodWarningKey(food));
  return (
    <Modal
      title={title}
      subtitle={message === title ? t('horseGame.feedback.unhealthyBody') : message} // the warning of chips is the title
      onClose={onClose}
      actions={<RaisedButton onClick={onClose}>{t('common.ok')}</RaisedButton>}
    >
      <p className={css.bite} aria-hidden="true">
        <span>{food.emoji}</span>🐴<small>{REACTIONS[food.type]}</small>
      </p>
      <p className={css.effect}>{describeEffect(food, t)}</p>
    </Modal>
  );
}
