import { GUESS_MODEL, SAMPLE_MODEL } from '../../shared/foodCodes.ts';
import { toAmount } from '../../shared/numbers.ts';
import { type Nutrients, readNutrients, toText, wholeKcal } from '../amounts.ts';

/** One estimate of a meal. */
export interface FoodPrediction {
  food: string;
  /** kcal of the portion. */
  calories: number;
  /** 0 to 1. */
  confidence?: number;
  estimatedPortionGrams?: number;
  notes?: string;
  ingredients: string[];
  /** What produced it: an AI model, a product database, or the built-in guess. */
  model?: string;
  isEstimated: boolean;
}

/** The model's proposal of a food record for a barcode. */
export interface BarcodeNutritionDraft extends Nutrients {
  name: string;
  amount: string;
  calories: number;
  ingredients: string[];
  ingredientsText?: string;
  vitaminMineralSummary?: string;
  notes?: string;
  confidence?: number;
  model?: string;
  isEstimated: boolean;
}

/** A code that is carried along while the user photographs its product. */
export interface BarcodeContext {
  barcode: string;
  sourceNote: string;
}

type Fields = Record<string, unknown>;
type Translate = (key: string) => string;

const ifText = (value: unknown) => (typeof value === 'string' ? value : undefined);
const ifNumber = (value: unknown) => (typeof value === 'number' ? value : undefined);

const describedBy = (root: Fields) => ({
  confidence: ifNumber(root.confidence),
  notes: ifText(root.notes),
  model: ifText(root.model),
  ingredients: (Array.isArray(root.ingredients) ? root.ingredients : []).flatMap((name) => ifText(name)?.trim() || []),
  isEstimated: Boolean(root.isEstimated),
});

export function normalizePayload(reply: unknown): FoodPrediction | null {
  const body = Object(reply) as Fields;
  const root = Object(body.result ?? body.prediction ?? body.data ?? body) as Fields;
  const food = toText(root.food ?? root.label ?? root.item ?? root.name);
  const calories = toAmount(root.calories ?? root.kalori ?? root.estimatedCalories);
  if (!food || calories === 0) return null;
  const grams = Math.round(ifNumber(root.estimatedPortionGrams) ?? 0);
  return { food, calories: Math.round(calories), estimatedPortionGrams: grams || undefined, ...describedBy(root) };
}

export function normalizeBarcodeDraftPayload(reply: unknown, defaultAmount: string): BarcodeNutritionDraft | null {
  const body = Object(reply) as Fields;
  const root = Object(body.result ?? body.draft ?? body.data ?? body) as Fields;
  const name = toText(root.name ?? root.food);
  const calories = wholeKcal(root.calories);
  if (!name || calories === 0) return null;
  return {
    name,
    amount: toText(root.amount) || defaultAmount,
    calories,
    ...readNutrients(root),
    ingredientsText: ifText(root.ingredientsText),
    vitaminMineralSummary: ifText(root.vitaminMineralSummary),
    ...describedBy(root),
  };
}

type Guess = [name: string, calories: number, grams: number];

/** The first row with a word that occurs in the file's name counts. */
const GUESSES: [words: RegExp, ...Guess][] = [
  [/pizza|lahmacun|pide/, 'pizza', 480, 220],
  [/burger/, 'burger', 540, 240],
  [/doner|d ner|kebab|kebap|durum/, 'kebab', 620, 260],
  [/tost|sandvic|sandwich/, 'sandwich', 390, 190],
  [/pilav|rice|makarna|pasta|noodle/, 'rice', 410, 240],
  [/salata|salad/, 'salad', 220, 230],
  [/corba|soup/, 'soup', 170, 300],
  [/tatli|dessert|cake/, 'dessert', 430, 150],
  [/patates|fries/, 'fries', 360, 170],
  [/tavuk|chicken/, 'chicken', 360, 220],
  [/kofte|et|meat/, 'meat', 440, 220],
  [/meyve|fruit/, 'fruit', 140, 180],
  [/kahvalti|breakfast/, 'breakfast', 520, 300],
  [/kahve|coffee/, 'coffee', 110, 250],
];
const ANY_MEAL: Guess = ['mixed', 420, 230];

function normalizeHint(hint: string): string {
  let name = hint.slice(hint.lastIndexOf('/') + 1);
  try {
    name = decodeURIComponent(name);
  } catch {
    // A bare per cent sign, as in "50%.jpg": the name serves as it is.
  }
  return name
    .replace(/\.[a-z\d]+$/i, '')
    .replace(/[_-]+/g, ' ')
    .trim()
    .toLowerCase();
}

/** The built-in guess, for when no model has looked at the photo. */
export function createEstimatedFallback(hint: string, notes: string, t: Translate): FoodPrediction {
  const words = normalizeHint(hint);
  const [name, calories, grams] = (GUESSES.find(([pattern]) => pattern.test(words))?.slice(1) as Guess) ?? ANY_MEAL;
  return {
    food: t(`app.nutrition.guess.${name}`),
    calories,
    confidence: 0.32,
    estimatedPortionGrams: grams,
    notes,
    ingredients: [],
    model: GUESS_MODEL,
    isEstimated: true,
  };
}

export const DEMO_KEY = 'demo-image';

export const demoPrediction = (t: Translate): FoodPrediction => ({
  food: t('app.nutrition.sample.food'),
  calories: 520,
  confidence: 0.41,
  estimatedPortionGrams: 320,
  notes: t('app.nutrition.sample.note'),
  ingredients: ['rice', 'chicken', 'salad'].map((name) => t(`app.nutrition.sample.${name}`)),
  model: SAMPLE_MODEL,
  isEstimated: true,
});
