import { STRENGTH } from './medicineName.ts';
import { readPhrases } from './phrases.ts';
import { slug, withDigits } from './words.ts';

const DAYS = [
  '(?:pazar|sali|carsamba|persembe|cuma)(?:r?tesi)?(?:l[ae]ri)?|[pc][a-z]*[. ]*tesi|hafta ?(?:ici|sonu)|(?:diger|kalan) gunler',
  'p(?:az|a?z[tr]s?|ts|er|e?rsb?)|sal|c(?:ar|a?rsb?|um|u?mts?|ts)', // never two letters: "Ca 1000 mg" is calcium
  '(?:bas|dis|gogus|karin|mide|nefes) [a-z]+[iu]nda',
].join('|');
const BESIDE_DAYS = [
  've|veya|ile|ama|her|sadece|yalniz(?:ca)?|arasi|haric|(?:gun|sabah|ogle|aksam|gece)[a-z]*|(?:saat )?\\d\\d?[.:]\\d\\d',
  `(?:tam|yarim|ceyrek|(?:\\d ?)?(?:bucuk|[½¼¾])|${STRENGTH})(?: ?(?:tablet|tab|tb|olcek))?`,
].join('|');
const DAY = new RegExp(`(?<![a-z\\d])(?:${DAYS})(?![a-z\\d])`);
const KNOWN = new RegExp(
  `^(?:x |[^a-z])+|(?<![a-z\\d])(?:${DAYS}|${BESIDE_DAYS})(?![a-z\\d])|(?<!\\d *)[^a-z\\d\\s½¼¾]`,
  'g',
);

/** Whether a line says nothing but on which days, or for which pain, how much is taken: "Pzt.-Çar. 2,5 mg akşam". */
export function isOtherDose(line: string): boolean {
  const text = withDigits(slug(line));
  return DAY.test(text) && !/\bd\d/.test(text) && readPhrases(text.replace(KNOWN, ' ')) !== undefined; // "D3" is a vitamin
}
