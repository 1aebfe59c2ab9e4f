import { type MedicineName, readName } from './medicineName.ts';
import { readPhrases } from './phrases.ts';
import { slug } from './words.ts';

/** A medicine with all that stands between its name and the next one. */
export interface MedicineEntry extends MedicineName {
  /** The lines as they were written. */
  lines: string[];
  /** What stands over it and may hold for it: "KESİLEN İLAÇLAR". */
  heading: string;
  /** All that follows the name, folded. Empty where it may be meant for another medicine. */
  directions: string;
}

/** A lone letter that the page's edge was read as. */
const EDGE = /^\p{Ll}[ ).]+(?=\p{Lu})/u;
/** List numbers and "Rp." */
const LIST_MARK = /^[^\p{L}]*(?:rp(?!\p{L})[^\p{L}]*)?/iu;
/** "İlaç adı:", "İPTAL:", "SABAH:" */
const LABEL = /^[^\d:]+:[^\p{L}\d]*(?=\p{L})/u;
/** Signatures, patients, diagnoses and what a till prints end the directions. */
const FOOT = new RegExp(
  [
    /^(?:(?:uzm|op|prof|doc)\.? ?)*(?:dr|ecz)\b|eczane|gecmis olsun/,
    /^(?:hasta|doktor|hekim|tani|tel|adres|yas|imza|diploma no|t\.?c\.?|tarih|(?:e-)?recete|protokol)(?: adi| kimlik)?[^:]{0,9}:/,
    /^(?:s\.?k\.?t|sn|fiyat|rapor|toplam)\b|^\d\d?[./]\d\d?[./]\d{4}(?: \d\d:\d\d)?$/,
  ]
    .map(({ source }) => source)
    .join('|'),
);

/** What a line with one of these says may hold for more than one medicine: "10 gün kullanılacak", "Evening medicines". */
const WHEN =
  /\d ?x ?\d|\b(?:sabah|ogle|aksam|gece|yatar|yatma|hafta|gun(?:de|luk|u|leri)?\b|morning|noon|evening|night|bedtime|days?\b|week)/;
/** Below a medicine, these are about what follows: "Kesilen ilaçlar", "Devam edilecek:". */
const TITLE = /ilaclar|:$/;
/** "STOP" may be about either. */
const ONE_WORD = /^[a-z]+$/;

const read = (line: string) => readPhrases(slug(line));
/** "Kullanım şekli:", "tok" */
const isHarmless = (line: string) =>
  read(line)?.every(({ kind }) => ['ac', 'tok', 'farketmez', 'harmless'].includes(kind)) ?? false;

/** Finds the lines that name a medicine, and gives each all that follows until the next one. */
export function ilacAdaySatirlari(text: string): MedicineEntry[] {
  const entries: MedicineEntry[] = [];
  let open: MedicineEntry | undefined;
  let title = '';
  let isMixedUp = false; // directions may be meant for another medicine than the one above them
  for (const written of text.normalize('NFC').split('\n')) {
    const line = written.trim().replace(/\s+/g, ' ').replace(EDGE, '');
    const listed = line.replace(LIST_MARK, '');
    const [label = ''] = LABEL.exec(listed) ?? [];
    const found = read(line) ? undefined : readName(listed.slice(label.length));
    if (found) {
      isMixedUp ||= WHEN.test(slug(label));
      if (open?.lines.at(-1) === title && TITLE.test(slug(title))) open.lines.pop();
      const unread = open?.lines.slice(1).filter((other) => other !== title && !read(other)) ?? [];
      open = { ...found, lines: [line], heading: [title, ...unread].filter(Boolean).join('\n'), directions: '' };
      entries.push(open);
    } else if (FOOT.test(slug(line))) {
      open = undefined;
    } else if (line) {
      open?.lines.push(line);
      const isTitle = !open || ([TITLE, ONE_WORD].some((title) => title.test(slug(line))) && !isHarmless(line));
      if (isTitle && listed) title = line; // "Rp." is none
      isMixedUp ||= isTitle && (open !== undefined || WHEN.test(slug(line)));
    }
  }
  for (const entry of entries) {
    const directions = [entry.rest, ...entry.lines.slice(1).map(slug)];
    entry.directions = directions.join('\n');
    isMixedUp ||= entries.length > 1 && directions.filter((line) => WHEN.test(line)).length > 1;
  }
  // Nothing below the last one: the directions may stand above the names.
  isMixedUp ||= open !== undefined && !/[a-z\d]/.test(open.directions);
  return isMixedUp ? entries.map((entry) => ({ ...entry, directions: '' })) : entries;
}
