/*
 * Computes a round of the horse game without side effects. Feeding turns one round state and a
 * food into the next state, and evaluation compares the final state with a level and lists what
 * was missed. A round is won exactly when that list is empty.
 */
import { clamp } from '../../shared/numbers.ts';
import type { GameFood } from './gameFoods.ts';

export const DEFAULT_HORSE_LEVEL = {
  targetEnergy: 100,
  minHealth: 55,
  minBalance: 50,
  maxWrongChoices: 2,
  requiredCategories: ['lif', 'meyve', 'sebze', 'su'],
};

export interface HorseRoundState {
  energy: number;
  health: number;
  balance: number;
  /** Unhealthy foods fed. */
  wrongChoices: number;
  totalScore: number;
  /** In feeding order, repeats included. */
  selectedIds: string[];
  /**
   * Without repeats, in the order in which each category was first fed.
   */
  selectedCategories: string[];
}

/** The limits of the level, and the categories that were never fed. Only what the round misses is set. */
export type HorseRuleValues = Partial<typeof DEFAULT_HORSE_LEVEL>;

export type HorseGameResult = HorseRoundState & { won: boolean; missed: HorseRuleValues };

/**
 * Health starts at 52, below the default level's 55, while balance starts right at its limit of
 * 50. The object is shared by all rounds, so it must not be mutated.
 */
export const NEW_ROUND: HorseRoundState = {
  energy: 0,
  health: 52,
  balance: 50,
  wrongChoices: 0,
  totalScore: 0,
  selectedIds: [],
  selectedCategories: [],
};

/**
 * A limited food earns half its energy, rounded, but at least 4: energy 17 gives 8.5, so 9 points.
 */
export function calculateFoodScore({ type, energy, healthScore, balanceScore }: GameFood): number {
  if (type === 'healthy') return energy + healthScore + balanceScore;
  return type === 'limited' ? Math.max(4, Math.round(energy * 0.5)) : 0;
}

/**
 * Clamping happens at each step, so the order matters: a gain beyond 100 is lost and cannot offset
 * a later unhealthy food.
 */
export const feedHorse = (round: HorseRoundState, food: GameFood): HorseRoundState => ({
  energy: clamp(round.energy + food.energy, 0, 100),
  health: clamp(round.health + food.healthScore, 0, 100),
  balance: clamp(round.balance + food.balanceScore, 0, 100),
  wrongChoices: round.wrongChoices + (food.type === 'unhealthy' ? 1 : 0),
  totalScore: round.totalScore + calculateFoodScore(food),
  selectedIds: [...round.selectedIds, food.id],
  selectedCategories: [...new Set([...round.selectedCategories, food.category])],
});

/**
 * Limits are inclusive: two wrong choices still pass when two are allowed. A met rule spreads
 * false, which adds no key, so counting the keys decides the win.
 */
export function evaluateHorseGame(round: HorseRoundState, level = DEFAULT_HORSE_LEVEL): HorseGameResult {
  const { targetEnergy, minHealth, minBalance, maxWrongChoices } = level;
  const unfed = level.requiredCategories.filter((category) => !round.selectedCategories.includes(category));
  const missed: HorseRuleValues = {
    ...(round.energy < targetEnergy && { targetEnergy }),
    ...(round.health < minHealth && { minHealth }),
    ...(round.balance < minBalance && { minBalance }),
    ...(round.wrongChoices > maxWrongChoices && { maxWrongChoices }),
    ...(unfed.length > 0 && { requiredCategories: unfed }),
  };
  return { ...round, won: Object.keys(missed).length === 0, missed };
}

/**
 * Values between the two tests are careful, as at the start with health 52 and balance 50.
 */
export function moodOf({ health, balance }: HorseRoundState): 'happy' | 'tired' | 'careful' {
  if (health >= 60 && balance >= 55) return 'happy';
  return health < 45 || balance < 40 ? 'tired' : 'careful';
}
