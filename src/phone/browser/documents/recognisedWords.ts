import type { Page } from 'tesseract.js';

// Measured on blurred, tilted and shaded photos: below these, every wrong strength and nearly every wrong name is found,
// and one in ten of the right ones.
const SURE_NUMBER = 85;
const SURE_WORD = 78;

/**
 * The engine prefers letters, also in a strength: "S00 mg", "1O mg". In "5S0 mg" the S may as well be the 5 read twice,
 * so that one is left for the user. Twins such as "Iİ" are always one letter.
 */
const mend = (text: string) =>
  text
    .replace(/Iİ|İI/g, 'I')
    .replace(/ıi|iı/g, 'i')
    .replaceAll('GĞ', 'G')
    .replace(/(?<!\S)[OÖ](?=[.,]\d)/g, '0')
    .replace(/(?<!\S)(?=[SO]*\d)(?!\S*(?:5S|0O))[\dSO]+(?= ?(?:mg|mcg|MG|MCG)\b)/g, (number) =>
      number.replaceAll('S', '5').replaceAll('O', '0'),
    );

/** "l25 mg", "2S MG". */
const LETTER_IN_STRENGTH = /^(?:\S*\p{L}[.,]?\d[\d.,]*|[\d.,]+(?!m)\p{L}+) ?m?c?g\b/iu;

const isUnit = (word: string) => /^(?:m|mc|µ)?g\b|^[iı]u\b/i.test(word);

const isWord = (word: string) => /\p{L}{2}/u.test(word);

export interface ReadWords {
  text: string;
  unsureWords: string[];
}

/** The recognised text, and which of its words may have been misread. */
export function readWords({ text, blocks }: Pick<Page, 'text' | 'blocks'>): ReadWords {
  const words = (blocks ?? []).flatMap(({ paragraphs }) =>
    paragraphs.flatMap(({ lines }) => lines.flatMap((line) => line.words)),
  );
  const unsureWords = words.flatMap((word, index) => {
    const [before, next] = [words[index - 1], words[index + 1]];
    const [mended = ''] = mend(`${word.text} ${next?.text ?? ''}`).split(' ');
    if (!/\d/.test(mended)) return word.confidence < SURE_WORD ? [mended] : [];
    // "mg" read for "mcg" is as bad as a wrong number, and in "© 5 MG" the sign was "0,".
    const parts = [
      word,
      ...(next && isUnit(next.text) ? [next] : []),
      ...(before && !isWord(before.text) ? [before] : []),
    ];
    const isGuess = mended !== word.text || LETTER_IN_STRENGTH.test(`${word.text} ${next?.text ?? ''}`);
    return isGuess || parts.some(({ confidence }) => confidence < SURE_NUMBER) ? [mended] : [];
  });
  // The engine takes each line for a paragraph.
  return { text: mend(text).replace(/\n{2,}/g, '\n'), unsureWords };
}
