import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { refreshBodyFigures } from '../../core/records/body/bodyFigures.ts';
import {
  SURVEY_CHOICES,
  type SurveyChoice,
  type SurveyNumber,
  type SurveyPayload,
  toPayload,
} from '../../nutrition/survey/surveyRules.ts';
import { readSurvey } from '../../nutrition/survey/surveyService.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Modal } from '../../ui/layout/Modal.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { MenuPicker } from '../../ui/pickers/MenuPicker.tsx';
import { saveCalorieSurvey } from '../calorieBasket.ts';
import css from './Profil.module.css';
import { Lines } from './ProgressStat.tsx';

/** `label` ends the key `profileScreen.calorieSurvey…`; `unit` is the text that takes the value. */
const CALORIE_SURVEY_PICKERS: Record<
  SurveyNumber,
  { label: string; from: number; to: number; step?: number; unit?: string }
> = {
  age: { label: 'AgeLabel', from: 18, to: 100 },
  heightCm: { label: 'HeightLabel', from: 140, to: 210, unit: 'app.social.units.cm' },
  weightKg: { label: 'WeightLabel', from: 35, to: 180, unit: 'app.social.units.kg' },
  workHoursPerDay: { label: 'WorkHoursLabel', from: 0, to: 16, unit: 'profileScreen.calorieSurveyHoursValue' },
  sittingHours: { label: 'SittingHoursLabel', from: 0, to: 16, unit: 'profileScreen.calorieSurveyHoursValue' },
  weeklyExerciseDays: {
    label: 'ExerciseDaysLabel',
    from: 0,
    to: 7,
    unit: 'profileScreen.calorieSurveyDaysPerWeekValue',
  },
  averageDailySteps: {
    label: 'DailyStepsLabel',
    from: 1000,
    to: 20_000,
    step: 500,
    unit: 'profileScreen.calorieSurveyStepsValue',
  },
};

/** A stored answer between or beyond the steps, such as 78.5 kg, is an option too. */
function optionsOf(name: SurveyNumber, current: number): number[] {
  const { from, to, step = 1 } = CALORIE_SURVEY_PICKERS[name];
  const steps = Array.from({ length: (to - from) / step + 1 }, (_, i) => from + i * step);
  return [...new Set([...steps, current])].sort((a, b) => a - b);
}

/** The questions from which the daily calorie target is calculated. */
export function SurveyDialog({ userId, onClose }: { userId: string; onClose: () => void }) {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readSurvey(id), refresh: ({ id }) => refreshBodyFigures(id) });
  const [edits, setEdits] = useState<Partial<SurveyPayload>>({});
  const { isBusy, run } = useBusy();
  const stored = status.data && toPayload(status.data.form);
  const answers = stored && { ...stored, ...edits };
  const text = (name: string, values = {}) => t(`profileScreen.calorieSurvey${name}`, values);

  async function save() {
    if (!answers) return;
    const kcal = await logErrors('Ayrintili kalori anketi kaydedilemedi', saveCalorieSurvey(userId, answers));
    if (!kcal)
      return void phone.dialogs.alert(t('profileScreen.saveErrorTitle'), t('profileScreen.calorieTargetSaveFailed'));
    onClose();
    void phone.dialogs.alert(t('profileScreen.savedTitle'), text('SavedBody', { value: formatNumber(kcal) }));
  }

  const heading = (name: string) => (
    <div className={css.group}>
      <h3 className={css.label}>{text(`Section${name}Title`)}</h3>
      <Lines lines={[text(`Section${name}Hint`)]} />
    </div>
  );
  const picker = (name: SurveyNumber) => {
    const { label, unit } = CALORIE_SURVEY_PICKERS[name];
    const current = answers?.[name] ?? 0;
    const optionText = (number: number) => {
      const value = formatNumber(number, { maximumFractionDigits: 1 });
      return unit ? t(unit, { value }) : value;
    };
    return (
      <MenuPicker
        caption={text(label)}
        subtitle={text('PickerBody')}
        closeText={text('PickerClose')}
        options={optionsOf(name, current).map((value) => ({ value, label: optionText(value) }))}
        selected={current}
        onSelect={(value) => setEdits({ ...edits, [name]: value })}
      />
    );
  };
  const chips = (name: SurveyChoice) => {
    const { label, options } = SURVEY_CHOICES[name];
    return (
      <div className={css.group}>
        <Lines lines={[text(label)]} />
        <ChoiceChips<string>
          label={text(label)}
          chips={Object.entries(options).map(([value, key]) => ({ value, label: text(key) }))}
          selected={answers?.[name]}
          onSelect={(value) => setEdits({ ...edits, [name]: value })}
        />
      </div>
    );
  };

  return (
    <Modal
      kind="sheet"
      title={text('Title')}
      subtitle={text('Body')}
      staysOnTapOutside
      locked={isBusy}
      onClose={onClose}
      actions={
        <>
          <RaisedButton tone="light" disabled={isBusy} onClick={onClose}>
            {text('Cancel')}
          </RaisedButton>
          <RaisedButton
            disabled={!answers}
            busy={isBusy}
            busyLabel={t('profileScreen.saving')}
            onClick={() => run(save)}
          >
            {text('Save')}
          </RaisedButton>
        </>
      }
    >
      {answers ? (
        <>
          <TargetAdvice />
          {heading('Basics')}
          {picker('age')}
          {picker('heightCm')}
          {picker('weightKg')}
          {chips('sex')}
          {heading('Goal')}
          {chips('goalMode')}
          {heading('Activity')}
          {chips('occupationActivity')}
          {picker('workHoursPerDay')}
          {picker('sittingHours')}
          {picker('weeklyExerciseDays')}
          {picker('averageDailySteps')}
          <StatusLine>{text('InfoNote')}</StatusLine>
        </>
      ) : (
        <PendingState of={status} />
      )}
    </Modal>
  );
}
