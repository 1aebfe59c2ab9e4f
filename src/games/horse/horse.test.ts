/*
 * Plays whole rounds from short strings of food names and checks how they end, then checks the
 * points that reach the score ledger and the texts of the food table. Rounds go through the real
 * feeding and evaluation functions, so a changed number in the food table or the level can change
 * the expected figures.
 */
import { expect, test } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { getLocalVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/testing.ts';
import { categoryKey, foodNameKey, foodWarningKey, GAME_FOOD_TABLE, type GameFood } from './gameFoods.ts';
import { evaluateHorseGame, feedHorse, NEW_ROUND } from './horseRules.ts';
import { applyHorseGameScore } from './horseService.ts';

/**
 * Names are separated by single spaces and lack the food- prefix. The cast hides a misspelt name
 * from the compiler, and feeding then throws on the undefined food.
 */
const play = (foods: string) =>
  evaluateHorseGame(
    foods
      .split(' ')
      .map((name) => GAME_FOOD_TABLE.find(({ id }) => id === `food-${name}`) as GameFood)
      .reduce(feedHorse, NEW_ROUND),
  );
/**
 * One food for each required category. Their energies 12, 14, 10 and 4 make 40, and their scores
 * 44, 42, 44 and 36 make 166.
 */
const REQUIRED = 'saman elma havuc su';
/**
 * The four extra foods bring energy to 107, which is capped at 100, and add 187 points for 353 in
 * all.
 */
const WINNING = `${REQUIRED} yulaf tavuk balik avokado`;

test.each([
  {
    foods: REQUIRED,
    ends: { won: false, energy: 40, totalScore: 166, missed: { targetEnergy: 100 } },
    why: 'too little energy',
  },
  { foods: WINNING, ends: { won: true, energy: 100, totalScore: 353 }, why: 'all needs met' },
  { foods: `hamburger pizza ${REQUIRED} yulaf`, ends: { won: true, health: 92, balance: 98 }, why: 'two slips' },
  {
    foods: `cips cips cips ${WINNING}`,
    ends: { won: false, health: 100, missed: { maxWrongChoices: 2 } },
    why: 'three slips',
  },
  {
    foods: 'makarna '.repeat(6).trim(),
    ends: { won: false, energy: 100, totalScore: 54, missed: { requiredCategories: ['lif', 'meyve', 'sebze', 'su'] } },
    why: 'categories missing',
  },
  { foods: 'cips '.repeat(5).trim(), ends: { health: 0, balance: 0, totalScore: 0 }, why: 'never below 0' },
])('a round: $why', ({ foods, ends }) => {
  expect(play(foods)).toMatchObject(ends);
});

// The challenge share is 353 times 0.35, which is 123.55 and rounds to 124.
test('only a won round earns points', async () => {
  phone.store = memoryStore();
  expect(await applyHorseGameScore('0', play(REQUIRED))).toBe(0);
  expect(await applyHorseGameScore('0', play(WINNING))).toBe(353);
  expect(await getLocalVelmoraScore('0')).toMatchObject({ today: 353, breakdown: { nutrition: 353, challenge: 124 } });
});

test('each of the 48 foods has its texts', async () => {
  await textsReady();
  const keys = GAME_FOOD_TABLE.flatMap((food) => [
    foodNameKey(food),
    categoryKey(food.category),
    ...(food.type === 'healthy' ? [] : [foodWarningKey(food)]),
  ]);
  expect(new Set(GAME_FOOD_TABLE.map(({ id }) => id)).size).toBe(48);
  expect(keys.filter((key) => !i18n.exists(key))).toEqual([]);
});
