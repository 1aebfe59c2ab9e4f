import { DIRECTION_WORD, FORM, PORTION, slug, UNIT } from './words.ts';

/** A medicine's line with the directions under it. */
export interface MedicineEntry {
  name: string;
  /** The lines as they were written. */
  lines: string[];
  /** All that follows the name, folded, with its line breaks. */
  details: string;
  /** Directions past the second line, folded. They give no times, but may put those in doubt. */
  overflow: string;
}

const MOST_DIRECTION_LINES = 2;

const NUMBER = String.raw`\d{1,3}(?:[., ]000)+(?!\d)|\d+(?:[.,]\d+)*`;
/** "95 mg/dl" and "90 ml/dk" are laboratory values. */
const NOT_PER_BODY = String.raw`(?! ?/ ?(?:d?l|kg|dk|min)\b)`;
const STRENGTH_OR_FORM = new RegExp(String.raw`(?<![\d.,])(?:${NUMBER}) ?${UNIT}${NOT_PER_BODY}|${FORM}`);
/** A letter before the digits is a misread digit: "l25 mg" is no 25 mg. */
const STRENGTH = new RegExp(
  String.raw`(?<![\d.,a-wyz])((?:${NUMBER})(?: ?(?:mg)? ?[/+] ?(?:${NUMBER}))*) ?(mg|mcg|[µμ]g|iu)(?![a-z])${NOT_PER_BODY}( ?/ ?[\d.,]* ?ml\b)?`,
);
const PORTION_TAKEN = new RegExp(String.raw`(?<![\d.,/-])(\d+(?:[.,/-]\d+)?) ?(${PORTION})`);
/** "5 x 3 ml kartuş" and "3 x 10 tablet" are what the box holds, not how often to take it. */
const BOX_CONTENT =
  /\d+ ?x ?[\d.,]+ ?ml (?=ampul|flakon|kartus|kalem|enjektor|siringa|nebul|kullanima hazir|tek doz)|\d+ ?x ?\d\d+ ?(?=tablet|f?tb|kapsul|draje|sase)/;
const DIRECTIONS_START = new RegExp(DIRECTION_WORD);
/** "2x1", "08:30", or the row "1 0 1" of a table. */
const DIRECTION_IN_FIGURES = /\d:\d|\d\.\d\d$|\d ?[x×*] ?\d|^\d(?:[ -]+[\d-])+$/;
const STARTS_AS_DIRECTION = new RegExp(`^(?:[a-z] )?(?:${DIRECTION_WORD})|^(?:${UNIT}|${FORM})`);
/** A digit inside a word belongs to the name: "B12", "Devit-3". */
const NAME_END = new RegExp(String.raw` \d| [a-z]\d+ ?${UNIT}|[%,:;(]|${STRENGTH_OR_FORM.source}|${DIRECTION_WORD}`);

/** List numbers, "Rp.", a field's label, "20:00'de", and the signs and lone letters that a page's edge is read as. */
const withoutLead = (line: string) =>
  line
    .replace(/^\P{L}*(?:(?:rp|rx|[iİ]la[cç](?: ad[ıi])?(?= ?:)|(?<=\d['’])[dt][ae])(?!\p{L})\P{L}*)?/iu, '')
    .replace(/^(?![sx])\p{Ll}[ ).]+(?=\p{Lu})(?!V[iİI][tT])/u, '');

function readName(line: string): string | undefined {
  const folded = slug(line);
  if (!STRENGTH_OR_FORM.test(folded)) return undefined;
  const name = folded.slice(0, folded.search(NAME_END)).replace(/(?: (?:film|kapli|efervesan))* *$/, '');
  const length = name.replace(/[^\p{L}\d+]+$/u, '').length;
  return length >= 2 ? line.slice(0, length) : undefined;
}

/** Finds the lines that name a medicine, and gives each the directions right after it. */
export function ilacAdaySatirlari(text: string): MedicineEntry[] {
  const entries: MedicineEntry[] = [];
  let open: MedicineEntry | undefined;
  for (const written of text.normalize('NFC').split('\n')) {
    const line = written.trim().replace(/\s+/g, ' ');
    if (line.length < 3) continue;
    const words = withoutLead(line);
    const isDirection = words ? STARTS_AS_DIRECTION.test(slug(words)) : DIRECTION_IN_FIGURES.test(line);
    if (!isDirection) {
      const name = readName(words);
      open = name
        ? { name, lines: [line], overflow: '', details: slug(words).slice(name.length).replace(BOX_CONTENT, '') }
        : undefined;
      if (open) entries.push(open);
    } else if (open && open.lines.length <= MOST_DIRECTION_LINES) {
      open.lines.push(line);
      open.details += `\n${slug(line)}`;
    } else if (open) {
      open.overflow += `\n${slug(line)}`;
    }
  }
  return entries;
}

/** "50.000" is fifty thousand, but "3.125 mg" and "0.125 mg" are fractions. */
function plainNumber(number: string, unit: string): string {
  const hasThousands = /^[1-9]\d{0,2}([., ]\d{3})+$/.test(number) && (unit === 'iu' || number.endsWith('000'));
  return hasThousands ? number.replace(/\D/g, '') : number.replace(',', '.');
}

/** The strength, else the portion in the directions. The "30 tablet" after a name is the size of the box. */
export function satirdanDoz(details: string): { doz?: string; dozBirimi?: string } {
  const strength = STRENGTH.exec(details);
  if (strength) {
    const [, amounts = '', written = '', perVolume = ''] = strength;
    const unit = /^[µμ]/.test(written) ? 'mcg' : written;
    return {
      doz: amounts.replace(new RegExp(NUMBER, 'g'), (number) => plainNumber(number, unit)).replace(/mg| /g, ''),
      dozBirimi: unit + perVolume.replaceAll(' ', ''),
    };
  }
  const starts = [details.search(DIRECTIONS_START), details.indexOf('\n')].filter((index) => index >= 0);
  const portion = PORTION_TAKEN.exec(details.slice(Math.min(...starts)));
  return portion ? { doz: portion[1]?.replace(',', '.'), dozBirimi: portion[2] } : {};
}
