import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { MealState, MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';
import { withPlainSigns } from '../../shared/numbers.ts';
import {
  addDays,
  type Frequency,
  frequencyLabel,
  frequencyOf,
  later,
  readDay,
  saatMetinleriniDogrula,
  weekdayOf,
} from './doseSchedule.ts';

export const textsOf = (ilac: MedicationRecord) => ({
  name: ilac.ilacAdi,
  dose: ilac.doz ?? '',
  unit: ilac.dozBirimi ?? '',
  times: ilac.saatler.join(', '),
  start: ilac.kullaniciOnayiGerekliMi ? later(ilac.baslangicTarihi, getBusinessDayKey()) : ilac.baslangicTarihi,
  end: ilac.bitisTarihi ?? '',
  note: ilac.not,
});

export type MedicineTexts = ReturnType<typeof textsOf>;

export interface MedicineChoices {
  frequency?: Frequency;
  /** Of a weekly medicine, 0 for Sunday. */
  weekday?: number;
  meal: MealState;
  isReminderOn: boolean;
  /** The end is that of the prescribed course; the user has set no other. */
  endFollows?: boolean;
}

export const choicesOf = (ilac: MedicationRecord): MedicineChoices => ({
  frequency: frequencyOf(ilac.kullanimSikligi),
  weekday: confirmedWeekday(ilac),
  meal: ilac.acTokDurumu,
  isReminderOn: ilac.aktifMi !== false,
  endFollows: followsCourse(ilac),
});

/** None for a draft: the day on which a prescription is scanned says nothing about the day of the dose. */
function confirmedWeekday({ kullaniciOnayiGerekliMi, kullanimSikligi, weekday, baslangicTarihi }: MedicationRecord) {
  if (kullaniciOnayiGerekliMi || frequencyOf(kullanimSikligi) !== 'weekly') return undefined;
  const start = readDay(baslangicTarihi);
  return weekday ?? (start ? weekdayOf(start) : undefined);
}

function followsCourse(ilac: MedicationRecord): boolean {
  const { kullanimSuresiGun: days, baslangicTarihi, bitisTarihi, lastDoseTime } = ilac;
  if (!days || ilac.kullaniciOnayiGerekliMi) return Boolean(days);
  const start = readDay(baslangicTarihi);
  const isWholeDays = start !== null && addDays(start, days - 1) === bitisTarihi; // as earlier versions stored it
  return isWholeDays || lastDoseTime !== undefined;
}

/** The medicine as the form has it now. An unreadable date stays as typed, for `findFault` to find. */
export function editedMedicine(
  ilac: MedicationRecord,
  texts: MedicineTexts,
  { frequency, weekday, meal, isReminderOn, endFollows }: MedicineChoices,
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
    weekday: frequency === 'weekly' ? weekday : undefined,
    baslangicTarihi: readDay(texts.start) ?? (texts.start.trim() || getBusinessDayKey()),
    bitisTarihi: readDay(texts.end) ?? texts.end.trim(),
    kullanimSuresiGun: endFollows ? ilac.kullanimSuresiGun : undefined,
    acTokDurumu: meal,
    not: texts.note,
    aktifMi: isReminderOn && !isAsNeeded,
  };
}

/** The first field that keeps the medicine from being saved. Without a reminder it needs no times and no frequency. */
export function findFault(
  ilac: MedicationRecord,
): 'name' | 'times' | 'frequency' | 'weekday' | 'start' | 'end' | undefined {
  if (!ilac.ilacAdi) return 'name';
  if (!saatMetinleriniDogrula(ilac.saatler) || (ilac.aktifMi && ilac.saatler.length === 0)) return 'times';
  if (ilac.aktifMi && !ilac.kullanimSikligi) return 'frequency';
  if (ilac.aktifMi && lacksWeekday(ilac)) return 'weekday';
  if (!readDay(ilac.baslangicTarihi)) return 'start';
  return ilac.bitisTarihi && !readDay(ilac.bitisTarihi) ? 'end' : undefined;
}

export const lacksWeekday = ({ kullanimSikligi, weekday }: MedicationRecord) =>
  frequencyOf(kullanimSikligi) === 'weekly' && weekday === undefined;
