import { formatNumber } from '../../core/i18n/format.ts';
import type { FoodRecord } from '../../core/records/nutrition/foods.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { type FoodAmount, readFoodAmount } from '../../shared/foodAmounts.ts';
import { parseDecimal, roundTo, toAmount, withoutGrouping } from '../../shared/numbers.ts';
import { mapNutrients, type Nutrient, type Nutrients, portionGramsOf, wholeKcal } from '../amounts.ts';
import type { DraftRequest } from '../estimate/foodVision.ts';
import type { BarcodeNutritionDraft, FoodPrediction } from '../estimate/prediction.ts';
import { type BarcodeLookupResult, normalizeBarcode } from './products.ts';

export type ProductField =
  Nutrient | 'code' | 'name' | 'amount' | 'calories' | 'ingredientsText' | 'vitaminMineralSummary';

type Figures = Nutrients & { calories: number };
/** Calories and nutrients are those of the amount. */
type Portion = Figures & { amount: string };

/** The barcode screen's form as typed. Sodium is in mg here, and in grams everywhere else. */
export interface ProductForm extends Record<ProductField, string> {
  /** Shown under the form. */
  note: string;
  /** The found product, and how many of its portions the amount is: none while the product's figures cannot tell. */
  basis?: { product: Portion; portions: number | undefined };
  origin?: Partial<Pick<BarcodeLookupResult, 'source' | 'aiNotes' | 'aiConfidence' | 'aiModel'>>;
}

const scaleOf = (nutrient: Nutrient) => (nutrient === 'sodium' ? 1000 : 1);
const write = (value: number) => formatNumber(value, { maximumFractionDigits: 2, useGrouping: false });
const read = (text: string) => toAmount(parseDecimal(text));

const figuresOf = (product: Figures) => ({
  calories: write(product.calories),
  ...mapNutrients((name) => write(product[name] * scaleOf(name))),
});
const numbersOf = (form: ProductForm): Figures => ({
  calories: read(withoutGrouping(form.calories)),
  ...mapNutrients((name) => read(form[name]) / scaleOf(name)),
});

const times = (portions: number, { calories, ...nutrients }: Figures): Figures => ({
  calories: wholeKcal(calories * portions),
  ...mapNutrients((name) => roundTo(nutrients[name] * portions, 4)),
});

const followingFigures = ({ product, portions }: NonNullable<ProductForm['basis']>) =>
  portions ? figuresOf(times(portions, product)) : { calories: '', ...mapNutrients(() => '') };

/** Whether a product is known per 100 g only, which says nothing about a piece of it. */
const isPer100Grams = ({ grams, count }: FoodAmount) => grams === 100 && !count;

/** How many of a product's own portions an amount is. Undefined when it is measured in another way. */
function portionsIn(typed: FoodAmount, own: FoodAmount): number | undefined {
  if (typed.grams && (own.grams || !typed.count)) return own.grams && typed.grams / own.grams;
  if (!typed.count) return 1;
  const { word = '' } = typed;
  // Of a product whose portion is "2 slices", "3 slices" are one and a half, but "3 servings" are three.
  const isOwnWord = word && own.word && (own.word.startsWith(word) || word.startsWith(own.word));
  if (isOwnWord && own.count) return typed.count / own.count;
  return isPer100Grams(own) ? undefined : typed.count;
}

/** The form with another amount. The product's figures follow it; those that the user has corrected stay. */
export function withAmount(form: ProductForm, amount: string): ProductForm {
  if (!form.basis) return { ...form, amount };
  const { product } = form.basis;
  const basis = { product, portions: portionsIn(readFoodAmount(amount), readFoodAmount(product.amount)) };
  const [before, after] = [followingFigures(form.basis), followingFigures(basis)];
  const followed = (Object.keys(after) as (keyof typeof after)[]).filter((name) => form[name] === before[name]);
  return { ...form, amount, ...Object.fromEntries(followed.map((name) => [name, after[name]])), basis };
}

/** What the amount has to be given in, where the product's figures allow one way only. */
export function measureOf({ basis, calories }: ProductForm): { unit?: 'grams' | 'portions'; isMissing: boolean } {
  if (!basis) return { isMissing: false };
  const own = readFoodAmount(basis.product.amount);
  const isMissing = !basis.portions && !calories.trim();
  if (isPer100Grams(own)) return { unit: 'grams', isMissing };
  return { unit: isMissing ? 'portions' : undefined, isMissing };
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
    basis: product.calories > 0 ? { product, portions: 1 } : undefined,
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

/** The product's own portion, whatever a member eats of it: others who scan it get this one. */
function ownPortion(form: ProductForm, defaultAmount: string, isAdmin: boolean): Portion {
  const { product, portions } = form.basis ?? {};
  const amount = product?.amount ?? (form.amount.trim() || defaultAmount);
  const figures = product && portions !== 1 ? times(1, product) : numbersOf(form);
  const { grams, count = 1 } = readFoodAmount(amount);
  return grams || count === 1 || isAdmin
    ? { ...figures, amount }
    : { ...times(1 / count, figures), amount: defaultAmount };
}

export const toFoodRecord = (
  form: ProductForm,
  owner: Pick<FoodRecord, 'source' | 'userId'>,
  defaultAmount: string,
): Omit<FoodRecord, 'id' | 'createdAt'> => ({
  barcode: normalizeBarcode(form.code),
  name: form.name.trim(),
  ...ownPortion(form, defaultAmount, owner.source === 'admin'),
  ingredientsText: form.ingredientsText.trim(),
  vitaminMineralSummary: form.vitaminMineralSummary.trim(),
  aiNotes: form.origin?.aiNotes ?? '',
  aiConfidence: form.origin?.aiConfidence ?? 0,
  aiModel: form.origin?.aiModel ?? '',
  ...owner,
});

function gramsEaten({ amount, basis }: ProductForm): number | undefined {
  const ofPortions = basis?.portions && (readFoodAmount(basis.product.amount).grams ?? 0) * basis.portions;
  return Math.round(ofPortions || 0) || portionGramsOf(amount);
}

const MODELS: Record<string, string> = { openfoodfacts: 'open-food-facts', upcitemdb: 'upcitemdb' };

/** The product as a ready result for the estimate screen. */
export const toPrediction = (form: ProductForm, defaultNote: string): FoodPrediction => ({
  food: form.name.trim(),
  calories: read(withoutGrouping(form.calories)),
  estimatedPortionGrams: gramsEaten(form),
  confidence: form.origin?.source === 'openfoodfacts' ? 0.92 : 0.88,
  notes: form.note || defaultNote,
  ingredients: [],
  model: MODELS[form.origin?.source ?? ''] ?? 'local-barcode-pool',
  isEstimated: false,
});
