import { describe, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { startBackend } from '../../core/records/testing.ts';
import { portionGramsOf } from '../amounts.ts';
import { findProduct } from './lookup.ts';
import { emptyForm, formOfProduct, missingFields, toDraftRequest, toFoodRecord, withAmount } from './productForm.ts';
import { type BarcodeLookupResult, mapOpenFoodFactsProduct } from './products.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

await textsReady();

const CODE = '0012345678905';
const read = (product: object) =>
  mapOpenFoodFactsProduct({ product: { product_name: 'Pizza', ...product } }, CODE, String) as BarcodeLookupResult;

test.each([
  {
    why: 'the serving is the basis of every value, not the package',
    product: {
      quantity: '380 g',
      serving_quantity: '190',
      nutriments: { 'energy-kcal_100g': 200, fat_100g: 10, fat_serving: 3, salt_100g: 1.25 },
    },
    found: { amount: '190 g', calories: 380, fat: 19, sodium: 0.95 },
  },
  {
    why: 'an absurd serving gives 100 g, and kJ serve without kcal',
    product: { serving_quantity: 2000, nutriments: { energy_100g: '1046' } },
    found: { amount: '100 g', calories: 250 },
  },
  {
    why: 'a drink is measured in ml',
    product: { serving_size: '1 can (33 cl)', serving_quantity: 330, nutriments: { 'energy-kcal_100g': 40 } },
    found: { amount: '330 ml', calories: 132 },
  },
  {
    why: 'only values of a serving',
    product: { serving_size: '2 slices', nutriments: { 'energy-kcal_serving': 310, sugars_serving: 4 } },
    found: { amount: '2 slices', calories: 310, sugar: 4 },
  },
  {
    why: 'a name that begins with its brand',
    product: { brands: 'ülker', product_name: 'Ülker Gofret' },
    found: { name: 'Ülker Gofret' },
  },
  { why: 'no energy', product: {}, found: { calories: 0, notes: 'app.nutrition.found.openFoodFactsNoCalories' } },
])('Open Food Facts: $why', ({ product, found }) => {
  expect(read(product)).toMatchObject(found);
});

test.each([
  ['1.5 kg', 1500],
  ['1,5 KG', 1500],
  ['2 l', 2000],
  ['1.000 g', 1000],
  ['1.000 kg', 1000],
  ['33cl', 330],
  ['2 x 150 g (300 g)', 150],
  ['2 large eggs', undefined],
  ['1 serving', undefined],
])('the amount "%s" weighs %s g', (amount, grams) => {
  expect(portionGramsOf(amount)).toBe(grams);
});

describe('the chain', () => {
  const inPublic = { product: { brands: 'Acme', product_name: 'Bar' } };
  const nameOnly = { items: [{ title: 'Bar' }] };

  test.each([
    { catalogue: { product: { name: 'Bar' } }, facts: inPublic, upc: nameOnly, source: 'catalog', asked: 1 },
    { catalogue: 503, facts: inPublic, upc: nameOnly, source: 'openfoodfacts', asked: 2 },
    { catalogue: 404, facts: { product: {} }, upc: nameOnly, source: 'upcitemdb', asked: 3 },
    { catalogue: 404, facts: 404, upc: 404, source: undefined, asked: 3 },
  ])('ends at $source', async ({ catalogue, facts, upc, source, asked }) => {
    const sent = startBackend({ food_catalog: catalogue, '/api/v2/': facts, '/prod/': upc });
    expect((await findProduct(' 012345678905 '))?.source).toBe(source);
    expect(sent.map(({ path }) => path.includes(CODE))).toEqual(Array(asked).fill(true));
  });

  test('does not call a product unknown while a source is out of reach', async () => {
    startBackend({ food_catalog: 404, '/api/v2/': 502, '/prod/': 404 });
    await expect(findProduct(CODE)).rejects.toThrow();
  });

  test('is not asked for the phone’s own foods, nor for the text of a QR code', async () => {
    const sent = startBackend();
    const form = { ...emptyForm('4006381333931', ''), name: 'Own', calories: '12,5' };
    await saveFoodRecord(toFoodRecord(form, { source: 'member', userId: '0' }, '1 serving'));
    expect(await findProduct('4006381333931')).toMatchObject({ source: 'local', name: 'Own', calories: 13 });
    expect(await findProduct('https://example.com/secret')).toBeNull();
    expect(sent).toEqual([]);
  });
});

test('sodium is mg in the form, and grams in the record and the draft request', () => {
  const form = formOfProduct(CODE, read({ nutriments: { 'energy-kcal_100g': 1200, sodium_100g: 1.18 } }));
  expect(form).toMatchObject({ sodium: '1180', calories: '1200' });
  expect(toFoodRecord(form, { source: 'admin' }, '')).toMatchObject({ sodium: 1.18, calories: 1200 });
  expect(toDraftRequest(form).sodium).toBe(1.18);
});

test.each(['', 'many', '-5', '99999'])('calories of "%s" cannot be saved', (calories) => {
  expect(missingFields({ ...emptyForm(CODE, ''), calories }, ['code', 'calories'])).toEqual(['calories']);
});

test('the figures of a found product follow its amount, and a corrected one stays', () => {
  const nutriments = { 'energy-kcal_100g': 539, fat_100g: 30.9 };
  const found = formOfProduct(CODE, read({ serving_quantity: 15, nutriments }));
  const typed = ['', '3', '30', '30 '].reduce(withAmount, found);
  expect(withAmount(typed, '30 g')).toMatchObject({ amount: '30 g', calories: '162', fat: '9.28' });
  expect(withAmount({ ...found, calories: '90' }, '30')).toMatchObject({ calories: '90', fat: '9.28' });
  expect(withAmount(found, '2 spoons')).toMatchObject({ calories: '81', fat: '4.64' });
});

test('a product whose source has no calories is not taken for one of 0 kcal', () => {
  const found = formOfProduct(CODE, read({}));
  expect(missingFields(found, ['name', 'calories'])).toEqual(['calories']);
  expect(missingFields({ ...found, calories: '0' }, ['name', 'calories'])).toEqual([]);
});
