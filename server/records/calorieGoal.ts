/*
 * Keeps a user's calorie goal for each day and the latest survey behind it. Goals go into two
 * families by their source, and `goalOf` reads the set one first and falls back to the recommended
 * one. In both, as with surveys, the newest `updatedAt` wins, so late arrivals do no harm. Friends
 * may read a goal too, but get less of it.
 */
import { z } from 'zod';
import type { Db } from '../db/database.ts';
import { plausible } from '../figures/plausible.ts';
import { isFriend } from '../friends/friendships.ts';
import { type Ask, call } from '../http/calls.ts';
import { dayOf } from '../http/days.ts';
import { day, maybe, number, textUpTo, time } from '../http/shapes.ts';
import { family, findRecord, saveRecord } from './ownedRecords.ts';

const goal = z.object({
  value: number.positive(),
  dayKey: day,
  source: maybe(z.enum(['manual', 'recommended', 'detailed_recommendation'])),
  recommendationMode: maybe(z.enum(['quick', 'detailed'])),
  explanation: maybe(textUpTo(2000)),
  surveyUpdatedAt: maybe(time),
  updatedAt: time,
});

/** One goal a day. */
const goalFamily = (name: string) =>
  family({
    name,
    row: goal,
    key: ({ dayKey }) => dayKey,
    at: ({ dayKey }) => dayKey,
    again: { newest: ({ updatedAt }) => updatedAt },
  });
const setGoals = goalFamily('calorie_goal');
/** Kept apart: phones send theirs unasked, and whatever the order, none may replace a goal that was set. */
const recommendedGoals = goalFamily('recommended_calorie_goal');

/** The calorie goal of a user's day. */
export const goalOf = async (db: Db, owner: string, dayKey: string) =>
  (await findRecord(db, setGoals, owner, dayKey)) ?? (await findRecord(db, recommendedGoals, owner, dayKey));

/** What the user told of age, body and habits to have the goal worked out. */
export const surveys = family({
  name: 'calorie_goal_survey',
  row: z.object({
    age: number.positive(),
    heightCm: number.positive(),
    weightKg: number.positive(),
    sex: z.enum(['male', 'female', 'other']),
    goalMode: z.enum(['lose', 'maintain', 'gain']),
    occupationActivity: z.enum(['desk', 'mixed', 'active']),
    sittingHours: number,
    workHoursPerDay: number,
    weeklyExerciseDays: number.min(0).max(7),
    averageDailySteps: number,
    updatedAt: time,
  }),
  // The fixed key gives each user a single survey, which a newer one replaces.
  key: () => 'latest',
  at: (survey) => survey.updatedAt,
  again: { newest: (survey) => survey.updatedAt },
});

const readSurvey = async ({ db, owner }: Pick<Ask, 'db' | 'owner'>) => {
  const data = await findRecord(db, surveys, owner, 'latest');
  // Without a survey `data` is undefined and JSON drops it, so the phone gets `success: false`
  // alone.
  return { success: data !== undefined, data };
};

export const calorieGoalCalls = [
  call('POST /goals/calorie', {
    session: 'user',
    queued: true,
    body: goal.extend({ dayKey: maybe(day), updatedAt: maybe(time) }),
    answer: async ({ db, owner, body, zone, now }) => {
      // The stored row needs both fields, though a phone may omit them. A goal without a time gets
      // `now` and so beats one for the same day set five minutes ago.
      const row = { ...body, dayKey: body.dayKey ?? dayOf(now, zone), updatedAt: body.updatedAt ?? now };
      // Only `recommended` is kept apart. `detailed_recommendation` and a goal without a source
      // count as set, and so win over any recommendation for that day.
      await saveRecord(db, row.source === 'recommended' ? recommendedGoals : setGoals, { owner, row, now });
      return { success: true };
    },
  }),

  call('GET /goals/calorie', {
    session: 'user',
    mayAskFor: isFriend,
    answer: async ({ db, owner, user, zone, now }) => {
      const goal = await goalOf(db, owner, dayOf(now, zone));
      // The owner sees any goal of their own, but a friend is told there is none when the value is
      // not plausible.
      if (!goal || (owner !== user.id && !plausible('calories', goal.value))) return { success: false };
      const { value, dayKey, updatedAt } = goal;
      // A friend does not get the source, the mode, the explanation or the time of the survey.
      return owner === user.id ? { success: true, ...goal } : { success: true, value, dayKey, updatedAt };
    },
  }),

  call('POST /goals/calorie/survey', {
    session: 'user',
    queued: true,
    body: surveys.row,
    // Reads back after saving instead of echoing the body, because an older survey loses to the
    // stored one and the phone should learn which one holds.
    answer: async (ask) => {
      await saveRecord(ask.db, surveys, { owner: ask.owner, row: ask.body, now: ask.now });
      return readSurvey(ask);
    },
  }),
  call('GET /goals/calorie/survey', { session: 'user', answer: readSurvey }),
];
