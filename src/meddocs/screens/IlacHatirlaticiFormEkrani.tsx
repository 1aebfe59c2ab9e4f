import type { ComponentProps } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDate } from '../../core/i18n/format.ts';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { SwitchRow } from '../../ui/forms/SwitchRow.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { mealLabel } from '../labels.ts';
import type { Frequency } from '../reminders/doseSchedule.ts';
import { FREQUENCY_CHOICES, hasReminders, isFromPaper, lacksTimes, lacksWeekday } from '../reminders/medicineForm.ts';
import { DocumentNotFound } from './DocumentNotFound.tsx';
import { NextDoses } from './NextDoses.tsx';
import css from './screens.module.css';
import { UsualTimes } from './UsualTimes.tsx';
import { useDocument } from './useDocuments.ts';
import { useMedicineForm } from './useMedicineForm.ts';
import { WeekdayChoice } from './WeekdayChoice.tsx';

const REMINDER_HINTS: Partial<Record<Frequency | 'other' | 'unknown', string>> = {
  asNeeded: 'app.meddocs.form.asNeededHint',
  other: 'app.meddocs.form.otherHint',
  unknown: 'app.meddocs.form.notYetHint',
};
const MEAL_STATES = ['ac', 'tok', 'farketmez', 'belirsiz'] as const;

export default function IlacHatirlaticiFormEkrani({ route }: ScreenProps<'IlacHatirlaticiFormu'>) {
  const { t } = useTranslation();
  const { belgeId, ilacId, taslakIlac } = route.params ?? {};
  const status = useDocument(belgeId);

  if (!taslakIlac && status.data === undefined) return <PendingState page of={status} />;
  const ilac = taslakIlac ?? status.data?.ilaclar.find(({ id }) => id === ilacId);
  if (!ilac) {
    const missing = t('documentModule.medicineForm.notFoundTitle');
    return <DocumentNotFound title={t('documentModule.medicineForm.title')} missing={missing} />;
  }
  return <MedicineForm key={`${belgeId} ${ilac.id}`} belgeId={belgeId} ilac={ilac} />;
}

function MedicineForm({ belgeId, ilac }: { belgeId?: string; ilac: MedicationRecord }) {
  const { t } = useTranslation();
  const { form, doubts, choices, edited, choose, save, ...fields } = useMedicineForm(belgeId, ilac);
  const { frequency } = choices;
  const canRing = hasReminders(frequency);
  const asksForEnd = canRing && frequency && isFromPaper(ilac) && !fields.end;
  const asksForTimes = canRing && lacksTimes(ilac, frequency);

  const label = (name: string) => t(`documentModule.medicineForm.fields.${name}`);
  const words = (name: string) => ({
    label: label(name),
    placeholder: t(`documentModule.medicineForm.placeholders.${name}`),
    autoComplete: 'off',
  });
  const dateField = (name: 'start' | 'end') => {
    const day = fields.dayOf(name);
    return {
      ...form.field(name),
      label: label(`${name}Date`),
      placeholder: t('app.meddocs.form.dateFormat'),
      hint: day && formatDate(day, { dateStyle: 'long' }), // how it was read
      autoComplete: 'off',
    };
  };

  return (
    <ScreenBody title={t('documentModule.medicineForm.title')} subtitle={t('documentModule.medicineForm.subtitle')}>
      <Form form={form} onSubmit={save}>
        <SectionCard>
          <ReminderLimits />
          <TextField {...doubts.field('name', label('name'))} {...words('name')} />
          <FieldRow>
            <TextField {...doubts.field('dose', label('dose'))} {...words('dose')} />
            <TextField {...form.field('unit')} {...words('doseUnit')} />
          </FieldRow>
        </SectionCard>
        <SectionCard>
          {isFromPaper(ilac) && <PaperWords ilac={ilac} />}
          <Choice
            label={label('frequency')}
            chips={FREQUENCY_CHOICES.map((value) => ({ value, label: t(`app.meddocs.frequency.${value}`) }))}
            selected={frequency}
            onSelect={(chosen) => choose({ frequency: chosen })}
          />
          {!frequency && <StatusLine tone="warning">{t('app.meddocs.form.howOften')}</StatusLine>}
          {frequency === 'weekly' && (
            <WeekdayChoice weekday={choices.weekday} onSelect={(weekday) => choose({ weekday })} />
          )}
          {canRing && (
            <TextField
              {...form.field('times')}
              {...words('times')}
              value={fields.times}
              onChange={fields.writeTimes}
              hint={asksForTimes && t('app.meddocs.form.timesNotRead')}
            />
          )}
          {asksForTimes && <UsualTimes times={fields.times} onChange={fields.writeTimes} />}
          <FieldRow>
            <TextField {...dateField('start')} />
            <TextField {...dateField('end')} value={fields.end} onChange={fields.writeEnd} />
          </FieldRow>
          {asksForEnd && <StatusLine tone="warning">{t('app.meddocs.form.untilWhen')}</StatusLine>}
          <Choice
            label={label('mealState')}
            chips={MEAL_STATES.map((value) => ({ value, label: mealLabel(value) }))}
            selected={choices.meal}
            onSelect={(meal) => choose({ meal })}
          />
          <TextField {...form.field('note')} {...words('note')} lines={3} />
        </SectionCard>
        <SectionCard>
          <SwitchRow
            label={t('documentModule.medicineForm.reminderActive')}
            hint={t(REMINDER_HINTS[frequency ?? 'unknown'] ?? 'documentModule.medicineForm.reminderHelp')}
            checked={edited.aktifMi}
            disabled={!canRing}
            onChange={(isReminderOn) => choose({ isReminderOn })}
          />
        </SectionCard>
        {fields.isUnsaved && <StatusLine tone="warning">{t('app.unsaved.note')}</StatusLine>}
        {edited.aktifMi && !lacksWeekday(edited) && <NextDoses ilac={edited} />}
        <RaisedButton type="submit" busy={form.isBusy} busyLabel={t('documentModule.common.saving')}>
          {t('common.save')}
        </RaisedButton>
      </Form>
    </ScreenBody>
  );
}

/** What the user compares the answer with. A heading such as "STOP" counts for all that stands below it. */
function PaperWords({ ilac: { heading, not } }: { ilac: MedicationRecord }) {
  const { t } = useTranslation();
  return (
    <figure className={css.paper}>
      <figcaption>{t('app.meddocs.form.onPaper')}</figcaption>
      <blockquote translate="no" dir="auto">
        {heading && <strong>{heading}</strong>}
        {not}
      </blockquote>
    </figure>
  );
}

/** Chips under a visible label. The group has the same name, so screen readers skip the label. */
function Choice<T extends string>(props: ComponentProps<typeof ChoiceChips<T>>) {
  return (
    <div className={css.choice}>
      <span className={css.choiceLabel} aria-hidden="true">
        {props.label}
      </span>
      <ChoiceChips {...props} />
    </div>
  );
}
