/*
 * Checks that card titles gain capitals by the rules of their language, while spaces, brackets and
 * digits stay as written.
 */
import { expect, test } from 'vitest';
import { formatCardTitle } from './hubCards.ts';

test.each([
  ['BMI bilgilerim  (iyi) 2026', 'tr', 'BMI Bilgilerim  (İyi) 2026'],
  ['my information', 'en', 'My Information'],
  ['évaluer Velmora', 'fr', 'Évaluer Velmora'],
])('"%s" in %s reads "%s"', (title, language, shown) => {
  expect(formatCardTitle(title, language)).toBe(shown);
});
