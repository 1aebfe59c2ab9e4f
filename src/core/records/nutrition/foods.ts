import { isGuess, PRODUCT_CODE, withoutBlanks } from '../../../shared/foodCodes.ts';
import { getCurrentUser } from '../../session/session.ts';
import { declareKey } from '../../store/declarations.ts';
import { readJSON, type Slot, updateJSON } from '../../store/json.ts';
import { everybodysRows, isOwn } from '../../store/owners.ts';
import { endpoint, inTime } from '../../sync/remote.ts';
import { newestFirst } from '../../sync/rowList.ts';
import {
  changeAndQueue,
  getSyncQueue,
  isDemoSyncPayload,
  type NewOperation,
  syncPendingIfConfigured,
} from '../../sync/syncQueue.ts';

/** A food with the figures of its amount, nutrients in grams. What is not known is left out. */
export interface FoodRecord {
  id: string;
  /** Or a key made up for a food without one. */
  barcode: string;
  name: string;
  /** Empty for that of the catalogue. */
  amount: string;
  /** kcal */
  calories: number;
  fat?: number;
  sugar?: number;
  protein?: number;
  carbohydrate?: number;
  fiber?: number;
  sodium?: number;
  saturatedFat?: number;
  ingredientsText?: string;
  vitaminMineralSummary?: string;
  aiNotes?: string;
  /** 0 to 1. */
  aiConfidence?: number;
  aiModel?: string;
  source: 'admin' | 'member';
  /** The member who added it. */
  userId?: string;
  createdAt: string;
}

export type NewFood = Omit<FoodRecord, 'id' | 'createdAt'>;

const MOST_FOODS = 100;

/** The user's own foods, the built-in ones and the administrator's. What another member typed is nobody else's. */
const isFor = (userId: string) => (food: FoodRecord) =>
  food.source === 'admin' || isOwn(userId)(food) || isOwn('')(food);

/** The foods that a new phone begins with. */
const FOODS: Slot<FoodRecord[]> = {
  key: declareKey({ key: 'VE_FOODS', atAccountChange: everybodysRows, sendAdopted: (food) => sendingOf(food) }),
  initial: [
    {
      id: 'food-1',
      barcode: '8690504030012',
      name: 'Yulaf Bar',
      amount: '1 adet',
      calories: 186,
      fat: 6,
      sugar: 8,
      protein: 5,
      source: 'admin',
      createdAt: '2026-03-17T08:00:00.000Z',
    },
    {
      id: 'food-2',
      barcode: '8681212065424',
      name: 'Sekersiz Kefir',
      amount: '250 ml',
      calories: 118,
      fat: 3,
      sugar: 4,
      protein: 9,
      source: 'admin',
      createdAt: '2026-03-17T08:10:00.000Z',
    },
  ],
};

/** The texts of their names and amounts. What a member or an administrator typed has none. */
const TEXT_KEYS = new Map<string, { name: string; amount?: string }>([
  ['food-1', { name: 'app.stored.oatBar', amount: 'app.stored.onePiece' }],
  ['food-2', { name: 'app.stored.kefir' }],
]);
export const foodTextKeys = (id: string) => TEXT_KEYS.get(id);

const inOrder = (foods: FoodRecord[]) => newestFirst(foods, (food) => food.createdAt);

/** The food as the backend's catalogue has it. Of what is left out, the catalogue keeps what it knows. */
const toCatalogueForm = (food: NewFood) => ({
  barcode: food.barcode,
  name: food.name,
  amount: food.amount || undefined,
  calories: food.calories,
  fat: food.fat,
  sugar: food.sugar,
  protein: food.protein,
  carbohydrate: food.carbohydrate,
  fiber: food.fiber,
  sodium: food.sodium,
  saturated_fat: food.saturatedFat,
  ingredients_text: food.ingredientsText || undefined,
  vitamin_mineral_summary: food.vitaminMineralSummary || undefined,
  ai_notes: food.aiNotes || '',
  ai_confidence: food.aiConfidence || 0,
  ai_model: food.aiModel || '',
  source: food.source,
  userId: food.userId ?? null,
});

/** The catalogue refuses a made-up barcode and the app's built-in guesses, so such foods stay on the phone. */
function sendingOf(food: NewFood): NewOperation[] {
  if (isGuess(food.aiModel) || !PRODUCT_CODE.test(withoutBlanks(food.barcode))) return [];
  return [
    {
      entity: 'food_catalog',
      operation: 'create',
      dedupeKey: `food_catalog:${withoutBlanks(food.barcode)}`,
      endpoint: endpoint('food_catalog', 'upsert'),
      payload: toCatalogueForm(food),
    },
  ];
}

/** The foods of everybody who has used this phone. For a screen take `getFoodsFor`. */
export const getFoodRecords = async () => inOrder(await readJSON(FOODS.key, FOODS.initial));

export const getFoodsFor = async (userId: string) => (await getFoodRecords()).filter(isFor(userId));

/** Keeps the food beside earlier ones of its barcode, of which the newest is the one found. */
export function saveFoodRecord(input: NewFood): Promise<FoodRecord[]> {
  const now = new Date();
  const food: FoodRecord = { ...input, id: `food-${now.getTime()}`, createdAt: now.toISOString() };
  return changeAndQueue(
    FOODS,
    (foods) => [food, ...inOrder(foods)].slice(0, MOST_FOODS),
    () => sendingOf(food),
  );
}

/** Whether others get the saved food by its barcode now. Waits a moment for the sending, which goes on by itself. */
export async function shareFood(food: NewFood): Promise<boolean> {
  const [sending] = sendingOf(food);
  if (!sending || isDemoSyncPayload(sending.payload)) return false;
  await inTime(syncPendingIfConfigured());
  return !(await getSyncQueue()).some(({ dedupeKey }) => dedupeKey === sending.dedupeKey);
}

export const deleteFoodRecord = async (id: string): Promise<FoodRecord[]> =>
  inOrder(await updateJSON(FOODS.key, FOODS.initial, (foods) => foods.filter((food) => food.id.trim() !== id.trim())));

export const findFoodByBarcode = async (barcode: string): Promise<FoodRecord | null> =>
  (await getFoodsFor((await getCurrentUser()).id)).find(
    (food) => withoutBlanks(food.barcode) === withoutBlanks(barcode),
  ) ?? null;
