/*
 * Holds the rules of the weight goal as pure functions: the plan, the current weight and the time
 * come in, and a new plan or a forecast goes out. A locked plan is in force until the weight is at
 * or below its target; until then updateGoalWeight refuses to replace it.
 */
import type { FriendGoalPlan } from '../../core/records/games/friendGame.ts';
import { roundTo } from '../../shared/numbers.ts';

const LOWEST_TARGET_KG = 55;
const DAY_MS = 86_400_000;

export const newGoal = (now: Date): FriendGoalPlan => ({
  startWeight: 98,
  targetWeight: 78,
  startedAt: now.toISOString(),
  locked: false,
  lastCompletedTargetWeight: null,
});

export const isReached = (goal: FriendGoalPlan, weight: number) => weight <= goal.targetWeight;

export const isInForce = (goal: FriendGoalPlan, weight: number) => goal.locked && !isReached(goal, weight);

/** A reached goal is unlocked for good, also if the weight rises again. */
export const releaseGoal = (goal: FriendGoalPlan, weight: number): FriendGoalPlan =>
  goal.locked && isReached(goal, weight) ? { ...goal, locked: false } : goal;

/** Sets and locks a new goal. Returns the same plan while one is in force. */
export function updateGoalWeight(goal: FriendGoalPlan, weight: number, target: number, now: Date): FriendGoalPlan {
  if (isInForce(goal, weight)) return goal;
  // Rounded to one decimal, then raised to the minimum: 50 becomes 55. A target that the weight
  // already meets is set, but releaseGoal unlocks it at once.
  const targetWeight = Math.max(LOWEST_TARGET_KG, roundTo(target, 1));
  return releaseGoal(
    { ...goal, startWeight: roundTo(weight, 1), targetWeight, startedAt: now.toISOString(), locked: true },
    weight,
  );
}

/** Whole kilograms below the start weight, falling. */
export function goalChoices({ startWeight }: FriendGoalPlan): number[] {
  // A start of 98 gives 97 down to 55, 43 choices. A start of 55.4 would give 54, below the
  // minimum, so the list is just 55 and never empty.
  const highest = Math.max(LOWEST_TARGET_KG, Math.round(startWeight) - 1);
  return Array.from({ length: highest - LOWEST_TARGET_KG + 1 }, (_, i) => highest - i);
}

function outlookOf(remaining: number, pacePerDay: number) {
  // Tested first, so a reached goal counts as good whatever the pace.
  if (remaining <= 0) return { headlineKey: 'friendGame.goalReached', isGood: true };
  if (pacePerDay >= 0.032) return { headlineKey: 'friendGame.goalOnTrack', isGood: true };
  return { headlineKey: pacePerDay > 0 ? 'friendGame.goalSlightlyHard' : 'friendGame.goalNeedPush', isGood: false };
}

export function forecastGoal(goal: FriendGoalPlan, weight: number, now: Date) {
  // Begun days count in full: 25 hours are 2 days. The minimum of 1 keeps the pace from being
  // divided by zero right after the start.
  const elapsedDays = Math.max(1, Math.ceil((now.getTime() - Date.parse(goal.startedAt)) / DAY_MS));
  const lostWeight = roundTo(goal.startWeight - weight, 1);
  const remaining = Math.max(0, roundTo(weight - goal.targetWeight, 1));
  // Zero or negative if no weight was lost. The projection then assumes 0.04 kg a day, so 19.6 kg
  // take 490 days, while the headline still judges the real pace.
  const pacePerDay = lostWeight / elapsedDays;
  // Rounded first: 19.6 / 0.04 is a hair over 490 in floating point.
  const daysLeft = Math.max(1, Math.ceil(roundTo(remaining / (pacePerDay > 0.005 ? pacePerDay : 0.04), 6)));
  const projectedAt = now.getTime() + daysLeft * DAY_MS;
  return { elapsedDays, lostWeight, remaining, pacePerDay, projectedAt, ...outlookOf(remaining, pacePerDay) };
}
