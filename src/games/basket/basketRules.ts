import { GAME_FOOD_TABLE, type GameFood } from '../horse/gameFoods.ts';
import { type Random, shuffle } from '../shared/shuffle.ts';

export const DECK_SIZE = 30;
export const FALL_MS = 3200;
export const THROW_MS = 420;

export type Basket = 'healthy' | 'unhealthy';

export interface BasketAnswer {
  food: GameFood;
  pickedBasket: Basket;
  points: number;
}

export interface BasketGame {
  deck: GameFood[];
  answers: BasketAnswer[];
  /** Game time for which the current food has fallen. */
  fallMs: number;
  /** The food is on its way into this basket; further taps do nothing. */
  thrown?: { basket: Basket; ms: number };
}

export const buildDeck = (random: Random) => shuffle(GAME_FOOD_TABLE, random).slice(0, DECK_SIZE);

export const newBasketGame = (random: Random): BasketGame => ({ deck: buildDeck(random), answers: [], fallMs: 0 });

/** Limited foods count as unhealthy. */
export const resolveExpectedBasket = (type: GameFood['type']): Basket => (type === 'healthy' ? 'healthy' : 'unhealthy');

export const scoreForChoice = (food: GameFood, basket: Basket) =>
  resolveExpectedBasket(food.type) === basket ? 5 : -2;

/** Undefined once the game is over. */
export const currentFood = ({ deck, answers }: BasketGame): GameFood | undefined => deck[answers.length];

export const throwFood = (game: BasketGame, basket: Basket): BasketGame =>
  game.thrown || !currentFood(game) ? game : { ...game, thrown: { basket, ms: 0 } };

/** The fall is no time limit: a food that has left the play area waits for its answer. */
export function advanceBasketGame(game: BasketGame, elapsedMs: number): BasketGame {
  const { deck, answers, thrown } = game;
  const food = currentFood(game);
  if (!food) return game;
  if (!thrown) return { ...game, fallMs: Math.min(FALL_MS, game.fallMs + elapsedMs) };
  const ms = thrown.ms + elapsedMs;
  if (ms < THROW_MS) return { ...game, thrown: { ...thrown, ms } };
  const answer = { food, pickedBasket: thrown.basket, points: scoreForChoice(food, thrown.basket) };
  return { deck, answers: [...answers, answer], fallMs: 0 };
}

export const missesOf = (answers: BasketAnswer[]) => answers.filter(({ points }) => points < 0);

export function tally(answers: BasketAnswer[]) {
  const wrongCount = missesOf(answers).length;
  const score = answers.reduce((total, { points }) => total + points, 0);
  return { score, correctCount: answers.length - wrongCount, wrongCount };
}
