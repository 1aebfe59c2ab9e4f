import { mdiClipboardTextOutline } from '@mdi/js';
import { startTransition, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { CalorieGoalSetting } from '../../core/records/nutrition/calorieGoalRules.ts';
import { explanationKey } from '../../core/records/nutrition/calorieGoalRules.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { isDemoId } from '../../shared/demoUser.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Slider } from '../../ui/forms/Slider.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useDraft } from '../../ui/hooks/useDraft.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { CALORIE_TARGET_MAX, saveCalorieTarget } from '../calorieBasket.ts';
import { formatKcal } from '../formatKcal.ts';
import css from './Profil.module.css';
import { SurveyDialog } from './SurveyDialog.tsx';

interface TargetEditorProps {
  userId: string;
  goal: CalorieGoalSetting;
  /** kcal */
  min: number;
  /** Resolves when `goal` has been read again. */
  onSaved: () => Promise<void>;
}

/** Today's calorie target: a slider that saves when it is let go, and the way to the survey. */
export function TargetEditor({ userId, goal, min, onSaved }: TargetEditorProps) {
  const { t } = useTranslation();
  /** Chosen, and not stored yet. */
  const [chosen, setChosen] = useDraft<number>();
  const [isSurveyOpen, setSurveyOpen] = useState(false);
  const { isBusy, run } = useBusy();
  const value = chosen ?? Math.min(Math.round(goal.value), CALORIE_TARGET_MAX);
  const isRecommended = goal.source === 'recommended' || goal.source === 'detailed_recommendation';
  const tell = (title: string, body: string) =>
    void phone.dialogs.alert(t(`profileScreen.${title}`), t(`profileScreen.${body}`, { target: formatNumber(value) }));

  /** Returns whether the shown value is the stored one now. After a failure it stays, for another try. */
  async function save(kcal: number | undefined): Promise<boolean> {
    if (kcal === undefined) return true;
    setChosen(kcal);
    const isSaved = await logErrors('Kalori hedefi kaydedilemedi', saveCalorieTarget(userId, kcal));
    if (isSaved === undefined) {
      tell('saveErrorTitle', 'calorieTargetSaveFailed');
      return false;
    }
    if (isSaved) await onSaved();
    else tell('calorieTargetRequiredTitle', 'calorieTargetRequiredBody');
    // Another one may have been chosen meanwhile.
    startTransition(() => setChosen((latest) => (latest === kcal ? undefined : latest)));
    return isSaved;
  }

  async function saveAndConfirm() {
    if (!(await save(chosen))) return;
    tell('savedTitle', isDemoId(userId) ? 'calorieTargetSavedLocalDemo' : 'calorieTargetSavedLocal');
  }

  /** What could not be stored gives way to the survey's target. */
  function closeSurvey() {
    setSurveyOpen(false);
    setChosen(undefined);
  }

  return (
    <div className={css.part}>
      <TargetAdvice />
      <Slider
        label={t('profileScreen.calorieBasketDailyGoalTitle')}
        min={min}
        max={CALORIE_TARGET_MAX}
        value={value}
        format={formatKcal}
        onChange={save}
      />
      {isRecommended && (
        <div className={css.lines}>
          <p>
            <Badge>
              {t(goal.source === 'recommended' ? 'app.profile.recommended' : 'app.profile.detailedRecommendation')}
            </Badge>
          </p>
          <p>{t(explanationKey(goal.explanation))}</p>
        </div>
      )}
      <RaisedButton
        wide
        look="soft"
        busy={isBusy}
        busyLabel={t('profileScreen.saving')}
        onClick={() => run(saveAndConfirm)}
      >
        {t('common.save')}
      </RaisedButton>
      <RaisedButton wide look="soft" tone="light" icon={mdiClipboardTextOutline} onClick={() => setSurveyOpen(true)}>
        {t(isRecommended ? 'profileScreen.calorieSurveyOpenDetailed' : 'profileScreen.calorieSurveyOpenBetter')}
      </RaisedButton>
      {isSurveyOpen && <SurveyDialog userId={userId} onClose={closeSurvey} />}
    </div>
  );
}
