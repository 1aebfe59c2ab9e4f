/*
 * Loads and saves a user's avatar state and goal plan, which are stored as two records but handled
 * as one Friend. Ordinary writes go through changeFriend, which reads both records, fills their
 * gaps, applies the given change and hands both back to the store. Ending a day takes another path
 * through earnVelmoraScore, because the score has to change together with the records. The rules
 * themselves are functions from the rule modules, run inside these updates on the stored values.
 */
import { earnVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import {
  type FriendGameState,
  type FriendGoalPlan,
  friendGoalKey,
  friendStateKey,
} from '../../core/records/games/friendGame.ts';
import { changeValues, readOptionalJSON, type Slot } from '../../core/store/json.ts';
import { type FriendDaySummary, finishDay, getTodayKey, newFriend, rollOver } from './friendRules.ts';
import { newGoal, releaseGoal, updateGoalWeight } from './goalRules.ts';

export interface Friend {
  state: FriendGameState;
  goalPlan: FriendGoalPlan;
}

/** Fields that a stored record lacks keep their start values. */
type Stored = [Partial<FriendGameState> | null, Partial<FriendGoalPlan> | null];

/**
 * State first, then goal: Stored, toFriend and the arrays that the update callbacks return all
 * rely on this order.
 */
const slotsOf = (userId: string): [Slot<Stored[0]>, Slot<Stored[1]>] => [
  { key: friendStateKey(userId), initial: null },
  { key: friendGoalKey(userId), initial: null },
];

const today = () => getTodayKey(new Date());

/**
 * Stored fields are spread last and so win over the start values. Spreading null adds nothing, so
 * a missing record yields a complete fresh one.
 */
const toFriend = (...[state, goal]: Stored): Friend => ({
  state: { ...newFriend(today()), ...state },
  goalPlan: { ...newGoal(new Date()), ...goal },
});

export const getLocalFriend = async (userId: string): Promise<Friend> =>
  toFriend(
    ...(await Promise.all([
      readOptionalJSON<FriendGameState>(friendStateKey(userId)),
      readOptionalJSON<FriendGoalPlan>(friendGoalKey(userId)),
    ])),
  );

async function changeFriend(userId: string, change: (friend: Friend) => Partial<Friend>): Promise<Friend> {
  const changed = await changeValues<Stored>(slotsOf(userId), (...stored) => {
    const friend = toFriend(...stored);
    // A change may return just the half it alters; the other half is taken over from the friend as
    // read.
    const { state, goalPlan } = { ...friend, ...change(friend) };
    return [state, goalPlan];
  });
  return toFriend(...changed);
}

/** Applies a rule to the stored avatar, so that quick taps all count. */
export const changeAvatar = (userId: string, rule: (state: FriendGameState, today: string) => FriendGameState) =>
  changeFriend(userId, ({ state }) => ({ state: rule(state, today()) }));

/** Begins a new game day if the stored one is over. */
export const openFriendGame = (userId: string) => changeAvatar(userId, rollOver);

export const acknowledgeDailyIntro = (userId: string) =>
  changeAvatar(userId, (state, introShownDay) => ({ ...state, introShownDay }));

export const markGoalCelebrated = (userId: string) =>
  changeFriend(userId, ({ goalPlan }) => ({
    goalPlan: { ...goalPlan, lastCompletedTargetWeight: goalPlan.targetWeight },
  }));

/** Returns the target that is stored now, and whether it is the new one: a goal in force stays. */
export async function lockGoal(userId: string, target: number) {
  let isNew = false;
  const friend = await changeFriend(userId, ({ state, goalPlan: before }) => {
    const goalPlan = updateGoalWeight(before, state.weight, target, new Date());
    // Works by identity: updateGoalWeight hands back the very same object while a goal is in
    // force, so a copy there would count as new.
    isNew = goalPlan !== before;
    return { goalPlan };
  });
  return { isNew, target: friend.goalPlan.targetWeight };
}

export interface FinishedDay {
  summary: FriendDaySummary;
  points: number;
}

/** Ends the day and adds its points in one write. */
export async function finishFriendDay(userId: string): Promise<FinishedDay> {
  // Assigned inside the callback, which the compiler can't follow, hence the "!".
  let finished!: FinishedDay;
  await earnVelmoraScore<Stored>(userId, slotsOf(userId), (...stored) => {
    const friend = toFriend(...stored);
    const { state, summary, points } = finishDay(friend.state, today());
    finished = { summary, points };
    // Whole points split without loss: 7 gives 4.2 and 2.8, rounded to 4 and 3. Fifths never end
    // in .5, so the parts add up to the total.
    const breakdown = { nutrition: Math.round(points * 0.6), tasks: Math.round(points * 0.4) };
    return {
      records: [state, releaseGoal(friend.goalPlan, state.weight)],
      award: { totalDelta: points, breakdown, source: 'velmora_friend' },
    };
  });
  return finished;
}
