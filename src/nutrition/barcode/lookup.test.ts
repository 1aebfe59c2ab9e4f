import { describe, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { startBackend } from '../../core/records/testing.ts';
import { findProduct, findSharedProduct } from './lookup.ts';
import {
  emptyForm,
  formOfProduct,
  isAskedAgain,
  knownAmount,
  type ProductField,
  problemsOf,
  toDraftRequest,
  toFoodRecord,
  toPrediction,
  withField,
  withProduct,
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
  {
    why: 'a typing error of 4 kg salt',
    product: { nutriments: { 'energy-kcal_100g': 520, sodium_100g: 1600, fat_100g: 30 } },
    found: { calories: 520, sodium: undefined, fat: 30 },
  },
  {
    why: 'more energy than pure fat has is a typing error, and kJ serve',
    product: { serving_quantity: 21, nutriments: { 'energy-kcal_100g': 1538, 'energy-kj_100g': 1275 } },
    found: { amount: '21 g', calories: 64 },
  },
  {
    why: 'so are 400 kcal and 78 g sugar in 3 g',
    product: { serving_quantity: 3, nutriments: { 'energy-kcal_serving': 400, sugars_serving: 78, fat_serving: 1 } },
    found: { calories: 0, sugar: undefined, fat: 1 },
  },
  {
    why: 'pure fat, as labels round it',
    product: { serving_quantity: 14, nutriments: { 'energy-kcal_serving': 130, fat_serving: 14 } },
    found: { calories: 130, fat: 14 },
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

    await saveFoodRecord(toFoodRecord(form, { source: 'admin' }, '')); // corrects the calories of what is known
    await findProduct('4006381333931');
    expect(sent[0]?.path).toContain('food_catalog');
  });

  test('tells an administrator what everybody gets, and the phone’s own food where nobody else can', async () => {
    const shared = { product: { name: 'Juice', amount: '100 ml', calories: 42, sugar: 9 } };
    const own = { ...emptyForm('4006381333948', '200 ml'), name: 'Own', calories: '80', sugar: '20' };
    await saveFoodRecord(toFoodRecord(own, { source: 'admin' }, ''));
    startBackend({ food_catalog: shared });
    expect(await findSharedProduct('4006381333948')).toMatchObject({ sugar: 9 });
    startBackend({ food_catalog: 404, '/api/v2/': 503, '/prod/': 404 });
    expect(await findSharedProduct('4006381333948')).toMatchObject({ sugar: 20 });
    await expect(findSharedProduct(CODE)).rejects.toThrow();
  });
});

test('sodium is mg in the form, and grams in the record and the draft request', () => {
  const pizza = { serving_quantity: 400, nutriments: { 'energy-kcal_100g': 300, sodium_100g: 0.295 } };
  const form = formOfProduct(CODE, read(pizza));
  expect(form).toMatchObject({ sodium: '1180', calories: '1200' });
  expect(toFoodRecord(form, { source: 'admin' }, '')).toMatchObject({ sodium: 1.18, calories: 1200 });
  expect(toDraftRequest(form).sodium).toBe(1.18);
});

test('a result tells of its source only where there is one', () => {
  const failed = { ...emptyForm(CODE, ''), name: 'Simit', calories: '280', note: 'The lookup failed.' };
  expect(toPrediction(failed, 'Found.')).not.toHaveProperty('notes');
  expect(toPrediction(formOfProduct(CODE, read({})), 'Found.')).toMatchObject({ notes: expect.any(String) });
});

test.each([
  { typed: { calories: '' }, problems: { calories: 'required' } },
  { typed: { calories: '-5' }, problems: { calories: 'implausible' } },
  { typed: { calories: '99999' }, problems: { calories: 'implausible' } },
  { typed: { calories: '1.250', fat: 'much' }, problems: { fat: 'implausible' } },
  { typed: { calories: '5', fat: '2500', sodium: '2500000' }, problems: {} },
  { typed: { calories: '0', sugar: '2501' }, problems: { sugar: 'implausible' } },
])('$typed is refused for $problems', ({ typed, problems }) => {
  expect(problemsOf({ ...emptyForm(CODE, ''), ...typed }, ['code', 'calories'])).toEqual(problems);
});

const aBar = { serving_quantity: 40, nutriments: { 'energy-kcal_100g': 450, fat_100g: 20 } };
const loose = { nutriments: { 'energy-kcal_100g': 450, fat_100g: 20 } };
const slices = { serving_size: '2 slices', nutriments: { 'energy-kcal_serving': 310, fat_serving: 5 } };

/** The form after these fields were emptied and typed letter by letter, as a keyboard does it. */
const typeInto = (product: object, typed: [ProductField, string][]) =>
  typed.reduce(
    (form, [name, text]) => {
      const parts = (whole: string) => [...whole].map((_, i) => whole.slice(0, i));
      return [...parts(form[name]).toReversed(), ...parts(text), text].reduce(
        (before, part) => withField(before, name, part),
        form,
      );
    },
    formOfProduct(CODE, read(product)),
  );

const unknown = { calories: '', fat: '' };
test.each<{ product: object; typed: [ProductField, string][]; shown: object; grams?: number; why: string }>([
  { product: aBar, typed: [['amount', '60 g']], shown: { calories: '270', fat: '12' }, grams: 60, why: 'they follow' },
  { product: loose, typed: [['amount', '0,25 kg']], shown: { calories: '1125' }, grams: 250, why: 'they follow' },
  { product: slices, typed: [['amount', '1']], shown: { calories: '155', fat: '2.5' }, why: 'they follow' },
  { product: loose, typed: [['amount', '1 adet']], shown: unknown, why: 'nothing says what a piece weighs' },
  { product: slices, typed: [['amount', '80 g']], shown: unknown, grams: 80, why: 'nothing says what it weighs' },
  {
    product: aBar,
    typed: [
      ['amount', '50 g'],
      ['calories', '130'],
    ],
    shown: { amount: '50 g', calories: '130', fat: '10' },
    grams: 50,
    why: 'typed over',
  },
])('$typed shows $shown: $why', ({ product, typed, shown, grams }) => {
  const form = typeInto(product, typed);
  expect(form).toMatchObject(shown);
  expect(knownAmount(form)).toBe(form.calories ? undefined : formOfProduct(CODE, read(product)).amount);
  expect(toPrediction(form, '').estimatedPortionGrams).toBe(grams);
  // Stored and shared as shown.
  const { amount, calories, fat } = toFoodRecord(form, { source: 'member' }, '');
  expect([amount, calories, fat]).toEqual([
    form.amount,
    Number(form.calories),
    form.fat ? Number(form.fat) : undefined,
  ]);
});

type Typed = Partial<Record<ProductField, string>>;
const cola = { 'energy-kcal_100g': 42, sugars_100g: 10.6, salt_100g: 0 };
test.each<{ nutriments?: object; typed: Typed[]; shown: Typed; why: string }>([
  {
    typed: [{ amount: '1 can', calories: '139' }],
    shown: { sugar: '35.08', sodium: '0', fat: '' },
    why: 'the rest follows, and what is not known stays so',
  },
  { typed: [{ amount: '1 can', sugar: '35', calories: '139' }], shown: { sugar: '35' }, why: 'what was typed stays' },
  {
    typed: [{ amount: '1 can', calories: '139', sugar: '' }, { calories: '140' }],
    shown: { sugar: '' },
    why: 'what was emptied stays so',
  },
  { typed: [{ calories: '45' }], shown: { sugar: '10.6' }, why: 'a correction changes nothing else' },
  { typed: [{ amount: '330 g', calories: '140' }], shown: { sugar: '34.98' }, why: 'that amount was worked out' },
  { typed: [{ amount: '1 can', calories: '0' }], shown: { sugar: '' }, why: '0 kcal tells nothing of the rest' },
  {
    nutriments: { sugars_100g: 10.6 },
    typed: [{ amount: '1 can', calories: '139' }],
    shown: { sugar: '' },
    why: 'there are no calories to compare with',
  },
  {
    typed: [{ calories: '139', amount: '1 can' }, { calories: '139' }],
    shown: { sugar: '35.08' },
    why: 'the product was found with other calories',
  },
  {
    typed: [{ calories: '139', amount: '330 g' }],
    shown: { calories: '', sugar: '34.98' },
    why: 'typed calories may be those of either amount',
  },
  { typed: [{ sugar: '12', amount: '200 g' }], shown: { calories: '84', sugar: '' }, why: 'so may typed sugar' },
])('cola after $typed shows $shown: $why', ({ nutriments = cola, typed, shown }) => {
  const steps = typed.flatMap((fields) => Object.entries(fields) as [ProductField, string][]);
  expect(typeInto({ nutriments }, steps)).toMatchObject(shown);
});

test('a typed nutrient that a new amount has emptied is asked for again, but not one that was emptied by hand', () => {
  const typed = typeInto({ nutriments: cola }, [
    ['sugar', '12'],
    ['sodium', ''],
    ['amount', '200 g'],
  ]);
  const asked = (['calories', 'sugar', 'fat', 'sodium'] as const).filter((name) => isAskedAgain(typed, name));
  expect([asked, isAskedAgain(withField(typed, 'sugar', '2'), 'sugar')]).toEqual([['sugar'], false]);
});

test.each<{ entered: Typed; saved: object; why: string }>([
  { entered: { calories: '45' }, saved: { amount: '100 g', calories: 45, sugar: 10.6 }, why: 'the rest stays' },
  { entered: { calories: '90', amount: '200 g', fat: '0' }, saved: { sugar: 21.2, fat: 0 }, why: 'of that amount' },
  { entered: { calories: '139', amount: '1 can' }, saved: { sugar: 35.08 }, why: 'nothing else tells how much it is' },
  { entered: { calories: '45', sugar: '9' }, saved: { sugar: 9, sodium: 0, fat: undefined }, why: 'typed' },
  {
    entered: { calories: '19999', amount: '1 barrel' },
    saved: { sugar: undefined },
    why: 'the server would refuse it',
  },
])('what $entered leaves empty keeps what is on record: $why', ({ entered, saved }) => {
  const form = { ...emptyForm(CODE, ''), name: 'Cola', ...entered };
  expect(toFoodRecord(withProduct(form, read({ nutriments: cola })), { source: 'admin' }, '')).toMatchObject(saved);
});

test('what was left empty is no 0, and a typed 0 is one', () => {
  const record = toFoodRecord({ ...emptyForm(CODE, ''), calories: '42', sugar: '0' }, { source: 'admin' }, '');
  expect(record).toMatchObject({ amount: '', calories: 42, sugar: 0, fat: undefined, sodium: undefined });
});

test('a product whose source has no calories is not taken for one of 0 kcal', () => {
  const found = formOfProduct(CODE, read({}));
  expect(problemsOf(found, ['name', 'calories'])).toEqual({ calories: 'required' });
  expect(problemsOf({ ...found, calories: '0' }, ['name', 'calories'])).toEqual({});
});
