/**
 * Holds the foods of the games as one flat table and builds the translation keys for their names,
 * warnings and categories. The table is written as short rows grouped by type, and a helper turns
 * each row into a full object and stamps the group's type on it. The raw category ids serve the
 * rules, while the labels serve the texts, so the two are kept apart and meet in a single lookup.
 */
export type FoodType = 'healthy' | 'limited' | 'unhealthy';

/** A food of the horse game and the food basket game. Its name and warning are catalogue texts, found by id. */
export interface GameFood {
  id: string;
  emoji: string;
  category: string;
  energy: number;
  healthScore: number;
  balanceScore: number;
  type: FoodType;
}

/**
 * The order is fixed by position. The last three are plain numbers, so swapping two of them still
 * compiles and quietly changes the scoring.
 */
type Row = [id: string, emoji: string, category: string, energy: number, healthScore: number, balanceScore: number];

/**
 * The type is given once for a group, so moving a row to another group is enough to change how the
 * food is scored.
 */
const foods = (type: FoodType, rows: Row[]): GameFood[] =>
  rows.map(([id, emoji, category, energy, healthScore, balanceScore]) => ({
    id,
    emoji,
    category,
    energy,
    healthScore,
    balanceScore,
    type,
  }));

/**
 * Ids must be unique, because they find the food's texts. Energy is positive in every row, while
 * the health and balance scores are negative just for the unhealthy group: food-cips gives 22
 * energy but takes 20 health and 15 balance. The category ids must match those a level requires,
 * letter for letter.
 */
export const GAME_FOOD_TABLE: readonly GameFood[] = [
  ...foods('healthy', [
    ['food-yulaf', '🥣', 'tahil', 18, 16, 12],
    ['food-havuc', '🥕', 'sebze', 10, 20, 14],
    ['food-elma', '🍎', 'meyve', 14, 15, 13],
    ['food-saman', '🌾', 'lif', 12, 14, 18],
    ['food-su', '💧', 'su', 4, 10, 22],
    ['food-yonca', '🍀', 'lif', 11, 17, 16],
    ['food-armut', '🍐', 'meyve', 13, 14, 12],
    ['food-sebze-karisim', '🥗', 'sebze', 12, 18, 15],
    ['food-tavuk', '🍗', 'protein', 17, 16, 13],
    ['food-balik', '🐟', 'protein', 16, 18, 14],
    ['food-salata', '🥗', 'sebze', 9, 19, 16],
    ['food-yogurt', '🥣', 'sut', 12, 15, 14],
    ['food-muz', '🍌', 'meyve', 14, 13, 12],
    ['food-ananas', '🍍', 'tropikal-meyve', 13, 15, 13],
    ['food-mango', '🥭', 'tropikal-meyve', 15, 14, 12],
    ['food-papaya', '🍈', 'tropikal-meyve', 14, 15, 12],
    ['food-kivi', '🥝', 'meyve', 12, 16, 13],
    ['food-hindistancevizi', '🥥', 'tropikal-meyve', 13, 12, 11],
    ['food-avokado', '🥑', 'meyve', 16, 17, 14],
    ['food-sushi', '🍣', 'dunya-mutfagi', 15, 15, 13],
    ['food-hummus', '🫓', 'meze', 14, 16, 14],
    ['food-falafel', '🧆', 'dunya-mutfagi', 15, 14, 12],
    ['food-mercimekcorbasi', '🥣', 'corba', 13, 16, 15],
  ]),
  ...foods('limited', [
    ['food-taco', '🌮', 'dunya-mutfagi', 16, 10, 9],
    ['food-burrito', '🌯', 'dunya-mutfagi', 18, 7, 6],
    ['food-ramen', '🍜', 'dunya-mutfagi', 18, 6, 5],
    ['food-paella', '🥘', 'dunya-mutfagi', 17, 8, 7],
    ['food-noodle', '🍜', 'dunya-mutfagi', 17, 4, 4],
    ['food-kraker', '🥨', 'atistirmalik', 16, 2, 2],
    ['food-granola-bar', '🍪', 'atistirmalik', 15, 8, 8],
    ['food-misir', '🌽', 'tahil', 16, 5, 3],
    ['food-ekmek', '🍞', 'odul', 15, 1, 0],
    ['food-pilav', '🍚', 'tahil', 17, 2, 1],
    ['food-makarna', '🍝', 'tahil', 18, 1, 1],
  ]),
  ...foods('unhealthy', [
    ['food-kupseker', '🧊', 'odul', 20, -18, -16],
    ['food-cips', '🍟', 'odul', 22, -20, -15],
    ['food-gazliicecek', '🥤', 'odul', 18, -16, -18],
    ['food-cikolata', '🍫', 'odul', 19, -14, -12],
    ['food-hamburger', '🍔', 'fastfood', 24, -18, -16],
    ['food-pizza', '🍕', 'fastfood', 23, -17, -15],
    ['food-hotdog', '🌭', 'fastfood', 22, -16, -14],
    ['food-donut', '🍩', 'tatli', 21, -18, -16],
    ['food-nachos', '🧀', 'atistirmalik', 21, -14, -13],
    ['food-friedchicken', '🍗', 'fastfood', 24, -17, -15],
    ['food-milkshake', '🥤', 'icecek', 22, -16, -16],
    ['food-brownie', '🧁', 'tatli', 22, -17, -15],
    ['food-churros', '🍩', 'tatli', 21, -16, -14],
    ['food-patateskizartmasi', '🍟', 'fastfood', 22, -17, -15],
  ]),
];

export const foodNameKey = ({ id }: GameFood) => `horseGame.foods.${id}.name`;

/** Healthy foods have no warning. */
export const foodWarningKey = ({ id }: GameFood) => `horseGame.foods.${id}.warning`;

/**
 * Categories without an entry here use their own id as the label: lif leads to
 * horseGame.categories.fiber, but protein to horseGame.categories.protein. A new category
 * therefore needs a text under its id or an entry here.
 */
const CATEGORY_LABELS: Record<string, string> = {
  lif: 'fiber',
  meyve: 'fruit',
  sebze: 'vegetable',
  su: 'water',
  tahil: 'grain',
  odul: 'treat',
};

export const categoryKey = (category: string) => `horseGame.categories.${CATEGORY_LABELS[category] ?? category}`;
