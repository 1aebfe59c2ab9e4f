import { expect, test } from 'vitest';
import { SUPPORTED_LANGUAGES } from '../core/i18n/languages.ts';
import { readFoodAmount, timesOf } from './foodAmounts.ts';

test.each([
  ['40 g', 40, 'g'],
  ['1,5 dilim', 1.5, 'dilim'],
  ['1/2', 0.5, ''],
  ['1½ porsiyon', 1.5, 'porsiyon'],
  ['٢ حصة', 2, 'حصة'],
  ['1食分', 1, '食分'],
  ['Yarım paket', 0.5, 'paket'],
  ['half a packet', 0.5, 'packet'],
  ['1.5 kg', 1500, 'g'],
  ['1.000 g', 1000, 'g'],
  ['1.000 kg', 1000, 'g'],
  ['1\u202f250 g', 1250, 'g'],
  ['1 LİTRE', 1000, 'ml'],
  ['33cl', 330, 'ml'],
  ['3 x 40 g', 120, 'g'],
])('"%s" is %d %s', (text, value, unit) => {
  expect(readFoodAmount(text)).toEqual([{ value, unit }]);
});

test.each(['380 kcal', 'a bar', '0 g', ''])('"%s" tells no amount', (text) => {
  expect(readFoodAmount(text)).toEqual([]);
});

test.each([
  ['gram', 1, 'g'],
  ['kilogram', 1000, 'g'],
  ['milliliter', 1, 'ml'],
  ['liter', 1000, 'ml'],
])('a %s is known in every language', (name, size, unit) => {
  const wrong = SUPPORTED_LANGUAGES.flatMap(({ code }) =>
    [3, 5, 21].flatMap((value) =>
      (['short', 'long'] as const)
        .map((unitDisplay) => new Intl.NumberFormat(code, { style: 'unit', unit: name, unitDisplay }).format(value))
        .filter((text) => !readFoodAmount(text).some((read) => read.value === value * size && read.unit === unit)),
    ),
  );
  expect(wrong).toEqual([]);
});

test.each([
  { known: '100 g', amount: '0,25 kg', times: 2.5, why: 'g and kg are one unit' },
  { known: '250 ml', amount: '1/2 l', times: 2, why: 'so are ml and l' },
  { known: '250 ml', amount: '250 g', times: undefined, why: 'but a ml of oil is no gram' },
  { known: '100 g', amount: '1 adet', times: undefined, why: 'nothing says what a piece weighs' },
  { known: '2 bars', amount: '1 bar', times: 0.5, why: 'the ending differs only' },
  { known: '1 порция', amount: '3 порции', times: 3, why: 'the ending differs only' },
  { known: '1 cucharada', amount: '1 cucharadita', times: undefined, why: 'a smaller spoon has a longer ending' },
  { known: '1 bar', amount: '1 bardak', times: undefined, why: 'another word that begins alike' },
  { known: '1 çay kaşığı', amount: '1 çay bardağı', times: undefined, why: 'the second word differs' },
  { known: '10 biscuits', amount: '12', times: 1.2, why: 'a bare number keeps the unit' },
  { known: '40 g', amount: '60', times: 1.5, why: 'a bare number keeps the unit' },
  { known: '40 g', amount: '2', times: undefined, why: 'nobody eats 2 g of a bar' },
  { known: '2 slices (60 g)', amount: '3 slices', times: 1.5, why: 'both measures count' },
  { known: '2 slices (60 g)', amount: '90', times: 1.5, why: 'both measures count' },
  { known: '0.5 l', amount: '2 bottles of 0.5 l', times: undefined, why: 'each of them, or both together?' },
  { known: '1 biscuit', amount: '2-3 biscuits', times: undefined, why: 'that is no number' },
  { known: '100 ml', amount: '1 can 330 ml', times: 3.3, why: 'one can is all of it' },
  { known: '100 ml', amount: '3 dl', times: 3, why: 'cups are measured so in many countries' },
  { known: 'a bar', amount: 'a bar ', times: 1, why: 'nothing has changed' },
])('"$amount" is $times times "$known": $why', ({ known, amount, times }) => {
  expect(timesOf(amount, known)).toBe(times);
});
