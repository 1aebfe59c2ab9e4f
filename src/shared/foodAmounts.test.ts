import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readFoodAmount, timesOf } from './foodAmounts.ts';

const languages = readdirSync(join(import.meta.dirname, '../locales')).flatMap(
  (file) => /^(..)\.json$/.exec(file)?.[1] ?? [],
);

test.each([
  ['gram', 1, 'g'],
  ['kilogram', 1000, 'g'],
  ['milliliter', 1, 'ml'],
  ['liter', 1000, 'ml'],
])('a %s is known in every language', (unit, size, name) => {
  expect(languages).toContain('tr');
  for (const code of languages) {
    for (const unitDisplay of ['short', 'long'] as const) {
      const written = new Intl.NumberFormat(code, { style: 'unit', unit, unitDisplay }).format(3);
      expect([written, readFoodAmount(written, code)]).toEqual([written, { value: 3 * size, unit: name }]);
    }
  }
});

const asked = undefined;
test.each([
  ['en', '100 g', '250 g', 2.5],
  ['en', '100 g', '1,250 g', 12.5],
  ['en', '100 g', '1.250 kg', 12.5],
  ['en', '100 g', '250', 2.5],
  ['en', '100 g', '2', asked], // pieces?
  ['en', '100 g', '12', asked],
  ['en', '100 ml', '0.5 litres', 5],
  ['en', '100 ml', '100 g', asked],
  ['en', '100 ml', '1 can 330 ml', asked],
  ['en', '100 ml', '6 x 330 ml', asked],
  ['en', '1 serving', '2', 2],
  ['en', '1 serving', '50', asked], // grams?
  ['en', '1 serving', '2-3 servings', asked],
  ['en', '1 serving', '1½ servings', 1.5],
  ['en', '1 cup', '.5 cup', 0.5],
  ['en', '1 cup', '1 1/2 cups', 1.5],
  ['en', '1 cup', '1 ½ cups', 1.5],
  ['en', '1 cup', '11/2 cups', asked],
  ['en', '1 pot (150 g)', '1 pot (500 g)', asked],
  ['en', '1 pot (150 g)', '300 g', 2],
  ['en', '2 slices (60 g)', '3 slices', 1.5],
  ['en', '2 slices (60 g)', '3', asked],
  ['en', '1 slice', 'one and a half slices', asked],
  ['en', '1 slice', '1 and a half slices', asked],
  ['en', '1 pizza', '1 pizza slice', asked],
  ['en', '1 pizza S', '1 pizza L', asked],
  ['en', '1 pie', '1 piece', asked],
  ['en', '100', '3', asked],
  ['en', 'a bar', 'a bar ', 1],
  ['tr', '100 g', '150 gr.', 1.5],
  ['tr', '100 ml', '1 LİTRE', 10],
  ['tr', '100 ml', '33 cl', 3.3],
  ['tr', '1 dilim', '1,5 DİLİM', 1.5],
  ['tr', '1 porsiyon', 'yarım porsiyon', asked],
  ['tr', '1 çay kaşığı', '1 çay bardağı', asked],
  ['tr', '1 kase', '1 kasa', asked],
  ['tr', '1 şişe', '1 şiş', asked],
  ['de', '1 Scheibe', '2 Scheiben', 2],
  ['fr', '1 cuillère à soupe', '2 cuillères à soupe', 2],
  ['fr', '1 cuillère à soupe', '2 cuillères à café', asked],
  ['es', '1 cucharada', '1 cucharadita', asked],
  ['ar', '100 ml', '١٫٥ لتر', 15],
])('%s: of "%s", "%s" is %s', (language, known, amount, times) => {
  expect(timesOf(amount, known, language)).toBe(times);
});
