import { declareUserKey } from '../../store/declarations.ts';

// The virtual friend is never sent, so it waits on the phone for its owner's return.
export const friendStateKey = declareUserKey('@ve_friend_game_state_v2:');
export const friendGoalKey = declareUserKey('@ve_friend_game_goal_v1:');

export interface FriendFood {
  id: string;
  emoji: string;
  nameKey: string;
  /** One point is 12 kcal. */
  energy: number;
  healthScore: number;
  type: 'healthy' | 'limited' | 'unhealthy';
  /** For unhealthy foods. */
  warningKey?: string;
}

/** Sentences as catalogue keys, so that a stored message follows the language. `nameKey` fills `{{name}}`. */
export type FriendMessage = { key: string; nameKey?: string; values?: Record<string, number> }[];

/** The avatar and its current day. Days are UTC dates. */
export interface FriendGameState {
  /** kg. */
  weight: number;
  /** Percent. */
  fatRate: number;
  energy: number;
  health: number;
  /** kcal. */
  dailyBurn: number;
  dailyIntake: number;
  selectedFoods: FriendFood[];
  /** Newest first. */
  warnings: FriendMessage[];
  positiveMessages: FriendMessage[];
  currentDay: string;
  /** The last day whose weight step was applied. */
  weightProcessedDay: string | null;
  introShownDay: string | null;
}

export interface FriendGoalPlan {
  startWeight: number;
  targetWeight: number;
  startedAt: string;
  locked: boolean;
  /** The target that was celebrated last. */
  lastCompletedTargetWeight: number | null;
}
