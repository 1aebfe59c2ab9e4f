import { mdiCalculatorVariantOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import picture from '../../assets/images/profile-cards/calories.svg';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { refreshBodyFigures } from '../../core/records/body/bodyFigures.ts';
import { phone } from '../../phone/index.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { useUnsavedQuestion } from '../../ui/hooks/useUnsavedQuestion.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { TargetAdvice } from '../../ui/layout/TargetAdvice.tsx';
import { KcalFigure } from '../KcalFigure.tsx';
import css from '../nutrition.module.css';
import {
  answerError,
  type CalorieSurveyForm,
  SURVEY_CHOICES,
  type SurveyChoice,
  type SurveyNumber,
  targetOf,
  toPayload,
} from './surveyRules.ts';
import { readSurvey, saveSurveyAsGoal } from './surveyService.ts';

export default function KaloriHedefEkrani() {
  const status = useScreenData({ read: ({ id }) => readSurvey(id), refresh: ({ id }) => refreshBodyFigures(id) });
  if (!status.data || !status.user) return <PendingState page of={status} />;
  return <Survey key={status.user.id} userId={status.user.id} stored={status.data} onSaved={status.reread} />;
}

interface SurveyProps {
  userId: string;
  stored: Awaited<ReturnType<typeof readSurvey>>;
  onSaved: () => Promise<void>;
}

function Survey({ userId, stored, onSaved }: SurveyProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // Kept apart from the stored answers, so that a late reply of the server never replaces them.
  const [edits, setEdits] = useState<Partial<CalorieSurveyForm>>({});
  const [savedEdits, setSavedEdits] = useState(edits);
  const { isBusy, run } = useBusy();
  const form = { ...stored.form, ...edits };
  const isUnsaved = JSON.stringify(form) !== JSON.stringify({ ...stored.form, ...savedEdits });
  const answers = toPayload(form);
  const text = (name: string) => t(`profileScreen.calorieSurvey${name}`);
  const edit = (name: keyof CalorieSurveyForm, value: string) => setEdits((before) => ({ ...before, [name]: value }));

  async function save() {
    const tell = (title: string, body: string, values = {}) =>
      void phone.dialogs.alert(t(`profileScreen.${title}`), t(`profileScreen.${body}`, values));
    if (!answers) return tell('calorieTargetRequiredTitle', 'calorieTargetRequiredBody');
    try {
      const value = formatNumber(await saveSurveyAsGoal(userId, answers));
      setSavedEdits(edits);
      await onSaved();
      tell('savedTitle', 'calorieSurveySavedBody', { value });
      return true;
    } catch (error) {
      console.error('Ayrıntılı kalori anketi kaydedilemedi', error);
      return tell('saveErrorTitle', 'calorieTargetSaveFailed');
    }
  }
  const { saving } = useUnsavedQuestion({ isUnsaved, save: () => run(save) });

  const numberField = (name: SurveyNumber, label: string, unitKey?: string) => {
    const error = answerError(form, name);
    return (
      <TextField
        label={text(label)}
        value={form[name]}
        inputMode={name === 'averageDailySteps' ? 'numeric' : 'decimal'}
        autoComplete="off"
        maxLength={7}
        suffix={unitKey && t(unitKey)}
        error={error && t(error)}
        onChange={(typed) => edit(name, typed)}
      />
    );
  };
  const chips = (name: SurveyChoice, { label, options } = SURVEY_CHOICES[name]) => (
    <div className={css.group}>
      <p className={css.label}>{text(label)}</p>
      <ChoiceChips<string>
        label={text(label)}
        chips={Object.entries(options).map(([value, key]) => ({ value, label: text(key) }))}
        selected={form[name]}
        onSelect={(value) => edit(name, value)}
      />
    </div>
  );

  return (
    <ScreenBody
      eyebrow={t('profileDetail.calorie.eyebrow')}
      title={text('Title')}
      subtitle={text('Body')}
      aside={<img className={css.picture} src={`${picture}#icon`} alt="" />}
    >
      <HeroCard
        eyebrow={t('profileDetail.calorie.calculatedTarget')}
        figure={<KcalFigure value={answers ? targetOf(answers) : undefined} />}
        text={answers ? t('app.stored.goal.detailed') : text('InfoNote')}
      >
        {(isUnsaved || (answers && stored.todaysTarget !== targetOf(answers))) && (
          <StatusLine tone="warning">
            {isUnsaved && `${t('app.unsaved.note')} `}
            {t('app.nutrition.survey.todaysTarget', { value: formatNumber(stored.todaysTarget) })}
          </StatusLine>
        )}
        {stored.savedTarget && (
          <p>
            <Badge>{t('profileDetail.calorie.savedTarget', { value: formatNumber(stored.savedTarget) })}</Badge>
          </p>
        )}
      </HeroCard>

      <SectionCard title={text('SectionBasicsTitle')} hint={text('SectionBasicsHint')}>
        {numberField('age', 'AgeLabel')}
        <FieldRow>
          {numberField('heightCm', 'HeightLabel', 'app.nutrition.survey.cm')}
          {numberField('weightKg', 'WeightLabel', 'app.nutrition.survey.kg')}
        </FieldRow>
        {chips('sex')}
      </SectionCard>

      <SectionCard title={text('SectionGoalTitle')} hint={text('SectionGoalHint')}>
        {chips('goalMode')}
      </SectionCard>

      <SectionCard title={text('SectionActivityTitle')} hint={text('SectionActivityHint')}>
        {chips('occupationActivity')}
        {numberField('workHoursPerDay', 'WorkHoursLabel', 'profileDetail.units.hours')}
        {numberField('sittingHours', 'SittingHoursLabel', 'profileDetail.units.hours')}
        {numberField('weeklyExerciseDays', 'ExerciseDaysLabel', 'profileDetail.units.days')}
        {numberField('averageDailySteps', 'DailyStepsLabel', 'profileDetail.units.steps')}
      </SectionCard>

      <StatusLine>{text('InfoNote')}</StatusLine>
      <TargetAdvice />
      <RaisedButton
        wide
        icon={mdiCalculatorVariantOutline}
        busy={isBusy}
        busyLabel={t('profileScreen.saving')}
        onClick={() => saving(() => run(save))}
      >
        {text('Save')}
      </RaisedButton>
      <RaisedButton
        wide
        look="soft"
        tone="light"
        onClick={() => navigation[isUnsaved ? 'popTo' : 'navigate']('GunlukKalori')}
      >
        {t('profileDetail.calorie.openDailyRecords')}
      </RaisedButton>
    </ScreenBody>
  );
}
