import { i18n } from '../../core/i18n/i18n.ts';
import type { NewFood } from '../../core/records/nutrition/foods.ts';
import { portionGramsOf } from '../../shared/foodAmounts.ts';
import { isGuess } from '../../shared/foodCodes.ts';
import { comparableTitle } from '../../shared/titles.ts';
import { readNutrients, splitIngredients, wholeKcal } from '../amounts.ts';
import type { BarcodeLookupResult } from '../barcode/products.ts';
import type { BarcodeNutritionDraft, FoodPrediction } from './prediction.ts';

/** What the estimate screen shows, with the barcode and the product that it stands for, if any. */
export interface Estimate {
  prediction: FoodPrediction;
  barcode?: string;
  product?: BarcodeLookupResult;
}

const MAX_INGREDIENTS = 12;

/**
 * Joins a photo's estimate with what is known of its barcode. A product's name and calories replace the photo's. A draft
 * has seen only the digits, so it adds words and changes no figure.
 */
export function enrichEstimate(
  estimate: FoodPrediction,
  { product, draft }: { product?: BarcodeLookupResult; draft?: BarcodeNutritionDraft },
): FoodPrediction {
  const source = product ?? draft;
  const described = {
    ...estimate,
    ingredients: [...new Set([...estimate.ingredients, ...splitIngredients(source?.ingredientsText)])].slice(
      0,
      MAX_INGREDIENTS,
    ),
    notes: [source?.notes, estimate.notes].filter(Boolean).join(' '),
  };
  if (!product) return described;
  return {
    ...described,
    food: product.name,
    // Calories and portion belong together: both are the product's, or both the photo's.
    ...(product.calories > 0 && {
      calories: product.calories,
      estimatedPortionGrams: portionGramsOf(product.amount, i18n.language),
    }),
    confidence: Math.max(estimate.confidence ?? 0, product.aiConfidence || product.qualityScore || 0),
    model: isGuess(estimate.model) ? estimate.model : product.aiModel || product.source,
  };
}

/** FNV-1a, 32 bits. */
const hashOf = (text: string) =>
  [...text]
    .reduce((hash, letter) => Math.imul(hash ^ (letter.codePointAt(0) ?? 0), 0x01000193) >>> 0, 0x811c9dc5)
    .toString(36);

/** The made-up barcode of a dish. A name in another script would leave only dashes, so it gets a hash. */
export function buildAiFoodBarcode(name: string, calories: number): string {
  const plain = comparableTitle(name);
  const slug = plain.replace(/[^a-z0-9]+/g, '-');
  const isLatin = /[a-z]/.test(slug) && !/(?!\p{Script=Latin})\p{L}/u.test(plain);
  return `food-ai-${isLatin ? slug : slug + hashOf(plain)}-${wholeKcal(calories)}`;
}

/** The record of an estimate. Only one that was eaten, and is no guess, goes under its real barcode. */
export function toFoodRecord({ prediction, barcode, product }: Estimate, userId: string, isEaten: boolean): NewFood {
  const { food, estimatedPortionGrams: grams, model } = prediction;
  const calories = wholeKcal(prediction.calories);
  const productAmount = product?.calories ? product.amount : '';
  const isOfProduct = barcode && isEaten && !isGuess(model) && (productAmount || grams);
  return {
    barcode: isOfProduct ? barcode : buildAiFoodBarcode(food, calories),
    name: food,
    amount: productAmount || (grams ? `${grams} g` : `${calories} kcal`),
    calories,
    ...readNutrients(product?.calories ? product : {}),
    ingredientsText: product?.ingredientsText || prediction.ingredients.join(', '),
    vitaminMineralSummary: product?.vitaminMineralSummary,
    // With a barcode the shown notes are instructions to this user, of no use to the next who scans it.
    aiNotes: barcode ? product?.aiNotes : prediction.notes,
    aiConfidence: prediction.confidence ?? 0,
    aiModel: model ?? '',
    source: 'member',
    userId,
  };
}

export function confidenceTone(confidence: number) {
  if (confidence >= 0.75) return 'success';
  return confidence >= 0.45 ? 'warning' : 'danger';
}
