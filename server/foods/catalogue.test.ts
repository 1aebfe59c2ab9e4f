/*
 * Tests the shared food catalogue through its two calls: upsert stores what one person says of a
 * barcode, and lookup returns the best of what is stored. All tests share one database, so a test
 * uses a barcode of its own wherever earlier rows would change the result. A food that can never
 * be accepted is answered with status 200 and `success: false`, which lets the phone's queue drop
 * it.
 */
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const aFood = {
  barcode: '8690504030012',
  name: 'Yulaf Bar',
  amount: '1 adet',
  calories: 186,
  fat: 6,
  sugar: 8,
  protein: 5,
  carbohydrate: 0,
  fiber: 0,
  sodium: 0,
  saturated_fat: 0,
  ingredients_text: 'yulaf',
  vitamin_mineral_summary: '',
  ai_notes: '',
  ai_confidence: 0,
  ai_model: '',
};
type Phone = Pick<Awaited<ReturnType<typeof server.member>>, 'post'>;
/**
 * The fields of a test come last, so they can replace the source as well as the food's own values.
 */
const upsert = ({ post }: Phone, food: object) =>
  post('/endpoints/food_catalog.php?action=upsert', { ...aFood, source: 'member', userId: null, ...food });
/**
 * Asks as a phone without a session, which a lookup does not need.
 */
const lookup = (barcode = aFood.barcode) =>
  server.phone().get(`/endpoints/food_catalog.php?action=lookup&barcode=${barcode}`);

test('a barcode tells what the last member said of it, and an administrator goes before all', async () => {
  const [ayse, mehmet] = [await server.member(), await server.member()];
  const admin = await server.member({ role: 'admin' });
  expect((await lookup()).status).toBe(404);

  await upsert(ayse, {});
  await upsert(ayse, { calories: 187, source: 'admin' }); // she is none
  const found = { source: 'member', verification_status: 'community' };
  // The second upsert replaced the first, as a person has one row for each barcode. One
  // contributor gives a quality of 0.5, two give 0.7.
  const one = { ...aFood, ...found, calories: 187, quality_score: 0.5, contribution_count: 1 };
  expect((await lookup()).body).toEqual({ success: true, product: one });
  await upsert(mehmet, { calories: 188 });
  expect((await lookup()).body.product).toMatchObject({ calories: 188, quality_score: 0.7, contribution_count: 2 });

  await upsert(admin, { calories: 190, source: 'admin' });
  await upsert(admin, { calories: 1 }); // scanned as a member
  // The administrator's row keeps its 190 kcal although the same person has just sent 1 as a
  // member. This newer word of a member does not go before it either, and the count stays at three
  // people.
  await upsert(ayse, { calories: 189 });
  const verified = { source: 'admin', verification_status: 'verified', quality_score: 1, contribution_count: 3 };
  expect((await lookup()).body.product).toMatchObject({ calories: 190, ...verified });
});

/**
 * Counted up for every case, so that none finds the food of another.
 */
let nextBarcode = 8690504031000;
// The known food has 186 kcal and 8 g of sugar. For the same amount the sugar stays, whatever the
// calories are. For another amount it is scaled: 372 / 186 = 2, so 8 g become 16 g. With 0 kcal
// the factor is 0, and the sugar is left unknown, not set to 0.
test.each([
  { sent: { calories: 200 }, sugar: 8, why: 'only the calories are corrected' },
  { sent: { calories: 200, sugar: 0 }, sugar: 0, why: 'a 0 was typed' },
  { sent: { amount: '1 ADET ', calories: 93 }, sugar: 8, why: 'that is the same amount' },
  { known: '100 g', sent: { amount: '100 gr', calories: 1860 }, sugar: 8, why: 'so is that' },
  { sent: { amount: '2 paket', calories: 372 }, sugar: 16, why: 'the rest follows the calories' },
  { sent: { amount: '2 paket', calories: 0 }, sugar: undefined, why: '0 kcal tells nothing of the rest' },
])('after a correction with $sent there are $sugar g of sugar: $why', async ({ known = aFood.amount, sent, sugar }) => {
  const barcode = String(nextBarcode++);
  await upsert(await server.member(), { barcode, amount: known });
  const admin = await server.member({ role: 'admin' });
  // Posted without `upsert`, which would fill in all of `aFood` and leave nothing to be completed
  // from the known row.
  await admin.post('/endpoints/food_catalog.php?action=upsert', { barcode, name: 'Bar', source: 'admin', ...sent });
  const { product } = (await lookup(barcode)).body;
  expect(product.sugar).toBe(sugar);
  const told = { name: 'Bar', amount: sent.amount?.trim() ?? aFood.amount, calories: sent.calories };
  expect(product).toMatchObject({ ...told, ingredients_text: 'yulaf', verification_status: 'verified' });
});

test('a new product without an amount is one serving, and its nutrients are not known', async () => {
  const sent = { barcode: '8690504030999', name: 'Bar', calories: 200, sugar: null, source: 'member' };
  await (await server.member()).post('/endpoints/food_catalog.php?action=upsert', sent);
  const { product } = (await lookup(sent.barcode)).body;
  expect(product).toMatchObject({ amount: '1 porsiyon', calories: 200 });
  // With nothing known, the sum for the sugar gives NaN, which fails the comparison with the limit
  // and becomes undefined. JSON leaves such a field out, so the product has no `sugar` at all.
  expect(product).not.toHaveProperty('sugar');
});

test.each([
  { food: { barcode: 'food-ai-1774', name: 'Pilav' }, why: 'the phone made the barcode up' },
  { food: { barcode: '123456789', name: '  ' }, why: 'it has no name' },
  { food: { barcode: '123456789', ai_model: 'fallback-estimate' }, why: 'it is a guess of the app' },
  { food: { barcode: '123456789', calories: -1 }, why: 'it has less than no calories' },
  { food: { barcode: '123456789', calories: 1e12 }, why: 'no food has so many calories' },
  { food: { barcode: '123456789', fat: 1e6 }, why: 'it has a ton of fat' },
])('a food leaves the queue without a trace when $why', async ({ food }) => {
  expect(await upsert(await server.member(), food)).toMatchObject({ status: 200, body: { success: false } });
  // The made-up key is no valid barcode, so its lookup fails as well; for the others no row was
  // stored.
  expect((await lookup(food.barcode)).body.success).toBe(false);
});

test('a food of nobody is dropped, but one whose session has ended waits for the next', async () => {
  expect(await upsert(server.phone(), {})).toMatchObject({ status: 200, body: { success: false } });
  // Here the status is 401 and not 200, so the phone keeps the food and can send it again after
  // signing in.
  expect((await upsert(server.phone('ended'), {})).status).toBe(401);
});

// The cases share a barcode, but a new member sends each one, and the latest member's word is the
// one found.
test.each([
  { amount: '2 bars', calories: 360, fat: 12 },
  { amount: '1 piece', calories: 5, sugar: 1 },
  { amount: '1,5 dilim', calories: 212.5 },
])('others get $amount with $calories kcal as they were entered', async (food) => {
  await upsert(await server.member(), { barcode: '4006381333931', ...food });
  // Blanks are taken out of a barcode before it is looked up, so the spaced number finds the row
  // stored without them.
  expect((await lookup('4006 3813 33931')).body.product).toMatchObject(food);
});
