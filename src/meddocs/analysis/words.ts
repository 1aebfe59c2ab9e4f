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

const NUMBER_WORDS: Record<string, number> = {
  ...{ bir: 1, iki: 2, uc: 3, dort: 4, bes: 5, alti: 6, yedi: 7, sekiz: 8, dokuz: 9 },
  ...{ on: 10, yirmi: 20, otuz: 30, kirk: 40 },
};
const ONES = 'bir|iki|uc|dort|bes|(?<!(?:cilt|deri|dil) )alti|yedi|sekiz|dokuz';
const SPELLED = new RegExp(`\\b(?:(on|yirmi|otuz|kirk)(?: ?(${ONES}))?|(${ONES}))\\b`, 'g');

/** "on iki saatte bir" becomes "12 saatte 1". */
const withDigits = (folded: string) =>
  folded.replace(SPELLED, (_, tens = '', ones = '', alone = '') =>
    String((NUMBER_WORDS[tens] ?? 0) + (NUMBER_WORDS[ones || alone] ?? 0)),
  );

/** Folded directions as the phrases expect them. A dot stays only where it means something: "1.0", "1. hafta". */
export const plainDirections = (folded: string) =>
  withDigits(folded)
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
