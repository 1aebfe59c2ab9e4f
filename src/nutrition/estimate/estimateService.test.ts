import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { getCalorieBank } from '../../core/records/nutrition/calorieBank.ts';
import { getConsumptionEntries, saveConsumptionEntry } from '../../core/records/nutrition/consumptionLog.ts';
import { findFoodByBarcode, getFoodRecords } from '../../core/records/nutrition/foods.ts';
import { aMeal, startBackend } from '../../core/records/testing.ts';
import { setUserToken, startSession } from '../../core/session/session.ts';
import { getSyncQueue } from '../../core/sync/syncQueue.ts';
import { VoiceNotificationService } from '../../device/voice/VoiceNotificationService.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore, phoneIsFull } from '../../phone/testing.ts';
import { readPendingBurnQueue, readPendingBurns } from '../burnQueue.ts';
import { buildAiFoodBarcode } from './estimateRules.ts';
import { announceCalorieTargetWarning, eatEstimate, fetchPrediction, rememberFood } from './estimateService.ts';
import { createEstimatedFallback, normalizePayload } from './prediction.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
vi.mock('../../device/reminders/refreshDailyWellnessReminders.ts');
// The texts are not what is tested: each shows as its key.
vi.mock('../../core/i18n/i18n.ts', () => ({ i18n: { t: (key: string) => key, language: 'en' } }));

const CODE = '4006381333931';
const withCode = { key: 'file:///photo.jpg', barcodeContext: { barcode: CODE, sourceNote: 'Scanned.' } };
const seen = {
  result: { food: 'Cookie', calories: 200, estimatedPortionGrams: 40, ingredients: ['flour'], model: 'm' },
};
const unknownProduct = { 'action=lookup': 404, '/api/v2/': 404, '/prod/': 404 };
const meal = (calories: number) => ({ prediction: { food: 'Pide', calories, ingredients: [], isEstimated: false } });

let texts: Map<string, string>;
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 12), toFake: ['Date'] });
  texts = new Map();
  phone.store = memoryStore(texts);
  phone.files = { ...phone.files, read: async () => new Blob(['photo']) };
  await startSession({ id: '7', email: 'deniz@example.com', name: 'Deniz' });
  await setUserToken('token');
  serve({});
});
afterEach(() => vi.useRealTimers());

/** Answers reads and AI calls, while writes stay in the queue. */
function serve(answers: Record<string, unknown>) {
  startBackend({ ...answers, 'action=': 503 });
  const answer = fetch;
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => answer(address, { ...init, body: null }));
}
const queuedFoods = async () => (await getSyncQueue()).filter(({ entity }) => entity === 'food_catalog');

test.each([
  ['/a/lahmacun_aksam.jpg', 480],
  ['vegetable%20soup.JPG', 170],
  ['pasta', 410],
  ['/pizza/photo-123.jpg', 420],
  ['50%.jpg', 420],
])('the guess for %s is %i kcal', (hint, calories) => {
  expect(createEstimatedFallback(hint, '', String)).toMatchObject({ calories, model: 'fallback-estimate' });
});

test('a reply is read under its other names too, but not without a name or calories', () => {
  expect(normalizePayload({ data: { name: 'Menemen', kalori: '310' } })).toMatchObject({
    food: 'Menemen',
    calories: 310,
  });
  for (const reply of [null, 'text', { result: {}, data: seen.result }, { food: 'Tea', calories: '3 kcal' }]) {
    expect(normalizePayload(reply)).toBeNull();
  }
});

test('dishes in other scripts get barcodes of their own', () => {
  expect(buildAiFoodBarcode('Izgara Köfte', 440)).toBe('food-ai--zgara-k-fte-440');
  expect(new Set(['寿司', 'ラーメン', 'Борщ XL', 'Плов XL'].map((name) => buildAiFoodBarcode(name, 300))).size).toBe(4);
});

describe('a photo with a barcode', () => {
  test('takes the product’s figures, and is stored under the barcode only once it is eaten', async () => {
    const product = {
      product_name: 'Oat cookie',
      serving_quantity: 50,
      nutriments: { 'energy-kcal_100g': 460, fat_100g: 20 },
    };
    serve({ ...unknownProduct, '/api/v2/': { product }, '/ai/food': seen });
    const estimate = await fetchPrediction(withCode);
    expect(estimate.prediction).toMatchObject({ food: 'Oat cookie', calories: 230, estimatedPortionGrams: 50 });

    await rememberFood('7', estimate);
    await rememberFood('7', estimate);
    expect((await getFoodRecords()).filter(({ name }) => name === 'Oat cookie')).toHaveLength(1);
    expect([await findFoodByBarcode(CODE), await readPendingBurns('7'), await queuedFoods()]).toEqual([null, [], []]);

    await eatEstimate('7', estimate);
    expect(await queuedFoods()).toMatchObject([{ payload: { barcode: CODE, calories: 230, fat: 10, userId: '7' } }]);
    expect(await readPendingBurns('7')).toMatchObject([{ title: 'Oat cookie', remainingCalories: 230 }]);
    expect(await readPendingBurns('8')).toEqual([]);
  });

  test('keeps its name and calories against a draft from the digits alone', async () => {
    const draft = { result: { name: 'Cola', calories: 140, amount: '330 ml', ingredientsText: 'flour; sugar' } };
    serve({ ...unknownProduct, '/ai/food': seen, '/ai/barcode': draft });
    expect((await fetchPrediction(withCode)).prediction).toMatchObject({
      ...seen.result,
      ingredients: ['flour', 'sugar'],
    });
  });

  test('stays a guess when the model fails, and is never stored under the barcode', async () => {
    serve({ ...unknownProduct, '/prod/': { items: [{ title: 'Bar' }] }, '/ai/food': 504 });
    const estimate = await fetchPrediction(withCode);
    expect(estimate.prediction).toMatchObject({ food: 'Bar', estimatedPortionGrams: 230, model: 'fallback-estimate' });
    await eatEstimate('7', estimate);
    expect([await findFoodByBarcode(CODE), await queuedFoods()]).toEqual([null, []]);
  });
});

test.each([
  { before: 1700, calories: 299, exceedsTarget: false, reachesTarget: false },
  { before: 1800, calories: 200, exceedsTarget: false, reachesTarget: true },
  { before: 2100, calories: 10, exceedsTarget: true, reachesTarget: false },
])('$calories kcal after $before against a target of 2000', async ({ before, calories, ...outcome }) => {
  await saveConsumptionEntry(aMeal({ calories: before }));
  expect(await eatEstimate('7', meal(calories))).toEqual({
    nextTotal: before + calories,
    dailyTarget: 2000,
    ...outcome,
  });
  expect((await getCalorieBank()).consumedToday).toBe(before + calories);
});

test('the consumption entry alone decides whether a meal was added', async () => {
  const isEntry = (keys: string[]) => keys.includes('VE_CONSUMPTION_LOG');
  phone.store.change = failingChange(isEntry);
  await expect(eatEstimate('7', meal(500))).rejects.toThrow();
  expect([await readPendingBurnQueue(), (await getFoodRecords()).length]).toEqual([[], 2]);

  phone.store.change = failingChange((keys) => !isEntry(keys));
  await eatEstimate('7', meal(500));
  expect(await getConsumptionEntries()).toHaveLength(1);
  expect(await readPendingBurns('7')).toHaveLength(1);
});

function failingChange(fails: (keys: string[]) => boolean): typeof phone.store.change {
  const store = memoryStore(texts);
  return (keys, work) => (fails(keys) ? Promise.reject(phoneIsFull()) : store.change(keys, work));
}

test('the warning is a toast, then silence, then the voice, then a dialog, even when the voice fails', async () => {
  const steps: string[] = [];
  phone.toasts = { show: (text) => void steps.push(`toast ${text}`) };
  phone.dialogs = { alert: async (title) => void steps.push(`dialog ${title}`) };
  vi.spyOn(VoiceNotificationService, 'stopAll').mockImplementation(async () => void steps.push('stop'));
  vi.spyOn(VoiceNotificationService, 'playImmediateMessage').mockImplementation(async () => {
    steps.push('speak');
    throw new Error('no voice');
  });
  await announceCalorieTargetWarning(2000, 2000);
  expect(steps).toEqual(['toast app.nutrition.reached.spoken', 'stop', 'speak', 'dialog app.nutrition.reached.title']);
});
