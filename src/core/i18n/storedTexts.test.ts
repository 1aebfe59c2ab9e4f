import { expect, test } from 'vitest';
import { buildWalkBadges } from '../records/activity/walkBadges.ts';
import { textsReady } from './i18n.ts';
import { STORED_TEXT_KEYS, translateStored } from './storedTexts.ts';

await textsReady();

test.each([
  ['Su', 'Water'],
  ['1 bardak', '1 glass'],
  ['12 bardak', '12 glasses'],
  ['10 bardak su ic', 'Drink 10 glasses of water'],
  ['2 bardak ayran', '2 bardak ayran'],
])('"%s" is shown as "%s"', (stored, shown) => {
  expect(translateStored(stored)).toBe(shown);
});

test('every built-in text has a translation', () => {
  for (const [stored, key] of STORED_TEXT_KEYS) expect(translateStored(stored)).not.toBe(key);
  const badgeTexts = buildWalkBadges(3).flatMap(({ title, subtitle }) => [title, subtitle]);
  expect(badgeTexts.filter((text) => translateStored(text) === text)).toEqual([]);
});
