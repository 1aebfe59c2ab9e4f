import type { DoubtfulField, MedicationRecord } from '../../core/records/meddocs/documentTypes.ts';

const numbersIn = (text: string) => (text.match(/\d[\d.,]*/g) ?? []).map((number) => number.replace(/\D/g, ''));

/**
 * The fields of a found medicine that rest on words which were hard to read. A word that the user has corrected in the
 * text is no longer among the medicine's lines.
 */
export function findDoubts(
  { ilacAdi, doz = '', not }: Pick<MedicationRecord, 'ilacAdi' | 'doz' | 'not'>,
  unsureWords: string[] = [],
): DoubtfulField[] {
  const source = not.split(/\s+/);
  const unsure = unsureWords.filter((word) => source.includes(word));
  const dose = numbersIn(doz);
  const fields: DoubtfulField[] = [];
  if (ilacAdi.split(/\s+/).some((part) => part.length > 1 && unsure.some((word) => word.includes(part)))) {
    fields.push('name');
  }
  if (unsure.some((word) => numbersIn(word).some((number) => dose.includes(number)))) fields.push('dose');
  return fields;
}
