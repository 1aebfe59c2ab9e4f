import { formatNumber } from '../../core/i18n/format.ts';
import type { FoodRecord } from '../../core/records/nutrition/foods.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { parseDecimal, toAmount, withoutGrouping } from '../../shared/numbers.ts';
import { mapNutrients, type Nutrient, type Nutrients, portionGramsOf, wholeKcal } from '../amounts.ts';
import type { DraftRequest } from '../estimate/foodVision.ts';
import type { BarcodeNutritionDraft, FoodPrediction } from '../estimate/prediction.ts';
import { type BarcodeLookupResult, normalizeBarcode } from './products.ts';

export type ProductField =
  Nutrient | 'code' | 'name' | 'amount' | 'calories' | 'ingredientsText' | 'vitaminMineralSummary';

/** The barcode screen's form as typed. Sodium is in mg here, and in grams everywhere else. */
export interface ProductForm extends Record<ProductField, string> {
  /** Shown under the form. */
  note: string;
  /** The found product, and how many grams the figures in the form stand for. */
  basis?: { product: Nutrients & { calories: number }; ofGrams: number; grams: number };
  origin?: Partial<Pick<BarcodeLookupResult, 'source' | 'aiNotes' | 'aiConfidence' | 'aiModel'>>;
}

const scaleOf = (nutrient: Nutrient) => (nutrient === 'sodium' ? 1000 : 1);
const write = (value: number) => formatNumber(value, { maximumFractionDigits: 2, useGrouping: false });
const read = (text: string) => toAmount(parseDecimal(text));

const figuresOf = (product: Nutrients & { calories: number }) => ({
  calories: write(product.calories),
  ...mapNutrients((name) => write(product[name] * scaleOf(name))),
});
const numbersOf = (form: ProductForm) => ({
  calories: read(withoutGrouping(form.calories)),
  ...mapNutrients((name) => read(form[name]) / scaleOf(name)),
});

const scaled = ({ product, ofGrams, grams }: NonNullable<ProductForm['basis']>) =>
  figuresOf({
    calories: wholeKcal((product.calories * grams) / ofGrams),
    ...mapNutrients((name) => (product[name] * grams) / ofGrams),
  });

/** The form with another amount. The product's figures follow it; those that the user has corrected stay. */
export function withAmount(form: ProductForm, amount: string): ProductForm {
  const { basis } = form;
  const grams = portionGramsOf(/^[\d.,\s]+$/.test(amount) ? `${amount} g` : amount);
  if (!basis || !grams) return { ...form, amount };
  const [before, after] = [scaled(basis), scaled({ ...basis, grams })];
  const followed = (Object.keys(after) as (keyof typeof after)[]).filter((name) => form[name] === before[name]);
  return {
    ...form,
    amount,
    ...Object.fromEntries(followed.map((name) => [name, after[name]])),
    basis: { ...basis, grams },
  };
}

export const isAdministrator = (user: UserInfo | undefined) => user?.role === 'admin';

export const emptyForm = (code: string, amount: string): ProductForm => ({
  code,
  name: '',
  amount,
  calories: '',
  ...mapNutrients(() => ''),
  ingredientsText: '',
  vitaminMineralSummary: '',
  note: '',
});

export function formOfProduct(code: string, product: BarcodeLookupResult): ProductForm {
  const {
    name,
    amount,
    ingredientsText = '',
    vitaminMineralSummary = '',
    source,
    aiNotes,
    aiConfidence,
    aiModel,
  } = product;
  const grams = portionGramsOf(amount);
  return {
    code,
    name,
    amount,
    ...figuresOf(product),
    // A source without calories says 0. The user fills them in, or a beer would count as nothing.
    ...(product.calories === 0 && source !== 'local' && { calories: '' }),
    ingredientsText,
    vitaminMineralSummary,
    note: [product.notes, aiNotes].filter(Boolean).join(' '),
    basis: grams ? { product, ofGrams: grams, grams } : undefined,
    origin: { source, aiNotes, aiConfidence, aiModel },
  };
}

export const formOfDraft = (code: string, draft: BarcodeNutritionDraft, readyNote: string): ProductForm => ({
  code,
  name: draft.name,
  amount: draft.amount,
  ...figuresOf(draft),
  ingredientsText: draft.ingredientsText || draft.ingredients.join(', '),
  vitaminMineralSummary: draft.vitaminMineralSummary ?? '',
  note: draft.notes || readyNote,
  origin: { aiNotes: draft.notes, aiConfidence: draft.confidence, aiModel: draft.model },
});

export const toDraftRequest = (form: ProductForm): DraftRequest => ({
  barcode: normalizeBarcode(form.code),
  name: form.name.trim() || undefined,
  amount: form.amount.trim() || undefined,
  ...numbersOf(form),
  ingredientsText: form.ingredientsText.trim() || undefined,
  sourceNote: form.note.trim() || undefined,
});

/** No portion has more: a larger figure is a typing error. */
const MAX_CALORIES = 10_000;

/** Which of the required fields are empty; calories also when they are no sensible number. */
export function missingFields(form: ProductForm, required: ProductField[]): ProductField[] {
  const calories = parseDecimal(withoutGrouping(form.calories)) ?? -1;
  return required.filter((name) =>
    name === 'calories' ? calories < 0 || calories > MAX_CALORIES : !form[name].trim(),
  );
}

export const toFoodRecord = (
  form: ProductForm,
  owner: Pick<FoodRecord, 'source' | 'userId'>,
  defaultAmount: string,
): Omit<FoodRecord, 'id' | 'createdAt'> => ({
  barcode: normalizeBarcode(form.code),
  name: form.name.trim(),
  amount: form.amount.trim() || defaultAmount,
  ...numbersOf(form),
  ingredientsText: form.ingredientsText.trim(),
  vitaminMineralSummary: form.vitaminMineralSummary.trim(),
  aiNotes: form.origin?.aiNotes ?? '',
  aiConfidence: form.origin?.aiConfidence ?? 0,
  aiModel: form.origin?.aiModel ?? '',
  ...owner,
});

const MODELS: Record<string, string> = { openfoodfacts: 'open-food-facts', upcitemdb: 'upcitemdb' };

/** The product as a ready result for the estimate screen. */
export const toPrediction = (form: ProductForm, defaultNote: string): FoodPrediction => ({
  food: form.name.trim(),
  calories: read(withoutGrouping(form.calories)),
  estimatedPortionGrams: portionGramsOf(form.amount),
  confidence: form.origin?.source === 'openfoodfacts' ? 0.92 : 0.88,
  notes: form.note || defaultNote,
  ingredients: [],
  model: MODELS[form.origin?.source ?? ''] ?? 'local-barcode-pool',
  isEstimated: false,
});
