const PLAIN: Record<string, string> = { ç: 'c', ğ: 'g', ı: 'i', ö: 'o', ş: 's', ü: 'u', â: 'a', î: 'i', û: 'u' };

/** Lower case without Turkish letters. Each character keeps its index, so a match points into the original too. */
export const slug = (text: string) =>
  text
    .replaceAll('İ', 'i')
    .toLowerCase()
    .replace(/[çğıöşüâîû]/g, (letter) => PLAIN[letter] ?? letter)
    .replace(/[×*]/g, 'x')
    .replace(/[–—−]/g, '-')
    .replace(/[^\S\n]/g, ' ');

const ONES = 'bir iki uc dort bes alti yedi sekiz dokuz'.split(' ');
const TENS = 'on yirmi otuz kirk'.split(' ');
const SPELLED = new RegExp(
  `\\b(?:(${TENS.join('|')})(?: ?(${ONES.join('|')}))?|(?<!(?:cilt|deri|dil) )(${ONES.join('|')}))\\b`,
  'g',
);

/** "on iki saatte bir" becomes "12 saatte 1". */
const withDigits = (folded: string) =>
  folded.replace(SPELLED, (_, tens = '', ones = '', alone = '') =>
    String((TENS.indexOf(tens) + 1) * 10 + ONES.indexOf(ones || alone) + 1),
  );

/** The amounts for morning, noon, evening and night: "1-0-1", "1+0+1", or below the headings of a table. */
const ROW =
  /(?<![\d.,/-])(?:\d\/\d|[0-4½¼])(?:[-+](?:\d\/\d|[0-4½¼])){2,3}(?![-+.,/]?\d)|sabah\W+ogle\W+aksam(?:(?:\s+[\d½¼-](?!\S)){3}|\W+gece(?:\s+[\d½¼-](?!\S)){4})(?!\s+\d)/g;
const inWords = (row: string) =>
  (row.match(/\d\/\d|[\d½¼]|(?<=\s)-(?!\S)/g) ?? [])
    .map((amount, index) => `${['sabah', 'ogle', 'aksam', 'gece'][index]} ${amount.replace('-', '0')}`)
    .join(' ');

/** Folded directions as the phrases expect them. A dot stays only where it means something: "1.0", "1. hafta". */
export const plainDirections = (folded: string) =>
  withDigits(folded)
    .replace(/^\W*(?:saat )?\d\d?[:.]\d\d(?:[:.]\d\d)?\W*$/gm, '') // alone on its line, a time is when the label was printed
    .replace(/(?<![a-z\d])[li](?= ?x ?[\dli]|\d? (?:kez|defa|saatte|gun))|(?<=\dx)!/g, '1') // "l x 1", "1x!"
    .replace(/(?<=[a-z]{2})1(?=[a-z](?!\d))/g, 'i') // "ağ1zdan"
    .replace(/(?<=\d)o(?![a-z])/g, '0') // "1O gün"
    .replace(ROW, inWords)
    .replace(/\b(\d+) \(\1\)/g, '$1') // "7 (yedi) gün"
    .replace(/\b([1-6]) ay\b/g, (_, months) => `${30 * months} gun`)
    .replace(/\B(?=(?:alinir|kullanilir|icilir|yutulur|uygulanir|surulur)\b)/g, ' ') // "SONRAALINIR"
    .replace(/([^\sa-z\d()])(?: ?\1)+|: ?-(?!\d)|[([] ?[)\]]/g, ' ? ') // something is left out: "....", "Öğle: -", "( )"
    .replace(/(?<=\b[a-z])\.(?=[a-z]\b)/g, '') // "p.o."
    .replace(/(?<=[a-z])\.|(?<!\d)\.(?!\d)|(?<=\d)\.(?=\s*$)/gm, ' ')
    .replace(/(?<!x ?[\d.,]*)(\d) - (?=\d)/g, '$1-');

/** Finds words that begin like these, also with a letter misread, lost, or read as two: "rnethotrexate". Short ones as they are. */
export function anyOf(words: string): RegExp {
  const misread = (word: string) =>
    Array.from(word, (_, index) => `${word.slice(0, index)}\\S{0,2}${word.slice(index + 1)}`).join('|');
  const patterns = words.split(' ').map((word) => (word.length < 5 ? word : misread(word)));
  return new RegExp(`(?<![a-z])(?:${patterns.join('|')})`);
}
