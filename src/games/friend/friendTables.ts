/*
 * Holds the fixed choices of the friend game: what the avatar can eat and what it can do. Foods
 * are written as short rows grouped by type, and a helper turns them into FriendFood objects while
 * this module loads. Activities are plain objects. Two small functions derive what the tables
 * leave out, the calories of a food and the title key of an activity.
 */
import type { FriendFood } from '../../core/records/games/friendGame.ts';

/**
 * Energy comes before health score. Both are numbers, so the compiler won't notice if a row swaps
 * them.
 */
type Row = [id: string, emoji: string, nameKey: string, energy: number, healthScore: number, warningKey?: string];

/**
 * The type comes from the group and not from the row, so moving a row to another group changes its
 * type. A row without a sixth entry gets an undefined warningKey.
 */
const foods = (type: FriendFood['type'], rows: Row[]): FriendFood[] =>
  rows.map(([id, emoji, nameKey, energy, healthScore, warningKey]) => ({
    id,
    emoji,
    nameKey,
    energy,
    healthScore,
    type,
    warningKey,
  }));

/**
 * Health scores follow the groups: 12 to 18 for healthy foods, -2 to 3 for limited ones and -14 to
 * -11 for unhealthy ones. Keep a new row within the range of its group, and its id unique. A
 * warning key is optional even among the unhealthy foods: hamburger, pizza and hot dog have none
 * of their own.
 */
export const FRIEND_FOODS: readonly FriendFood[] = [
  ...foods('healthy', [
    ['friend-oat-bowl', '🥣', 'hungry.foods.menu-yulaf-kase', 18, 15],
    ['friend-grilled-chicken', '🍗', 'horseGame.foods.food-tavuk.name', 22, 16],
    ['friend-fish', '🐟', 'horseGame.foods.food-balik.name', 20, 17],
    ['friend-salad', '🥗', 'horseGame.foods.food-salata.name', 10, 18],
    ['friend-vegetables', '🥦', 'app.games.friend.foods.vegetables', 12, 16],
    ['friend-kefir', '🥛', 'hungry.foods.menu-kefir-icecek', 11, 14],
    ['friend-lentil', '🍲', 'horseGame.foods.food-mercimekcorbasi.name', 17, 16],
    ['friend-banana', '🍌', 'horseGame.foods.food-muz.name', 13, 12],
    ['friend-avocado', '🥑', 'horseGame.foods.food-avokado.name', 16, 15],
    ['friend-eggs', '🥚', 'hungry.foods.menu-haslanmis-yumurta', 14, 13],
    ['friend-yogurt', '🍶', 'horseGame.foods.food-yogurt.name', 12, 14],
    ['friend-chickpeas', '🫘', 'app.games.friend.foods.chickpeas', 18, 15],
    ['friend-apple', '🍎', 'horseGame.foods.food-elma.name', 11, 13],
    ['friend-walnut', '🌰', 'hungry.foods.menu-ceviz', 15, 12],
  ]),
  ...foods('limited', [
    ['friend-simit', '🥯', 'hungry.foods.menu-simit', 17, 3],
    ['friend-borek', '🥐', 'app.games.friend.foods.borek', 24, -2],
    ['friend-kofte', '🧆', 'app.games.friend.foods.kofte', 23, 2],
    ['friend-toast', '🥪', 'hungry.foods.menu-tost', 21, 1],
    ['friend-rice', '🍚', 'horseGame.foods.food-pilav.name', 20, 1],
    ['friend-pasta', '🍝', 'horseGame.foods.food-makarna.name', 22, 1],
    ['friend-wrap', '🌯', 'app.games.friend.foods.wrap', 23, 2],
  ]),
  ...foods('unhealthy', [
    ['friend-hamburger', '🍔', 'horseGame.foods.food-hamburger.name', 28, -14],
    ['friend-pizza', '🍕', 'horseGame.foods.food-pizza.name', 27, -12],
    ['friend-sugary-drink', '🧃', 'app.games.friend.foods.sugaryDrink', 19, -13, 'friendGame.lowQualityCalorie'],
    ['friend-fries', '🍟', 'horseGame.foods.food-patateskizartmasi.name', 23, -11, 'app.games.friend.warnings.fat'],
    ['friend-donut', '🍩', 'horseGame.foods.food-donut.name', 22, -12, 'app.games.friend.warnings.sugarAndFat'],
    ['friend-cake', '🧁', 'hungry.foods.gida-kek', 21, -11, 'app.games.friend.warnings.dense'],
    ['friend-hotdog', '🌭', 'horseGame.foods.food-hotdog.name', 25, -13],
    ['friend-milkshake', '🥤', 'horseGame.foods.food-milkshake.name', 24, -12, 'app.games.friend.warnings.sugar'],
  ]),
];

/**
 * Energy is the stored figure and calories follow from it: the oat bowl with 18 comes to 216 kcal,
 * the hamburger with 28 to 336. Changing a food's energy therefore changes its calories, too.
 */
export const caloriesOf = (food: FriendFood) => food.energy * 12;

export interface FriendActivity {
  /**
   * Also part of the translation key of the title, so a new id needs a matching text.
   */
  id: string;
  emoji: string;
  /** kcal burned. */
  calories: number;
  /**
   * Set by hand and not derived from the calories: workout and trekking both cost 18, but burn 260
   * and 280 kcal.
   */
  energyCost: number;
  healthGain: number;
}

export const FRIEND_ACTIVITIES: readonly FriendActivity[] = [
  { id: 'walking', emoji: '🚶', calories: 180, energyCost: 12, healthGain: 8 },
  { id: 'jumping', emoji: '🤸', calories: 130, energyCost: 10, healthGain: 6 },
  { id: 'workout', emoji: '💪', calories: 260, energyCost: 18, healthGain: 12 },
  { id: 'run-1k', emoji: '🏃', calories: 95, energyCost: 9, healthGain: 7 },
  { id: 'run-2k', emoji: '👟', calories: 190, energyCost: 16, healthGain: 10 },
  { id: 'join-race', emoji: '🏁', calories: 320, energyCost: 22, healthGain: 14 },
  { id: 'trekking', emoji: '🥾', calories: 280, energyCost: 18, healthGain: 13 },
  { id: 'climbing', emoji: '🧗', calories: 360, energyCost: 24, healthGain: 16 },
  { id: 'skiing', emoji: '⛷️', calories: 300, energyCost: 20, healthGain: 14 },
  { id: 'diving', emoji: '🤿', calories: 240, energyCost: 17, healthGain: 11 },
  { id: 'baseball', emoji: '⚾', calories: 210, energyCost: 15, healthGain: 9 },
  { id: 'golf', emoji: '⛳', calories: 170, energyCost: 11, healthGain: 7 },
];

/**
 * The id goes into the key unchanged, so "run-1k" gives "friendGame.activities.run-1k.title".
 */
export const activityTitleKey = ({ id }: FriendActivity) => `friendGame.activities.${id}.title`;
