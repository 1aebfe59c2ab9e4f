// What `Intl` does for texts and numbers, without it. A browser loads the rules of all languages before it answers the
// first question, which takes longer than drawing a screen; the first screens of most users can do without.

const isPlain = (text: string) => /^[\x20-\x7e]*$/.test(text);

/** The rows by their texts as the language orders them; letter case does not count. */
export function sortByText<Row>(rows: readonly Row[], textOf: (row: Row) => string, language?: string): Row[] {
  if (!rows.every((row) => isPlain(textOf(row)))) {
    const { compare } = new Intl.Collator(language, { sensitivity: 'base' });
    return rows.toSorted((a, b) => compare(textOf(a), textOf(b)));
  }
  const keyOf = (row: Row) => textOf(row).toLowerCase();
  return rows.toSorted((a, b) => (keyOf(a) < keyOf(b) ? -1 : keyOf(a) > keyOf(b) ? 1 : 0));
}

const GROUP_SIGNS: Record<string, string> = { en: ',', tr: '.' };

/** A count as the language writes it: 12,500. */
export function formatCount(count: number, language: string): string {
  const sign = GROUP_SIGNS[language];
  if (!sign || !Number.isInteger(count)) return new Intl.NumberFormat(language).format(count);
  return String(count).replace(/\B(?=(\d{3})+$)/g, sign);
}
