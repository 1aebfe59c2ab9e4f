import { useTranslation } from 'react-i18next';
import { formatDate } from '../../core/i18n/format.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { doseDay, doseTime, frequencyText } from '../labels.ts';
import { dosesAhead, lastDose, readSchedule } from '../reminders/doseSchedule.ts';

const DAYS_SHOWN = 3;

/** What will ring, by the planner's own rules, so that a wrong reading is seen before it is confirmed. */
export function NextDoses({ ilac }: { ilac: MedicationRecord }) {
  const { t } = useTranslation();
  const now = Date.now();
  const schedule = readSchedule(ilac, now);
  if (typeof schedule === 'string') return null;
  const { doses: ahead } = dosesAhead(schedule, now);
  const isHeldBack = ahead[0] !== dosesAhead({ ...schedule, lastRung: undefined }, now).doses[0];
  const days = [...Map.groupBy(ahead, doseDay)].slice(0, DAYS_SHOWN);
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
          {!schedule.end && (
            <ValueRow label={t('documentModule.medicineForm.fields.endDate')} value={t('app.meddocs.form.noEnd')} />
          )}
        </ValueRows>
      )}
      {isHeldBack && <StatusLine>{t('app.meddocs.form.hasRung')}</StatusLine>}
    </SectionCard>
  );
}
