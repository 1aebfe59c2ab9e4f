import { isDose } from './directions.ts';
import { AS_NEEDED, pattern, readPhrases } from './phrases.ts';
import { plainDirections, slug } from './words.ts';

/** A medicine with all that stands between its name and the next one. */
export interface MedicineEntry {
  name: string;
  /** Its strength, form and box, folded. */
  pack: string;
  /** All that follows, folded, with its line breaks. */
  directions: string;
  /** The lines as they were written. */
  lines: string[];
  /** What stands over it, as far as it is neither a medicine nor directions: "KESİLEN İLAÇLAR". */
  heading: string;
}

/** `own` are the directions on the line of the name, `above` the last ones before it: "Sabah" over all that is taken then. */
type FoundLines = Omit<MedicineEntry, 'directions'> & Record<'own' | 'above', string>;

const directionsOf = ({ own, lines }: FoundLines) => [own, ...lines.slice(1).map(slug)].join('\n');

/** What the box holds, not how often to take it: "5 x 3 ml kartuş", "3 x 10 tablet". */
const BOX =
  '(# x # ml(?= FORM)|(\\d\\d+/#|0[.,]0\\d) FORM|# x \\d\\d+ (?!damla)FORM|# (ml|gr?|doz)(?![a-z]| (dl|l|kg|dk|min)\\b)|# [^\\s\\d]{1,4} FORM|(\\d\\d+ |[5-9] )?FORM)';
/** Without a strength before it, "1 tablet" is an amount, as in "Mide yanarsa 1 tablet". */
const PACK = pattern(`((${BOX} )?STRENGTH( ?[/+] ?STRENGTH)?( # FORM)?|${BOX})( ${BOX})*`);
/** Up to its strength: "Omega 3 1000 mg", "Calpol 6 Plus 250 mg", and without a blank "Coraspin100 mg". */
const NAMED = new RegExp(
  `^((?:(?! \\d|[%:;,(]).)+?(?: [1-9]\\d?(?: plus|/\\d\\d)?(?= [\\d.,]{3}))?)` +
    `((?: ?\\([^)\\d]*\\))?[ ,:-]*${pattern('((?<![a-z\\d])|(?<=[a-z])(?=# MASS))')}${PACK})`,
);
/** "Göz" alone is no name. */
const NOUN = /^ (?:damla|surub|sprey|merhem|krem|jel)(?:si|[iu])(?![a-z])/;
/** List numbers, "Rp.", and what stands before a colon: "İlaç adı: ", "İPTAL: ". A part of the day is no such label. */
const LEAD = /^\P{L}*(?:rp(?!\p{L})\P{L}*|(?!sabah|öğle|akşam|gece)[^\d:]+:\P{L}*)?(?=\p{L})/iu;
/** A lone letter that the page's edge was read as. */
const EDGE = /^\p{Ll}[ ).]+(?=\p{Lu})/u;
/** Signatures, patients and diagnoses end the directions. What stands below them belongs to no medicine. */
const FOOT =
  /^(?:(?:uzm|op|prof|doc)\.? ?)*(?:dr|ecz)\b|^(?:hasta|doktor|hekim|eczaci|tani|tel|adres|yas|imza|diploma no|t\.?c\.?)(?: adi| kimlik)?[^:]{0,9}:|\beczane(?:si)?\b/;

/** More words are a sentence. */
const SHORT = /^(?!(?:\S+ ){5})\p{L}../u;
/** A relative may type all names in small letters. Below others, such a line is about them: "takiben 8 mg". */
const isSmall = (name: string) => /^\p{Ll}/u.test(name);
/** Where a name would stand, these tell of another dose of the medicine above: "Sonra 8 mg", "Tansiyon düşerse 1 tablet". */
const NEXT_DOSE = RegExp(
  pattern(
    `\\b((gun|hafta|PART|STEP|takib|tekrar|bitim|kademe|yavas|ilave)[a-z]*|WEEKDAY(l[ae]ri)?|ay|ilk|son|sonra(ki)?|
    (ard|arkas)indan|itibaren|ertesi|yarin|once|devam|kalan|idame|yukleme|hedef|veya|ya da|yerine|toplam(da)?|doz(u|un|unu|da)?|
    en (fazla|cok|az)|(?<!\\S )max|maks|maksimum|take|give|inject|apply|use|then|after|up to|maximum|(in|de)crease|reduce|
    [a-z]*(ince|[krz]s[ae]|[aeiu]ys[ae]))\\b`.replace(/\n\s*/g, ''),
  ),
);

/** "Kesilen ilaçlar", "Stopped:". These are about what follows. */
const TITLE = /:$|ilaclar[a-z]*\W*$|^asagida/;
/** "Kullanmayacak" may be about either. All else below a medicine tells about it, in whatever language. */
const ONE_WORD = /^[a-z]+(?<![dt][iu])\W*$/;
/** So may what stands in capitals below a medicine that does not: "15 GÜNDE BİR". */
const isInCapitals = (line: string, above: string) => /\p{Ll}/u.test(above) && !/\p{Ll}|\d ?[X×*] ?\d/u.test(line);

/** Finds the lines that name a medicine, and gives each all that follows until the next one. */
export function ilacAdaySatirlari(text: string): MedicineEntry[] {
  const entries: FoundLines[] = [];
  let open: FoundLines | undefined;
  let heading = '';
  let above = '';
  let isMixedUp = false; // the directions may stand above the names
  for (const written of text.normalize('NFC').split('\n')) {
    const line = written.trim().replace(/\s+/g, ' ').replace(EDGE, '');
    if (!line) continue;
    const words = line.replace(LEAD, '');
    const [all = '', { length } = '', pack = ''] = NAMED.exec(slug(words)) ?? [];
    const lead = slug(line.slice(0, -words.length));
    const name = words.slice(0, length + (NOUN.exec(pack)?.[0].length ?? 0));
    if (
      SHORT.test(name) &&
      (!isSmall(name) || !open || isSmall(open.name)) &&
      !NEXT_DOSE.test(slug(name)) &&
      !AS_NEEDED.test(all) &&
      !readPhrases(plainDirections(lead + all))
    ) {
      const over = [heading, above].filter(Boolean);
      if (TITLE.test(slug(heading)) && open?.lines.slice(-over.length).join() === over.join()) {
        open.lines.splice(-over.length);
      }
      open = { name, pack, own: slug(words.slice(all.length)), lines: [line], heading, above };
      entries.push(open);
    } else if (FOOT.test(slug(line))) {
      open = undefined;
    } else {
      const phrases = readPhrases(plainDirections(slug(line)));
      const isDirections = phrases?.some(isDose) ?? false;
      if (open) open.lines.push(line);
      else isMixedUp ||= isDirections;
      const isHeading = open
        ? /^devam ed/.test(slug(line)) ||
          (!phrases && (TITLE.test(slug(line)) || ONE_WORD.test(slug(line)) || isInCapitals(line, open.lines.join())))
        : !phrases?.every(({ kinds }) => kinds.includes('harmless'));
      if (isDirections) above = line;
      else if (isHeading) [heading, above] = [line, ''];
    }
  }
  // So they may when nothing stands below the last one.
  isMixedUp ||= open !== undefined && !/[a-z\d]/.test(directionsOf(open));
  // Then nobody but the reader of the paper can tell whose they are.
  return entries.map((entry) => ({
    ...entry,
    directions: isMixedUp ? '' : directionsOf(entry),
    lines: isMixedUp ? [entry.above, ...entry.lines].filter(Boolean) : entry.lines,
  }));
}

const STRENGTH =
  /(?<![\d.,a-z])(\d[\d.,]*(?: 000)*(?: ?(?:mg)? ?[/+] ?\d[\d.,]*)*) ?(mg|mcg|[µμ]g|[ijl]?u)(?![a-z])( ?\/ ?[\d.,]* ?ml\b)?/;
const PORTION = /(?<![\d.,/-])(\d+(?:[.,/-]\d+)?) ?(ml|g|tablet|tb|kapsul|draje|damla|puf|olcek|sase|ampul)(?![a-z])/;

/** The strength, else the portion in the directions. The "30 tablet" after a name is the size of the box. */
export function satirdanDoz({ pack, directions }: MedicineEntry): { doz?: string; dozBirimi?: string } {
  const [, amounts, written = '', perVolume = ''] = STRENGTH.exec(pack) ?? PORTION.exec(directions) ?? [];
  if (!amounts) return {};
  const unit = written.replace(/^[µμ]g/, 'mcg').replace(/^[ijl]?u$/, 'iu');
  // "50.000" is fifty thousand, but "3.125 mg" and "0.125 mg" are fractions.
  const thousands = unit === 'iu' ? /(?<=^[1-9]\d{0,2})[., ](?=\d{3}$)/ : /(?<=^[1-9]\d{0,2})[., ](?=000$)/;
  const plain = amounts.replace(unit === 'mg' ? /mg| (?!000)/g : / (?!000)/g, '').split(/(?=[/+])|(?<=[/+])/);
  return {
    doz: plain.map((part) => part.replace(thousands, '').replace(',', '.')).join(''),
    dozBirimi: unit + perVolume.replaceAll(' ', ''),
  };
}
