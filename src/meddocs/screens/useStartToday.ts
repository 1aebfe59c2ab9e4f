import { useEffect, useRef } from 'react';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { onDayChange } from '../../core/day/dayChange.ts';
import type { MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import type { FormState } from '../../ui/hooks/useForm.ts';
import type { MedicineTexts } from '../reminders/medicineForm.ts';

/** A new medicine that was to begin today still does when its form is open at midnight. */
export function useStartToday({ kullaniciOnayiGerekliMi }: MedicationRecord, form: FormState<keyof MedicineTexts>) {
  const latest = useRef(form);
  latest.current = form;
  useEffect(() => {
    if (!kullaniciOnayiGerekliMi) return;
    let today = getBusinessDayKey();
    const days = onDayChange((day) => {
      if (latest.current.texts.start === today) latest.current.write({ start: day });
      today = day;
    });
    return () => days.remove();
  }, [kullaniciOnayiGerekliMi]);
}
