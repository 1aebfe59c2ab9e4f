import { phone } from '../../../phone/index.ts';
import { isLosingAnAim } from '../../../shared/bodyMassIndex.ts';
import { isDemoId } from '../../../shared/demoUser.ts';
import { getBusinessDayKey } from '../../day/businessDay.ts';
import { DEMO_GOAL_COPIES } from '../../session/purge.ts';
import { getUserInfo, resolveLocalStorageUserId } from '../../session/session.ts';
import { changeValues, readOptionalJSON } from '../../store/json.ts';
import { fetchForUser, inTime } from '../../sync/remote.ts';
import { newestFirst, sendingAs } from '../../sync/rowList.ts';
import { requestFlush, SYNC_QUEUE, type SyncOperation, withOperations } from '../../sync/syncQueue.ts';
import { declareUserRecord, readUserRecord, recordSlot, timeAfter, writeCopies } from '../../sync/userRecord.ts';
import { readBodyFigures } from '../body/bodyFigures.ts';
import { BODY_METRICS, getBodyMetrics, getCachedBodyMetrics } from '../body/bodyMetrics.ts';
import { DAILY_ARCHIVES, type DailyArchive } from '../daily/dailyArchives.ts';
import { type DailyWellnessSummary, summarySlot, withPatch } from '../daily/dailySummary.ts';
import { CALORIE_BANK } from './calorieBank.ts';
import { archiveStaleCalorieBank, type CalorieBank, withTarget } from './calorieBankRules.ts';
import {
  type CalorieGoalRecommendation,
  type CalorieGoalSetting,
  estimateDetailedCalorieGoal,
  normalizeCalorieGoalSetting,
  preferredGoal,
  recommendFromBody,
} from './calorieGoalRules.ts';
import { CALORIE_GOAL_SURVEYS, getCalorieGoalSurvey } from './calorieGoalSurvey.ts';

export {
  type CalorieGoalRecommendation,
  type CalorieGoalSetting,
  type CalorieGoalSurvey,
  estimateDetailedCalorieGoal,
} from './calorieGoalRules.ts';
export {
  CALORIE_GOAL_SURVEYS,
  getCachedCalorieGoalSurvey,
  getCalorieGoalSurvey,
  saveCalorieGoalSurvey,
} from './calorieGoalSurvey.ts';

/** Posted with the goal when another one of today, set elsewhere, has taken the place of the one that was answered. */
export const CALORIE_GOAL_CHANGED_EVENT = 've_calorie_goal_changed';
declare module '../../../phone/contract.ts' {
  interface AppEvents {
    ve_calorie_goal_changed: CalorieGoalSetting;
  }
}

export const CALORIE_GOALS = declareUserRecord<CalorieGoalSetting>({
  prefix: 'VE_CALORIE_GOAL',
  toRecord: normalizeCalorieGoalSetting,
  hasSyncStatus: true,
  isEntered: ({ recommendationMode }) => !recommendationMode,
  sending: sendingAs('calorie_goal', ({ syncStatus, ...goal }, userId) => ({
    operation: 'update',
    dedupeKey: `calorie_goal:${userId}:${goal.dayKey}`, // yesterday's may still wait
    endpoint: '/goals/calorie',
    payload: { ...goal, userId },
  })),
});

/** What `getLocalCalorieGoal` reads, for a screen's `watch`. */
export const CALORIE_GOAL_RECORDS = [CALORIE_GOALS, CALORIE_GOAL_SURVEYS, BODY_METRICS];

// The demo user's goal is stored under further keys too, where some screens look for it.
const writeDemoProfileCalorieGoal = (goal: CalorieGoalSetting) =>
  writeCopies(DEMO_GOAL_COPIES.map((key) => [key, goal]));

async function readDemoProfileCalorieGoal(): Promise<CalorieGoalSetting | null> {
  const keys = [...DEMO_GOAL_COPIES, recordSlot(CALORIE_GOALS, '0').key];
  const copies = await Promise.all(keys.map((key) => readOptionalJSON(key)));
  const goals = copies.map((copy) => normalizeCalorieGoalSetting(copy)).filter((goal) => goal !== null);
  return newestFirst(goals, (goal) => goal.updatedAt)[0] ?? null;
}

const isOfToday = (goal: CalorieGoalSetting | null): goal is CalorieGoalSetting => goal?.dayKey === getBusinessDayKey();

/**
 * Stores the goal that is chosen in view of the stored one, and with it the target of the calorie bank and of the day's
 * summary, all in one write. Choosing the stored goal changes nothing.
 */
async function persistCalorieGoalSetting(
  userId: string,
  choose: (stored: CalorieGoalSetting | null) => CalorieGoalSetting,
  isSent = false,
): Promise<CalorieGoalSetting> {
  const [goal] = await changeValues<
    [CalorieGoalSetting | null, CalorieBank | null, DailyArchive[], DailyWellnessSummary, SyncOperation[]]
  >(
    [recordSlot(CALORIE_GOALS, userId), CALORIE_BANK, DAILY_ARCHIVES, summarySlot(userId), SYNC_QUEUE],
    (stored, bank, archives, summary, queue) => {
      const known = normalizeCalorieGoalSetting(stored, userId);
      const chosen = choose(known);
      if (chosen === known) return [stored, bank, archives, summary, queue];
      const [today, days] = archiveStaleCalorieBank(bank, archives);
      return [
        chosen,
        withTarget(today, chosen.value),
        days,
        withPatch(summary, userId, { calorieTarget: chosen.value }),
        isSent ? withOperations(queue, [CALORIE_GOALS.sending(chosen, userId)]) : queue,
      ];
    },
  );
  if (isSent) requestFlush();
  if (isDemoId(userId)) await writeDemoProfileCalorieGoal(goal as CalorieGoalSetting);
  return goal as CalorieGoalSetting;
}

export interface CalorieGoalOptions
  extends Partial<Omit<CalorieGoalSetting, 'userId' | 'value' | 'updatedAt' | 'syncStatus'>> {
  /** False keeps the goal on the phone. */
  syncRemote?: boolean;
}

/** Sets the user's goal of a day, today's unless told otherwise. */
export async function saveCalorieGoal(
  userId: string,
  value: number,
  { syncRemote = true, ...options }: CalorieGoalOptions = {},
): Promise<CalorieGoalSetting> {
  const id = await resolveLocalStorageUserId(null, userId);
  return persistCalorieGoalSetting(
    id,
    (stored) => ({
      ...options,
      userId: id,
      value: Math.max(1, Number(value) || 0),
      dayKey: options.dayKey ?? getBusinessDayKey(),
      source: options.source ?? 'manual',
      updatedAt: timeAfter(stored?.updatedAt),
      syncStatus: 'pending',
    }),
    syncRemote,
  );
}

/** The backend's goal of today, or null when there is none or it could not be asked. */
async function fetchCalorieGoal(userId: string): Promise<CalorieGoalSetting | null> {
  const path = `/goals/calorie?${new URLSearchParams({ user_id: userId })}`;
  const reply = await fetchForUser<{ success?: boolean }>(userId, path, '[CalorieGoal] not fetched:');
  const goal = reply?.success ? normalizeCalorieGoalSetting({ ...reply, userId, syncStatus: 'synced' }) : null;
  return isOfToday(goal) ? goal : null;
}

/** Takes over a goal of today that was set elsewhere, unless the phone's was set later. */
async function refreshCalorieGoal(userId: string): Promise<void> {
  const asked = await readUserRecord(CALORIE_GOALS, userId);
  const remote = await fetchCalorieGoal(userId);
  if (!remote) return;
  let before: CalorieGoalSetting | null = null;
  const goal = await persistCalorieGoalSetting(userId, (stored) => {
    before = stored;
    if (!isOfToday(stored)) return remote;
    const isKnownThere = stored.syncStatus === 'synced' && stored.updatedAt === asked?.updatedAt;
    return preferredGoal(stored, remote, isKnownThere);
  });
  if (goal === remote && isOfToday(before)) phone.events.emit(CALORIE_GOAL_CHANGED_EVENT, goal);
}

/** What follows from the survey, else from the body's measures; null while the phone knows neither. */
async function buildRecommendedCalorieGoal(userId: string): Promise<CalorieGoalRecommendation | null> {
  const { survey, ...body } = await readBodyFigures({ id: userId });
  const { height, current } = body;
  if (!survey) return current > 0 ? recommendFromBody(current, height, isLosingAnAim(body)) : null;
  const isTooThin = !isLosingAnAim({ height, current });
  return { ...estimateDetailedCalorieGoal(survey, isTooThin), surveyUpdatedAt: survey.updatedAt };
}

/** Without the latest answers this phone would recommend another goal than the one on which they were given. */
async function fetchBasisOfRecommendation(userId: string): Promise<void> {
  const { currentWeight } = await getCachedBodyMetrics(userId);
  await Promise.all([getCalorieGoalSurvey(userId), currentWeight || getBodyMetrics(userId)]);
}

const recommended = (userId: string, recommendation: CalorieGoalRecommendation): CalorieGoalSetting => ({
  ...recommendation,
  userId,
  dayKey: getBusinessDayKey(),
  // As old as the answers that it comes from, so that it replaces no goal that was set after them.
  updatedAt: recommendation.surveyUpdatedAt ?? new Date().toISOString(),
  syncStatus: 'pending',
});

/** Whether a goal that was worked out, not set by hand, is older than what is known: the latest survey can come late. */
const isOutdated = (goal: CalorieGoalSetting, known: CalorieGoalRecommendation) =>
  goal.recommendationMode !== undefined &&
  goal.value !== known.value &&
  (goal.surveyUpdatedAt ?? '') <= (known.surveyUpdatedAt ?? '');

function chooseGoal(userId: string, stored: CalorieGoalSetting | null, known: CalorieGoalRecommendation | null) {
  const isKept = isOfToday(stored) && !(known && isOutdated(stored, known));
  return isKept ? stored : recommended(userId, known ?? recommendFromBody(0, 0));
}

const readGoal = (userId: string) =>
  isDemoId(userId) ? readDemoProfileCalorieGoal() : readUserRecord(CALORIE_GOALS, userId);

/** The user's goal of today as the phone has it, else the one recommended. Asks no backend and stores nothing. */
export async function getLocalCalorieGoal(userId: string): Promise<CalorieGoalSetting> {
  const id = await resolveLocalStorageUserId(null, userId);
  return chooseGoal(id, ...(await Promise.all([readGoal(id), buildRecommendedCalorieGoal(id)])));
}

/**
 * The user's goal of today: the one set, else the one recommended. One set by hand is returned at once, and the backend
 * asked behind it. Friends may be asked for as well; what is theirs is not stored here.
 */
export async function getCalorieGoal(userId: string): Promise<CalorieGoalSetting> {
  const user = await getUserInfo();
  const id = await resolveLocalStorageUserId(user, userId);
  if (id !== (await resolveLocalStorageUserId(user, user.id))) {
    return (await inTime(fetchCalorieGoal(id))) ?? recommended(id, recommendFromBody(0, 0));
  }
  const known = await readGoal(id);
  const refreshed = refreshCalorieGoal(id).catch((error) => console.warn('[CalorieGoal] not refreshed:', error));
  if (isOfToday(known) && !known.recommendationMode) return known;
  await inTime(Promise.all([refreshed, fetchBasisOfRecommendation(id)]));
  const recommendation = await buildRecommendedCalorieGoal(id);
  return persistCalorieGoalSetting(id, (stored) => chooseGoal(id, stored, recommendation));
}
