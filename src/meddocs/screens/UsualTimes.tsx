import { useTranslation } from 'react-i18next';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { PARTS_OF_DAY, readTimes } from '../reminders/doseSchedule.ts';

interface UsualTimesProps {
  /** The text of the times field. */
  times: string;
  onChange: (times: string) => void;
}

/** One tap for each time that the paper leaves open. */
export function UsualTimes({ times, onChange }: UsualTimesProps) {
  const { t } = useTranslation();
  const typed = readTimes(times);
  const toggle = (time: string) =>
    onChange((typed.includes(time) ? typed.filter((other) => other !== time) : [...typed, time].sort()).join(', '));
  return (
    <ChoiceChips
      label={t('documentModule.medicineForm.fields.times')}
      chips={PARTS_OF_DAY.map(({ part, time }) => ({ value: time, label: t(`app.meddocs.partOfDay.${part}`) }))}
      selected={typed}
      onSelect={toggle}
    />
  );
}
