import { i18n } from '../../core/i18n/i18n.ts';
import { getFoodsFor, saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { phone } from '../../phone/index.ts';
import { logErrors, sleep } from '../../shared/async.ts';
import { isGuess, PRODUCT_CODE } from '../../shared/foodCodes.ts';
import { findProduct } from '../barcode/lookup.ts';
import { addToBurnQueue } from '../burnQueue.ts';
import { type DayOutcome, recordConsumedCalories } from '../eating.ts';
import { type Estimate, enrichEstimate, toFoodRecord } from './estimateRules.ts';
import { barkodIcinAiTaslakOlustur, tahminEtFotograftan, tahminEtKayitliFotograftan } from './foodVision.ts';
import type { BarcodeContext, FoodPrediction } from './prediction.ts';

export interface EstimateParams {
  /** A photo's address, the key of a stored photo, or a barcode. */
  key: string;
  sourceType?: 'camera' | 'barcode';
  /** Shown as it is, without any request. */
  prefillPrediction?: FoodPrediction;
  barcodeContext?: BarcodeContext;
}

export const isCameraPhoto = ({ key, sourceType }: EstimateParams) =>
  sourceType === 'camera' || /^(file:\/\/|\/)/.test(key);

/** Every lookup that fails counts as one that found nothing. */
export async function fetchPrediction(params: EstimateParams): Promise<Estimate> {
  const { key, prefillPrediction, barcodeContext } = params;
  if (prefillPrediction) return { prediction: prefillPrediction };
  const barcode = barcodeContext?.barcode.trim();
  const [estimate, found] = await Promise.all([
    isCameraPhoto(params) ? tahminEtFotograftan(key) : tahminEtKayitliFotograftan(key),
    barcode ? findProduct(barcode).catch(() => null) : null,
  ]);
  if (!barcode) return { prediction: estimate };
  const product = found ?? undefined;
  // After a guess the model has just failed: asking it again would only double the wait.
  const isDrafted = !product && !isGuess(estimate.model);
  const draft = isDrafted ? await barkodIcinAiTaslakOlustur({ barcode }).catch(() => undefined) : undefined;
  return { prediction: enrichEstimate(estimate, { product, draft }), barcode, product };
}

/** Keeps the dish among the user's foods, where the menu ideas find it. A guess or a known dish is not kept. */
export async function rememberFood(userId: string, estimate: Estimate, isEaten = false): Promise<void> {
  const record = toFoodRecord(estimate, userId, isEaten);
  if (record.calories === 0 || isGuess(record.aiModel)) return;
  const isKnown = (await getFoodsFor(userId)).some(
    ({ name, calories, barcode }) =>
      name === record.name &&
      Math.round(calories) === record.calories &&
      (barcode === record.barcode || !PRODUCT_CODE.test(record.barcode)),
  );
  if (!isKnown) await saveFoodRecord(record);
}

/** Logs the meal and puts it on the burn queue. Rejects only when nothing was saved. */
export async function eatEstimate(userId: string, estimate: Estimate): Promise<DayOutcome | undefined> {
  const { food: title, calories } = estimate.prediction;
  const { entry, day } = await recordConsumedCalories(userId, { title, calories, via: 'food_ai' });
  await logErrors('[Nutrition] burn queue not saved:', addToBurnQueue(entry));
  await logErrors('[Nutrition] food not saved:', rememberFood(userId, estimate, true));
  return day;
}

/** Toast, voice, then a dialog. Resolves once the dialog is shown. */
export async function announceCalorieTargetWarning(total: number, target: number): Promise<void> {
  const values = { total: Math.round(total), target: Math.round(target), over: Math.ceil(total - target) };
  const text = (name: string) => i18n.t(`app.nutrition.${total > target ? 'exceeded' : 'reached'}.${name}`, values);
  phone.toasts.show(text('spoken'), 'long');
  const voice = await logErrors('[Nutrition] no voice:', import('../../device/voice/VoiceNotificationService.ts'));
  await voice?.VoiceNotificationService.stopAll().catch(() => {});
  await sleep(180);
  voice?.VoiceNotificationService.playImmediateMessage(text('spoken')).catch(() => {});
  await sleep(120);
  void phone.dialogs.alert(text('title'), text('body'));
}
