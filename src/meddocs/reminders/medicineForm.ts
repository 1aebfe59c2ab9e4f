import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { MealState, MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { withPlainSigns } from '../../shared/numbers.ts';
import { addDays, type Frequency, frequencyLabel, readDay, saatMetinleriniDogrula } from './doseSchedule.ts';

export const textsOf = (ilac: MedicationRecord) => ({
  name: ilac.ilacAdi,
  dose: ilac.doz ?? '',
  unit: ilac.dozBirimi ?? '',
  times: ilac.saatler.join(', '),
  start: ilac.baslangicTarihi,
  end: ilac.bitisTarihi ?? '',
  note: ilac.not,
});

export type MedicineTexts = ReturnType<typeof textsOf>;

export interface MedicineChoices {
  frequency?: Frequency;
  meal: MealState;
  isReminderOn: boolean;
}

/** The medicine as the form has it now. An unreadable date stays as typed, for `findFault` to find. */
export function editedMedicine(
  ilac: MedicationRecord,
  texts: MedicineTexts,
  { frequency, meal, isReminderOn }: MedicineChoices,
): MedicationRecord {
  const isAsNeeded = frequency === 'asNeeded';
  const times = (isAsNeeded ? '' : withPlainSigns(texts.times))
    .split(/[,،、]/)
    .map((time) => time.trim())
    .filter(Boolean);
  return {
    ...ilac,
    ilacAdi: texts.name.trim(),
    doz: texts.dose,
    dozBirimi: texts.unit,
    kullanimSikligi: frequencyLabel(frequency, new Set(times).size),
    saatler: times,
    kullanimZamanlari: times,
    baslangicTarihi: readDay(texts.start) ?? (texts.start.trim() || getBusinessDayKey()),
    bitisTarihi: readDay(texts.end) ?? texts.end.trim(),
    acTokDurumu: meal,
    not: texts.note,
    aktifMi: isReminderOn && !isAsNeeded,
  };
}

/** The first field that keeps the medicine from being saved. Without a reminder it needs no times and no frequency. */
export function findFault(ilac: MedicationRecord): 'name' | 'times' | 'frequency' | 'start' | 'end' | undefined {
  if (!ilac.ilacAdi) return 'name';
  if (!saatMetinleriniDogrula(ilac.saatler) || (ilac.aktifMi && ilac.saatler.length === 0)) return 'times';
  if (ilac.aktifMi && !ilac.kullanimSikligi) return 'frequency';
  if (!readDay(ilac.baslangicTarihi)) return 'start';
  return ilac.bitisTarihi && !readDay(ilac.bitisTarihi) ? 'end' : undefined;
}

/** The last day of a prescribed course that begins on `start`. */
export function courseEnd({ kullanimSuresiGun: days }: MedicationRecord, start: string): string | undefined {
  const day = readDay(start);
  return days && day ? addDays(day, days - 1) : undefined;
}
