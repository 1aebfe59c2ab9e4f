import { describe, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { startBackend } from '../../core/records/testing.ts';
import { findProduct } from './lookup.ts';
import {
  emptyForm,
  formOfProduct,
  measureOf,
  missingFields,
  type ProductForm,
  toDraftRequest,
  toFoodRecord,
  toPrediction,
  withAmount,
} from './productForm.ts';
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
    expect((await findProduct(' 01234 567 8905 '))?.source).toBe(source);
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

const aBar = { serving_quantity: 40, nutriments: { 'energy-kcal_100g': 450, fat_100g: 20 } };
const loose = { nutriments: { 'energy-kcal_100g': 450, fat_100g: 20 } };
const slices = { serving_size: '2 slices', nutriments: { 'energy-kcal_serving': 310 } };

test.each([
  { product: aBar, typed: '2 bars', calories: '360', grams: 80, why: 'pieces are portions' },
  { product: aBar, typed: '3', calories: '540', grams: 120, why: 'so is a small bare number' },
  { product: aBar, typed: '½ porsiyon', calories: '90', grams: 20, why: 'half of one' },
  { product: aBar, typed: '60', calories: '270', grams: 60, why: 'a larger one is grams' },
  { product: aBar, typed: '8 г', calories: '36', grams: 8, why: 'grams of another language' },
  { product: aBar, typed: '', calories: '180', grams: 40, why: 'nothing is the portion itself' },
  { product: loose, typed: '40 g', calories: '180', grams: 40, why: 'known per 100 g' },
  { product: loose, typed: '2 bars', calories: '', unit: 'grams', why: 'and nothing says what a bar weighs' },
  { product: slices, typed: '3 slices', calories: '465', why: 'one and a half of its portions' },
  { product: slices, typed: '3 servings', calories: '930', why: 'three of its portions' },
  { product: slices, typed: '80 g', calories: '', grams: 80, unit: 'portions', why: 'its weight is unknown' },
])('"$typed" has $calories kcal: $why', ({ product, typed, calories, grams, unit }) => {
  // Letter by letter, as a keyboard gives it.
  const letters = [...typed].map((_, index) => typed.slice(0, index + 1));
  const form = ['', ...letters].reduce(withAmount, formOfProduct(CODE, read(product)));
  expect(form).toMatchObject({ amount: typed, calories });
  expect(toPrediction(form, '').estimatedPortionGrams).toBe(grams);
  expect(measureOf(form)).toMatchObject(unit ? { unit, isMissing: true } : { isMissing: false });
});

test('a figure that the user has corrected does not follow the amount', () => {
  const form = { ...formOfProduct(CODE, read(aBar)), calories: '200' };
  expect(withAmount(form, '2 bars')).toMatchObject({ calories: '200', fat: '16' });
});

const shared = (form: ProductForm) => toFoodRecord(form, { source: 'member' }, '1 serving');
test.each([
  { form: withAmount(formOfProduct(CODE, read(aBar)), '2 bars'), amount: '40 g', calories: 180, why: 'found' },
  { form: withAmount(formOfProduct(CODE, read(loose)), '70 g'), amount: '100 g', calories: 450, why: 'found' },
  { form: { ...formOfProduct(CODE, read(aBar)), calories: '200' }, amount: '40 g', calories: 200, why: 'corrected' },
  { form: { ...emptyForm(CODE, '2 bars'), calories: '360' }, amount: '1 serving', calories: 180, why: 'typed' },
  { form: { ...emptyForm(CODE, '80 g'), calories: '360' }, amount: '80 g', calories: 360, why: 'typed' },
])(
  'whatever of it was eaten, others get $amount with $calories kcal of a $why product',
  ({ form, amount, calories }) => {
    expect(shared(form)).toMatchObject({ amount, calories });
  },
);

test('a bar that an earlier version kept as "2, 9 kcal" is asked for again', async () => {
  startBackend({ food_catalog: 404, '/api/v2/': { product: { product_name: 'Bar', ...aBar } } });
  const old = { ...shared(emptyForm('4006381333948', '')), name: 'Bar', amount: '2', calories: 9, fat: 0.4 };
  await saveFoodRecord({ ...old, userId: '0' });
  expect(await findProduct('4006381333948')).toMatchObject({ amount: '40 g', calories: 180 });
});

test('a product whose source has no calories is not taken for one of 0 kcal', () => {
  const found = formOfProduct(CODE, read({}));
  expect(missingFields(found, ['name', 'calories'])).toEqual(['calories']);
  expect(missingFields({ ...found, calories: '0' }, ['name', 'calories'])).toEqual([]);
});
