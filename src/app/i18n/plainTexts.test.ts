import { expect, test } from 'vitest';
import { formatCount, sortByText } from './plainTexts.ts';

test('counts are written as the platform writes them', () => {
  for (const language of ['en', 'tr', 'de']) {
    const { format } = new Intl.NumberFormat(language);
    for (const count of [0, 7, 999, 1000, 12_500, 1_234_567, -4000, 7.5]) {
      expect(formatCount(count, language)).toBe(format(count));
    }
  }
});

test.each([
  { texts: ['Water Race', 'awards', 'Start Walking', 'Home', 'Steps / Calories', 'Steps 2'], why: 'plain English' },
  { texts: ['Su Yarışı', 'Çorba', 'Cilt', 'İlaç', 'Ilık', 'Zıpla', 'Ödül', 'Okul'], why: 'Turkish letters' },
])('texts stand in the order of the platform: $why', ({ texts }) => {
  const { compare } = new Intl.Collator('tr', { sensitivity: 'base' });
  expect(sortByText(texts, (text) => text, 'tr')).toEqual(texts.toSorted(compare));
});
