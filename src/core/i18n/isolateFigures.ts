/**
 * A signed number, the groups of a phone number, figures beside Latin letters, as in "5 km", or a part of a whole, as in
 * "1 / 20". In a right-to-left line their parts would change places. It begins after a blank, so that no web address is
 * touched.
 */
const LEFT_TO_RIGHT =
  /\u2066[^\u2069]*\u2069|(?<![^\s(«])[+\-−]?\d+(?:[.,:]\d+)*(?: \/ \d+(?:[.,]\d+)*)?(?: ?[\p{Script=Latin}\d]+(?:[.'’-][\p{Script=Latin}\d]+)*)*(?![\p{Script=Latin}\d:/@])/gu;
const KEEPS_ORDER = /^\u2066|^\d[\d.,:]*$/;

const isRightToLeft = (language = '') => language === 'ar' || language === 'fa';

/** For a text that is joined in code, as "+150 kcal" or "42 dB". Without an Arabic letter it is one run. */
export const inOrder = (text: string, language: string) =>
  isRightToLeft(language) && !/\p{Script=Arabic}/u.test(text)
    ? `\u2066${text}\u2069`
    : (isolateFigures.process(text, null, null, { language }) as string);

/** Keeps the order of such parts in the Arabic and Persian texts, with isolates that nobody sees. */
export const isolateFigures = {
  type: 'postProcessor' as const,
  name: 'isolateFigures',
  process: (text: unknown, _key: unknown, _options: unknown, translator?: { language?: string }) =>
    typeof text === 'string' && isRightToLeft(translator?.language)
      ? text.replace(LEFT_TO_RIGHT, (run) => (KEEPS_ORDER.test(run) ? run : `\u2066${run}\u2069`))
      : text,
};
