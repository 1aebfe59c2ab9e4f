import { useTranslation } from 'react-i18next';
import { formatDate } from '../../core/i18n/format.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { doseDay, doseTime, frequencyText } from '../labels.ts';
import { dosesAhead, lastDose, readSchedule } from '../reminders/doseSchedule.ts';

const DAYS_SHOWN = 3;

/** What will ring, by the planner's own rules, so that a wrong reading is seen before it is confirmed. */
export function NextDoses({ ilac }: { ilac: MedicationRecord }) {
  const { t } = useTranslation();
  const schedule = readSchedule(ilac, Date.now());
  if (typeof schedule === 'string') return null;
  const days = [...Map.groupBy(dosesAhead(schedule, Date.now()).doses, doseDay)].slice(0, DAYS_SHOWN);
  const last = lastDose(schedule);
  return (
    <SectionCard title={t('app.meddocs.form.nextDoses')} aside={<Badge>{frequencyText(ilac.kullanimSikligi)}</Badge>}>
      {days.length === 0 ? (
        <p>{t('app.meddocs.error.noDose')}</p>
      ) : (
        <ValueRows>
          {days.map(([day, doses]) => (
            <ValueRow key={day} label={day} value={doses.map(doseTime).join(', ')} />
          ))}
          {last && (
            <ValueRow label={t('app.meddocs.form.lastDose')} value={`${formatDate(last)} · ${doseTime(last)}`} />
          )}
        </ValueRows>
      )}
    </SectionCard>
  );
}
