import { expect, test } from 'vitest';
import { SUPPORTED_LANGUAGES } from '../core/i18n/languages.ts';
import { isProductPortion, readFoodAmount } from './foodAmounts.ts';

test.each([
  ['40 g', { grams: 40 }],
  ['40', { grams: 40 }],
  ['9', { count: 9, word: '' }],
  ['2 bars', { count: 2, word: 'bars' }],
  ['12 adet', { count: 12, word: 'adet' }],
  ['1,5 dilim', { count: 1.5, word: 'dilim' }],
  ['1/2', { count: 0.5, word: '' }],
  ['1½ porsiyon', { count: 1.5, word: 'porsiyon' }],
  ['٢ حصة', { count: 2, word: 'حصة' }],
  ['1食分', { count: 1, word: '食分' }],
  ['Yarım paket', { count: 0.5 }],
  ['1.5 kg', { grams: 1500 }],
  ['1.000 g', { grams: 1000 }],
  ['1.000 kg', { grams: 1000 }],
  ['1 LİTRE', { grams: 1000 }],
  ['33cl', { grams: 330 }],
  ['3 x 40 g', { grams: 120 }],
  ['2 slices (60 g)', { grams: 60, count: 2, word: 'slices' }],
  ['380 kcal', {}],
  ['a bar', {}],
  ['', {}],
])('"%s" is %o', (text, amount) => {
  expect(readFoodAmount(text)).toEqual(amount);
});

test.each([
  ['gram', 1],
  ['kilogram', 1000],
  ['milliliter', 1],
  ['liter', 1000],
])('a %s is a weight in every language', (unit, grams) => {
  const wrong = SUPPORTED_LANGUAGES.flatMap(({ code }) =>
    [3, 5, 21].flatMap((value) =>
      (['short', 'long'] as const)
        .map((unitDisplay) => new Intl.NumberFormat(code, { style: 'unit', unit, unitDisplay }).format(value))
        .filter((text) => readFoodAmount(text).grams !== value * grams),
    ),
  );
  expect(wrong).toEqual([]);
});

test.each([
  { amount: '40 g', calories: 180, fat: 6, isOwn: true, why: 'its own portion' },
  { amount: '1 adet', calories: 186, fat: 6, isOwn: true, why: 'one piece' },
  { amount: '1 serving', calories: 2, fat: 0, isOwn: true, why: 'a tea without sugar' },
  { amount: '2', calories: 9, fat: 0.3, isOwn: false, why: 'two bars taken for 2 g' },
  { amount: '2 servings', calories: 180, fat: 6, isOwn: false, why: 'what one person ate' },
  { amount: '1 bar', calories: 5, fat: 0.2, isOwn: false, why: 'a bar taken for 1 g' },
  { amount: '40 g', calories: 18, fat: 12, isOwn: false, why: 'fewer calories than its fat has' },
  { amount: '15 g', calories: 539, fat: 0, isOwn: false, why: 'more calories than pure fat' },
])('$amount with $calories kcal: $why', ({ amount, calories, fat, isOwn }) => {
  expect(isProductPortion(amount, { calories, fat, sugar: 0, protein: 0 })).toBe(isOwn);
});
