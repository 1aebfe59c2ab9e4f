import { formatNumber } from '../../core/i18n/format.ts';
import type { FoodRecord } from '../../core/records/nutrition/foods.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { MAX_GRAMS, MAX_KCAL } from '../../shared/foodLimits.ts';
import { parseAmount, parseDecimal, toAmount } from '../../shared/numbers.ts';
import { mapNutrients, type Nutrient, type Nutrients } from '../amounts.ts';
import type { DraftRequest } from '../estimate/foodVision.ts';
import type { BarcodeNutritionDraft, FoodPrediction } from '../estimate/prediction.ts';
import { portionGramsOf, timesOf } from '../foodAmounts.ts';
import { type BarcodeLookupResult, normalizeBarcode } from './products.ts';

type Figure = Nutrient | 'calories';
export type ProductField = Figure | 'code' | 'name' | 'amount' | 'ingredientsText' | 'vitaminMineralSummary';

/** The barcode screen's form as typed. Sodium is in mg here, and in grams everywhere else. */
export interface ProductForm extends Record<ProductField, string> {
  /** Shown under the form. */
  note: string;
  /** The amount of a found product, and its figures: those of other amounts follow from it. */
  known?: Record<Figure | 'amount', string>;
  origin?: Partial<Pick<BarcodeLookupResult, 'source' | 'aiNotes' | 'aiConfidence' | 'aiModel'>>;
}

const mapFigures = <Value>(figureOf: (name: Figure) => Value) => ({
  calories: figureOf('calories'),
  ...mapNutrients(figureOf),
});
const NO_FIGURES = mapFigures(() => '');
export const isFigure = (name: ProductField): name is Figure => name in NO_FIGURES;

const scaleOf = (name: Figure) => (name === 'sodium' ? 1000 : 1);
const write = (value: number, name: Figure) =>
  formatNumber(value, { maximumFractionDigits: name === 'calories' ? 0 : 2, useGrouping: false });
/** Null for what is no number. */
const read = (form: Record<Figure, string>, name: Figure) =>
  (name === 'calories' || name === 'sodium' ? parseAmount : parseDecimal)(form[name]);

const figuresOf = (product: Nutrients & { calories: number }) =>
  mapFigures((name) => write(product[name] * scaleOf(name), name));
const numbersOf = (form: ProductForm) => mapFigures((name) => toAmount(read(form, name)) / scaleOf(name));

/** The figures of another amount. None where it is measured in another unit, for nothing says how much that is. */
function figuresFor(amount: string, known: NonNullable<ProductForm['known']>): Record<Figure, string> {
  const times = timesOf(amount, known.amount);
  if (!times) return NO_FIGURES;
  return mapFigures((name) => {
    const value = read(known, name);
    return times === 1 || value === null ? known[name] : write(value * times, name);
  });
}

/** The amount that a product's calories are known for, while those of the typed amount are still asked for. */
export const knownAmount = ({ known, amount, calories }: ProductForm) =>
  known?.calories && !calories.trim() && !timesOf(amount, known.amount) ? known.amount : undefined;

/** The form after typing in one field. A typed figure is that of the amount beside it. */
export function withField(form: ProductForm, name: ProductField, text: string): ProductForm {
  const typed = { ...form, [name]: text };
  if (!form.known) return typed;
  if (name === 'amount') return { ...typed, ...figuresFor(text, form.known) };
  if (!isFigure(name) || knownAmount(typed)) return typed;
  const { amount } = typed;
  return { ...typed, known: amount.trim() ? { amount, ...mapFigures((figure) => typed[figure]) } : undefined };
}

export const isAdministrator = (user: UserInfo | undefined) => user?.role === 'admin';

export const emptyForm = (code: string, amount: string): ProductForm => ({
  code,
  name: '',
  amount,
  ...NO_FIGURES,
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
  const figures = figuresOf(product);
  // A public database without calories says 0. The user fills them in, or a beer would count as nothing.
  if (product.calories === 0 && (source === 'openfoodfacts' || source === 'upcitemdb')) figures.calories = '';
  return {
    code,
    name,
    amount,
    ...figures,
    ingredientsText,
    vitaminMineralSummary,
    note: [product.notes, aiNotes].filter(Boolean).join(' '),
    known: { amount, ...figures },
    origin: { source, aiNotes, aiConfidence, aiModel },
  };
}

export const formOfDraft = (code: string, draft: BarcodeNutritionDraft, readyNote: string): ProductForm => ({
  code,
  name: draft.name,
  amount: draft.amount,
  ...figuresOf(draft),
  known: { amount: draft.amount, ...figuresOf(draft) },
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

export type Problem = 'required' | 'implausible';

/** What keeps the food from being saved, by field. The server has the same limits. */
export function problemsOf(form: ProductForm, required: ProductField[]): Partial<Record<ProductField, Problem>> {
  const isImplausible = (name: Figure) => {
    const value = read(form, name) ?? -1;
    return value < 0 || value > (name === 'calories' ? MAX_KCAL : MAX_GRAMS * scaleOf(name));
  };
  return Object.fromEntries([
    ...Object.keys(NO_FIGURES)
      .filter((name) => form[name as Figure].trim() && isImplausible(name as Figure))
      .map((name) => [name, 'implausible']),
    ...required.filter((name) => !form[name].trim()).map((name) => [name, 'required']),
  ]);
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
  calories: toAmount(read(form, 'calories')),
  estimatedPortionGrams: portionGramsOf(form.amount),
  confidence: form.origin?.source === 'openfoodfacts' ? 0.92 : 0.88,
  notes: form.note || defaultNote,
  ingredients: [],
  model: MODELS[form.origin?.source ?? ''] ?? 'local-barcode-pool',
  isEstimated: false,
});
