import type { TFunction } from 'i18next';
import { expect, test } from 'vitest';
import type { WalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import { burnLine } from './burnLine.ts';
import { buildBurnProgressMap, type FoodRow, normalizeEatenFoods } from './burnRules.ts';
import { getLocalizedHungryAmountLabel, getLocalizedHungryFoodTitle } from './foodTitles.ts';

const aFood = (food: Partial<FoodRow> = {}): FoodRow => ({
  id: 'pilav',
  userId: '7',
  kind: 'food',
  title: 'Pilav',
  amountLabel: '410 kcal',
  calories: 410,
  waterGlasses: 0,
  createdAt: '2026-05-03T09:12:00.000Z',
  ...food,
});
const aBurnWalk = (walk: Partial<WalkHistoryEntry>) =>
  ({ userId: '7', walkMode: 'burn-food', yakilanKalori: 100, ...walk }) as WalkHistoryEntry;

test.each([
  {
    why: 'walks for one food add up, and never past it',
    walks: [300, 200].map((kcal) => ({ consumptionEntryId: 'pilav', yakilanKalori: kcal })),
    left: [0, 410],
  },
  {
    why: 'a walk without a meal’s id serves the first food of its title and calories',
    walks: [{ gida: 'PİLAV ', hedefKalori: 410, yakilanKalori: 150 }],
    left: [260, 410],
  },
  {
    why: 'a walk for its own sake burns no food',
    walks: [{ walkMode: 'general', consumptionEntryId: 'pilav' }],
    left: [410, 410],
  },
])('$why', ({ walks, left }) => {
  const foods = [aFood(), aFood({ id: 'second' })];
  const progress = buildBurnProgressMap(foods, walks.map(aBurnWalk));
  expect(foods.map(({ id }) => progress.get(id)?.remainingCalories)).toEqual(left);
});

test('of what was eaten the newest comes first, and foods of the same moment stay in their order', () => {
  const foods = [aFood({ id: 'a' }), aFood({ id: 'b' }), aFood({ id: 'c', createdAt: '2026-05-03T10:00:00.000Z' })];
  expect(normalizeEatenFoods(foods).map(({ id }) => id)).toEqual(['c', 'a', 'b']);
});

test('a built-in food or drink speaks the language of the screen, and what was typed stays', () => {
  const t = ((key: string) => `<${key}>`) as unknown as TFunction;
  const textsOf = (food: FoodRow) => [getLocalizedHungryFoodTitle(food, t), getLocalizedHungryAmountLabel(food, t)];
  const coffee = aFood({ title: 'Kahve', amountLabel: '1 fincan' });
  expect(textsOf(coffee)).toEqual(['Kahve', '1 fincan']);
  const builtIn = { ...coffee, titleKey: 'waterAnim.beverageItems.kahve' };
  expect(textsOf(builtIn)).toEqual(['<waterAnim.beverageItems.kahve>', '<waterAnim.beverageAmounts.oneCup>']);
});

test('a food tells what is left to burn, and its calories only once', () => {
  const say = (key: string, values: object) => [key, ...Object.values(values)].join(' ');
  const t = say as unknown as TFunction;
  const burn = { burnedCalories: 0, remainingCalories: 1200, burnCompleted: false };
  const pilav = { ...aFood({ calories: 1200, amountLabel: '1200 kcal' }), ...burn };
  expect(burnLine(pilav, t)).toBe('walk.burnRemainingKcal 1,200');
  expect(burnLine({ ...pilav, amountLabel: '250 ml' }, t)).toBe('hungry.pendingAmountRemaining 250 ml 1,200');
  expect(burnLine({ ...pilav, burnedCalories: 200, remainingCalories: 1000 }, t)).toBe(
    'hungry.pendingProgress 200 1,000',
  );
});
