import { parseWhole, withLatinDigits } from '../shared/numbers.ts';

/** One measure of an amount of food. "2 slices (60 g)" has two. */
interface Measure {
  value: number;
  /** "g", "ml", the words for a piece, or empty after a bare number. */
  unit: string;
}

/** The words for each unit in the app's languages, with their endings. Whatever is not here is a piece. */
const UNITS: [words: string, size: number, unit: 'g' | 'ml'][] = [
  ['g|gr|gm|gram.*|gam|γρ.*|г|гр|грам.*|غ|غرام.*|جرام.*|گرم.*|গ্রাম.*|ग्रा.*|グラム.*|그램.*|ก|กรัม.*|克.*', 1, 'g'],
  [
    'kg|kgs|kilo.*|kilô.*|chilo.*|quilo.*|κιλ.*|χιλιόγρ.*|кг|кило.*|кіло.*|كغم?|كجم|كيلو.*|کیلو.*|কেজি|কিলো.*|कि|किग्रा|किलो.*|' +
      'キロ.*|킬로.*|กก|กิโล.*|千克.*|公斤.*',
    1000,
    'g',
  ],
  [
    'ml|mls|cc|mill?ilit.*|mililít|χιλιοστ.*|мл|милли.*|мілі.*|مل|ملتر|مليلتر|میلی.*|মিলি.*|मि|मिली.*|ミリ.*|밀리.*|มล|มิลลิ.*|毫升.*',
    1,
    'ml',
  ],
  ['cl|[cs]entilit.*|santilit.*', 10, 'ml'],
  ['dl|d[eé]cilit.*|desilit.*|дл', 100, 'ml'],
  [
    'l|lt|ltr|lit(e?r|re).*|lít|λ|λίτ.*|л|литр.*|літр.*|ل|لتر.*|لیتر.*|লিটার.*|ली|लीटर.*|リットル.*|리터.*|ล|ลิตร.*|升.*',
    1000,
    'ml',
  ],
  ['oz|ounces?', 28.35, 'g'],
  ['fl', 29.57, 'ml'], // "12 fl oz"
  ['lbs?', 453.6, 'g'],
];
const UNIT_WORDS = UNITS.map(([words, size, unit]) => ({ pattern: new RegExp(`^(${words})$`, 'u'), size, unit }));
const ENERGY = /^(k?cal|kj|ккал)$/;
const HALF =
  /^(half|halve|yar[ıi]m|halbe?[rs]?|demie?|medi[oa]|mezz[oa]|mei[oa]|halv[at]?|puolikas|puoli|fél|půl|pół|jumătate|половин\p{L}*|пол|пів|μισ\p{L}*|setengah|separuh|nửa|نصف|نیم|نصفه|आधा|आधी|অর্ধেক|半.*|반|ครึ่ง.*)$/u;

const NUMBER = String.raw`(?:\d+\s+)?\d+\s*/\s*\d+|\d{1,3}(?:[ '’]\d{3})+(?!\d)|\d+(?:[.,]\d+)?`;
const QUANTITY = new RegExp(
  String.raw`(?:(${NUMBER})\s*[x×*]\s*)?(${NUMBER})\s*(?:(?:de|an?)\s+)?([\p{L}\p{M}\u200c ]*)`,
  'gu',
);

/** "½" becomes " 1/2", and "1½" therefore "1 1/2". */
const plainText = (text: string) =>
  withLatinDigits(text.replace(/[¼-¾⅐-⅞]/g, ' $&').normalize('NFKC'))
    .replaceAll('\u2044', '/')
    .toLowerCase()
    .replaceAll('i\u0307', 'i'); // of the Turkish "İ"

function numberOf(text: string): number {
  const [, whole = 0, part, parts] = text.match(/^(?:(\d+)\s+)?(\d+)\s*\/\s*(\d+)$/) ?? [];
  return part ? Number(whole) + Number(part) / Number(parts) : Number(text.replace(',', '.'));
}

/** Reads "40 g", "1.5 l", "2 bars", "½" or "half a packet". Empty for a text that tells no amount. */
export function readFoodAmount(text: string): Measure[] {
  const plain = plainText(text);
  const numbered = /\d/.test(plain)
    ? plain
    : plain.replace(/[\p{L}\p{M}]+/gu, (word) => (HALF.test(word) ? '1/2' : word));
  return [...numbered.matchAll(QUANTITY)].flatMap(([, times = '1', number = '', words = '']) => {
    const [word = ''] = words.split(' ');
    const { size, unit } = UNIT_WORDS.find(({ pattern }) => pattern.test(word)) ?? { size: 1, unit: words.trim() };
    // "1.000 g" is a thousand, but "1.000 kg" is one.
    const value = numberOf(times) * ((size === 1 && parseWhole(number)) || numberOf(number)) * size;
    return Number.isFinite(value) && value > 0 && !ENERGY.test(word) ? { value, unit } : [];
  });
}

const isWeight = ({ unit }: Measure) => unit === 'g' || unit === 'ml';

/** The weight that an amount names, in whole grams. A millilitre counts as one. */
export const portionGramsOf = (amount: string) =>
  Math.round(readFoodAmount(amount).find(isWeight)?.value ?? 0) || undefined;

/** The same word but for its last letter, as "slice" and "slices". A "cucchiaino" is a third of a "cucchiaio". */
function isSameWord(one: string, other: string): boolean {
  const stem = Math.max(one.length, other.length) - 1;
  return one === other || (stem >= 3 && one.slice(0, stem) === other.slice(0, stem));
}

/** "2 slices of bread" are slices, but a "çay bardağı" is no "çay kaşığı". */
function isSamePiece(one: string, other: string): boolean {
  const plain = (unit: string) => unit.normalize('NFD').replace(/\p{M}/gu, '').split(/ +/);
  const [short = [], long = []] = [plain(one), plain(other)].sort((a, b) => a.length - b.length);
  return short.every((word, i) => isSameWord(word, long[i] ?? ''));
}

/** A bare number below this is no weight: "2" of a product of 40 g are two bars, and nothing says what one weighs. */
const LEAST_BARE_WEIGHT = 10;

function findAlike({ value, unit }: Measure, known: Measure[]): Measure | undefined {
  if (isWeight({ value, unit })) return known.find((one) => one.unit === unit);
  if (unit) return known.find((one) => one.unit && !isWeight(one) && isSamePiece(one.unit, unit));
  return value < LEAST_BARE_WEIGHT ? known.find((one) => !isWeight(one)) : (known.find(isWeight) ?? known[0]);
}

/** How many times the known amount another one is. Undefined when the two are not measured in the same unit. */
export function timesOf(amount: string, known: string): number | undefined {
  if (amount.trim() === known.trim()) return 1;
  const typed = readFoodAmount(amount);
  // "2 bottles of 0.5 l" or "2-3 biscuits": only brackets, as in "2 slices (60 g)", say that both are the whole amount.
  if (typed.length > 1 && !/[(（]/.test(amount) && typed.every(({ value }) => value !== 1)) return undefined;
  const measures = readFoodAmount(known);
  for (const measure of typed) {
    const alike = findAlike(measure, measures);
    if (alike) return measure.value / alike.value;
  }
}
