import { withLatinDigits, withoutGrouping } from './numbers.ts';

/** What an amount of food says: its weight, or how many pieces it is, or both, as in "2 slices (60 g)". */
export interface FoodAmount {
  /** A millilitre counts as a gram. */
  grams?: number;
  count?: number;
  /** What is counted; none after a bare number. */
  word?: string;
}

/** The words for each unit in the app's languages, with their endings. Whatever is not here is no weight. */
const UNITS: [words: string, grams: number][] = [
  ['g|gr|gm|gram.*|gam|γρ.*|г|гр|грам.*|غ|غرام.*|جرام.*|گرم.*|গ্রাম.*|ग्रा.*|グラム.*|그램.*|ก|กรัม.*|克.*', 1],
  [
    'kg|kgs|kilo.*|kilô.*|chilo.*|quilo.*|κιλ.*|χιλιόγρ.*|кг|кило.*|кіло.*|كغم?|كجم|كيلو.*|کیلو.*|কেজি|কিলো.*|कि|किग्रा|किलो.*|' +
      'キロ.*|킬로.*|กก|กิโล.*|千克.*|公斤.*',
    1000,
  ],
  [
    'ml|mls|cc|mill?ilit.*|mililít|χιλιοστ.*|мл|милли.*|мілі.*|مل|ملتر|مليلتر|میلی.*|মিলি.*|मि|मिली.*|ミリ.*|밀리.*|มล|มิลลิ.*|毫升.*',
    1,
  ],
  ['cl|[cs]entilit.*|santilit.*', 10],
  [
    'l|lt|ltr|lit(e?r|re).*|lít|λ|λίτ.*|л|литр.*|літр.*|ل|لتر.*|لیتر.*|লিটার.*|ली|लीटर.*|リットル.*|리터.*|ล|ลิตร.*|升.*',
    1000,
  ],
  ['oz|ounces?', 28.35],
  ['fl', 29.57], // "12 fl oz"
  ['lbs?', 453.6],
];
const UNIT_WORDS = UNITS.map(([words, grams]) => ({ pattern: new RegExp(`^(${words})$`, 'u'), grams }));
const ENERGY = /^(k?cal|kj|ккал)$/;
const HALF =
  /^(half|halve|yar[ıi]m|halbe?[rs]?|demie?|medi[oa]|mezz[oa]|mei[oa]|halv[at]?|puolikas|puoli|fél|půl|pół|jumătate|половин\p{L}*|пол|пів|μισ\p{L}*|setengah|separuh|nửa|نصف|نیم|نصفه|आधा|आधी|অর্ধেক|半.*|반|ครึ่ง.*)$/u;

const NUMBER = String.raw`(?:\d+\s+)?\d+\s*/\s*\d+|\d+(?:[.,]\d+)?`;
const QUANTITY = new RegExp(String.raw`(?:(${NUMBER})\s*[x×*]\s*)?(${NUMBER})\s*(?:de\s+)?([\p{L}\p{M}\u200c]*)`, 'gu');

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

/** From here on a bare number is a weight: nobody eats ten bars, nor 9 g of one. */
const LEAST_BARE_GRAMS = 10;

/** Reads "40 g", "2 bars", "½" or "2 slices (60 g)". Empty for a text that tells no amount. */
export function readFoodAmount(text: string): FoodAmount {
  const plain = plainText(text);
  const amount: FoodAmount = {};
  for (const [, times = '1', number = '', word = ''] of plain.matchAll(QUANTITY)) {
    const unit = UNIT_WORDS.find(({ pattern }) => pattern.test(word));
    // "1.000 g" is a thousand, but "1.000 kg" is one.
    const value = numberOf(times) * numberOf(unit?.grams === 1 || !word ? withoutGrouping(number) : number);
    if (!Number.isFinite(value) || value <= 0 || ENERGY.test(word)) continue;
    if (unit) amount.grams ??= value * unit.grams;
    else if (!word && value >= LEAST_BARE_GRAMS) amount.grams ??= value;
    else if (amount.count === undefined) Object.assign(amount, { count: value, word });
  }
  const isHalf = !/\d/.test(plain) && plain.split(/[^\p{L}\p{M}]+/u).some((word) => HALF.test(word));
  return isHalf ? { count: 0.5 } : amount;
}

/** Pure fat has no more. */
const MOST_KCAL_PER_GRAM = 9.3;

/**
 * Whether a member's figures can be those of a product's own portion. Earlier versions shared what one person had eaten,
 * such as "2 bars", and took the number for grams, which left a bar with 5 kcal.
 */
export function isProductPortion(
  amount: string,
  food: { calories: number; fat: number; sugar: number; protein: number },
): boolean {
  const { calories, fat, sugar, protein } = food;
  const { grams, count = 1 } = readFoodAmount(amount);
  const nutrients = fat + sugar + protein;
  if (calories > 0 && calories < (9 * fat + 4 * (sugar + protein)) / 2 - 10) return false;
  if (grams) return calories <= grams * MOST_KCAL_PER_GRAM + 10;
  const isOneGram = calories > 0 && calories <= MOST_KCAL_PER_GRAM && nutrients > 0 && nutrients <= 1;
  return count === 1 && !isOneGram;
}
