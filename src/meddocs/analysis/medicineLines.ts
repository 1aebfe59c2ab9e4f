import { readPlan } from './directions.ts';
import { DIRECTION_WORDS, pattern } from './phrases.ts';
import { anyOf, slug } from './words.ts';

/** A medicine with all that stands between its name and the next one. */
export interface MedicineEntry {
  name: string;
  /** Its strength, form and box, folded. */
  pack: string;
  /** All that follows, folded, with its line breaks. */
  directions: string;
  /** The lines as they were written. */
  lines: string[];
  /** It stands below a heading such as "KESİLEN İLAÇLAR". */
  isInDoubt: boolean;
}

/** What the box holds, not how often to take it: "5 x 3 ml kartuş", "3 x 10 tablet". */
const BOX = '(# x # ml(?= FORM)|# x \\d\\d+ FORM|# (ml|gr?|doz)(?![a-z])|(\\d\\d+ |[5-9] )?FORM)';
/** Without a strength before it, "1 tablet" is an amount, as in "Mide yanarsa 1 tablet". */
const PACK = pattern(`((${BOX} )?STRENGTH( ?[/+] ?STRENGTH)?( # FORM)?|${BOX})( ${BOX})*`);
const NAMED = new RegExp(`^((?:(?! \\d|[%:;,(]).)+?)((?: ?\\([^)\\d]*\\))?[ ,:-]*(?<![a-z])${PACK})`);
/** List numbers, "Rp." and a field's label before a name. */
const LEAD = /^\P{L}*(?:(?:rp|rx|[iİ]la[cç](?: ad[ıi])?(?= ?:))(?!\p{L})\P{L}*)?(?=\p{L})/iu;
/** A lone letter that the page's edge was read as. */
const EDGE = /^\p{Ll}[ ).]+(?=\p{Lu})/u;
const NOT_DAILY = anyOf('haftada haftalik aylik gerek luzum kesilen kesildi onceki');
const LIST = anyOf('ilaclar');
const USUAL_LIST =
  /^(?:(?:hastanin|taburcu[a-z]*|cikis|onerilen|kullandigi|kullanilan|recete edilen|raporlu|verilen|yazilan|duzenli|surekli|devamli) )*ilaclar/;

/** Under "KESİLEN İLAÇLAR", "HAFTADA BİR" or "SABAH", a plain "1x1" is no daily plan. */
const isDoubtfulHeading = (folded: string) =>
  NOT_DAILY.test(folded) || (LIST.test(folded) && !USUAL_LIST.test(folded)) || readPlan(folded).frequency !== undefined;

/** It starts with a capital, and no word of directions is in it. */
const isName = (name: string) =>
  /^\p{Lu}../u.test(name) &&
  !slug(name)
    .match(/[a-z]+/g)
    ?.some((word) => DIRECTION_WORDS.has(word));

/** Signatures, patients and diagnoses end the directions. What stands below them belongs to no medicine. */
function isFoot(line: string): boolean {
  const folded = slug(line);
  if (/^(?:(?:uzm|op|prof|doc|ecz)\.? ?)*dr\b/.test(folded)) return /^(?:\p{Lu}[\p{L}.]*\s?)+(?:\d{4,})?$/u.test(line);
  return /^(?:(?:hasta|doktor|hekim|eczaci)(?: adi.*)?|tani|tel|adres|yas|imza|diploma no|t\.?c\.?(?: kimlik.*)?) ?:|\beczane(?:si)?\b/.test(
    folded,
  );
}

/** Finds the lines that name a medicine, and gives each all that follows until the next one. */
export function ilacAdaySatirlari(text: string): MedicineEntry[] {
  const entries: MedicineEntry[] = [];
  let open: MedicineEntry | undefined;
  let isInDoubt = false;
  for (const written of text.normalize('NFC').split('\n')) {
    const line = written.trim().replace(/\s+/g, ' ').replace(EDGE, '');
    if (!line) continue;
    const words = line.replace(LEAD, '').replace(EDGE, '');
    const [all = '', { length } = '', pack = ''] = NAMED.exec(slug(words)) ?? [];
    const name = words.slice(0, length);
    if (isName(name)) {
      const above = slug(open?.lines.at(-1) ?? '');
      // It may also be the end of the directions above it.
      const mayBeHeading =
        LIST.test(above) ||
        /:$|^(?:sabah|ogle|aksam|gece)$/.test(above) ||
        (open && open.lines.length > 2 && NOT_DAILY.test(above));
      if (open && mayBeHeading && isDoubtfulHeading(above)) open.isInDoubt = isInDoubt = true;
      open = { name, pack, directions: slug(words.slice(all.length)), lines: [line], isInDoubt };
      entries.push(open);
    } else if (isFoot(line)) {
      open = undefined;
    } else if (open) {
      open.lines.push(line);
      open.directions += `\n${slug(line)}`;
    } else {
      isInDoubt ||= isDoubtfulHeading(slug(line));
    }
  }
  return entries;
}

const STRENGTH =
  /(?<![\d.,a-z])(\d[\d.,]*(?: 000)*(?: ?(?:mg)? ?[/+] ?\d[\d.,]*)*) ?(mg|mcg|[µμ]g|iu)(?![a-z])( ?\/ ?[\d.,]* ?ml\b)?/;
const PORTION = /(?<![\d.,/-])(\d+(?:[.,/-]\d+)?) ?(ml|g|tablet|tb|kapsul|draje|damla|puf|olcek|sase|ampul)(?![a-z])/;

/** The strength, else the portion in the directions. The "30 tablet" after a name is the size of the box. */
export function satirdanDoz({ pack, directions }: MedicineEntry): { doz?: string; dozBirimi?: string } {
  const [, amounts, written = '', perVolume = ''] = STRENGTH.exec(pack) ?? PORTION.exec(directions) ?? [];
  if (!amounts) return {};
  const unit = /^[µμ]/.test(written) ? 'mcg' : written;
  // "50.000" is fifty thousand, but "3.125 mg" and "0.125 mg" are fractions.
  const thousands = unit === 'iu' ? /(?<=^[1-9]\d{0,2})[., ](?=\d{3}$)/ : /(?<=^[1-9]\d{0,2})[., ](?=000$)/;
  const plain = amounts.replace(/mg| (?!000)/g, '').split(/(?=[/+])|(?<=[/+])/);
  return {
    doz: plain.map((part) => part.replace(thousands, '').replace(',', '.')).join(''),
    dozBirimi: unit + perVolume.replaceAll(' ', ''),
  };
}
