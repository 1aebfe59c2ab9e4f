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
export const withDigits = (folded: string) =>
  folded.replace(SPELLED, (_, tens = '', ones = '', alone = '') =>
    String((TENS.indexOf(tens) + 1) * 10 + ONES.indexOf(ones || alone) + 1),
  );

/** Finds words that begin like these, also with a letter misread, lost, or read as two: "rnethotrexate". Short ones as they are. */
export function anyOf(words: string): RegExp {
  const misread = (word: string) =>
    Array.from(word, (_, index) => `${word.slice(0, index)}\\S{0,2}${word.slice(index + 1)}`).join('|');
  const patterns = words.split(' ').map((word) => (word.length < 5 ? word : misread(word)));
  return new RegExp(`(?<![a-z])(?:${patterns.join('|')})`);
}
