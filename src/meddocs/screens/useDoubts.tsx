import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DoubtfulField, MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import type { FormState } from '../../ui/hooks/useForm.ts';
import type { MedicineTexts } from '../reminders/medicineForm.ts';
import css from './screens.module.css';

/** The fields that were hard to read in the picture. Each says so until the user changes or confirms it. */
export function useDoubts({ doubtfulFields = [] }: MedicationRecord, form: FormState<keyof MedicineTexts>) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(doubtfulFields);
  const settle = (name: DoubtfulField) => setOpen((before) => before.filter((other) => other !== name));

  return {
    hasDoubts: open.length > 0,
    field(name: DoubtfulField, label: string) {
      const field = form.field(name);
      const doubt = open.includes(name) && (
        <span className={css.doubt}>
          {t('app.meddocs.doubt.hint')}
          <LinkButton aria-label={`${label}: ${t('app.meddocs.doubt.confirm')}`} onClick={() => settle(name)}>
            {t('app.meddocs.doubt.confirm')}
          </LinkButton>
        </span>
      );
      return {
        ...field,
        error: field.error || doubt,
        onChange(text: string) {
          settle(name);
          field.onChange(text);
        },
      };
    },
    /** Leads to the first of them. */
    ask: () => form.refuse({ title: t('app.meddocs.doubt.title'), body: t('app.meddocs.doubt.body'), fields: [] }),
  };
}
