import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { getUserInfo, writeSessionKeys } from '../../session/session.ts';
import { readOptionalJSON } from '../../store/json.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { saveBodyMetricsSnapshot } from '../body/bodyMetrics.ts';
import { getDailyWellnessSummaryCache } from '../daily/dailySummary.ts';
import { startBackend, startOffline } from '../testing.ts';
import { getCalorieBank, saveCalorieBank, syncCalorieBank } from './calorieBank.ts';
import {
  CALORIE_GOAL_CHANGED_EVENT,
  getCalorieGoal,
  getCalorieGoalSurvey,
  saveCalorieGoal,
  saveCalorieGoalSurvey,
} from './calorieGoal.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const NOON = new Date(2026, 2, 28, 12);
const at = (hour: number) => new Date(2026, 2, 28, hour).toISOString();
const FETCH = 'calorie?user_id';
const aRemoteGoal = (goal: object = {}) => ({
  success: true,
  value: 1700,
  dayKey: '2026-03-28',
  source: 'manual',
  updatedAt: at(10),
  ...goal,
});
const SURVEY = {
  age: 30,
  sex: 'male',
  heightCm: 180,
  weightKg: 80,
  goalMode: 'maintain',
  occupationActivity: 'desk',
  sittingHours: 8,
  workHoursPerDay: 8,
  weeklyExerciseDays: 0,
  averageDailySteps: 4000,
} as const;

const storedGoal = () => readOptionalJSON(keyInTest('VE_CALORIE_GOAL:1007'));
const eat = async (kcal: number) => saveCalorieBank(syncCalorieBank(await getCalorieBank(), 2000, kcal).bank);

beforeEach(async () => {
  vi.useFakeTimers({ now: NOON, toFake: ['Date'] });
  startOffline();
  await writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', '1007'],
    ['userEmail', 'ayse@mail.org'],
  ]);
});
afterEach(() => vi.useRealTimers());

describe('a goal that is set', () => {
  test('holds for the bank and the summary as well, and is sent with its time', async () => {
    await eat(1500);
    const sent = startBackend();
    await saveCalorieGoal('1007', 1800);
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 1800, consumedToday: 1500, todaySavedCalories: 300 });
    expect(await getDailyWellnessSummaryCache('1007')).toMatchObject({ calorieTarget: 1800, calories: 1500 });
    await vi.waitFor(async () => expect(await storedGoal()).toMatchObject({ syncStatus: 'synced' }));
    const goal = { userId: '1007', value: 1800, dayKey: '2026-03-28', source: 'manual', updatedAt: at(12) };
    expect(sent).toEqual([{ path: '/goals/calorie', body: goal }]);
  });

  test.each([
    { options: { syncRemote: false }, value: 0, stored: 1, waiting: 0 },
    { options: {}, value: 1800, stored: 1800, waiting: 1 },
  ])(
    'of $value kcal is stored as $stored, and $waiting wait to be sent',
    async ({ options, value, stored, waiting }) => {
      expect(await saveCalorieGoal('1007', value, options)).toMatchObject({ value: stored });
      expect(await getCalorieGoal('1007')).toMatchObject({ value: stored });
      expect(await getSyncQueue()).toHaveLength(waiting);
    },
  );

  test('ends with its day; the intake before midnight stays on its own', async () => {
    await eat(1500);
    await saveCalorieGoal('1007', 1800);
    vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2000, dayKey: '2026-03-29', source: 'recommended' });
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 2000, consumedToday: 0 });
  });
});

describe('without one for today the phone takes', () => {
  test('the backend’s, though it was set before midnight by this clock', async () => {
    await eat(1500);
    startBackend({ [FETCH]: aRemoteGoal({ updatedAt: '2026-03-27T20:00:00.000Z' }) });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1700, syncStatus: 'synced' });
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 1700, consumedToday: 1500 });
  });

  test('on a new phone, what follows from the survey answered on the old one', async () => {
    startBackend({
      [FETCH]: { success: false },
      'survey?user_id': { success: true, data: { ...SURVEY, updatedAt: at(9) } },
    });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2136, surveyUpdatedAt: at(9) });
  });

  test('for as long as the survey has not come, a recommendation that gives way to it', async () => {
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2000 });
    await saveBodyMetricsSnapshot('1007', { currentWeight: '70', heightCm: '175' });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1960 });
    startBackend({ [FETCH]: { success: false }, 'survey?user_id': { success: true, data: SURVEY } });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2136 });
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 2136 });
  });

  test('what follows from the latest answers, though older ones are here and the day began without a network', async () => {
    await saveCalorieGoalSurvey('1007', SURVEY);
    startBackend();
    await syncPendingIfConfigured();
    phone.network = { ...phone.network, isConnected: async () => false };
    vi.setSystemTime(new Date(2026, 2, 29, 8));
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2136 });
    const data = { ...SURVEY, goalMode: 'lose', updatedAt: at(14) };
    startBackend({ [FETCH]: { success: false }, 'survey?user_id': { success: true, data } });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1736 });
    await saveCalorieGoal('1007', 1500);
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1500 });
  });

  test('a recommendation, from as much as it knows', async () => {
    startBackend({ [FETCH]: aRemoteGoal({ dayKey: '2026-03-27' }) });
    await saveBodyMetricsSnapshot('1007', { currentWeight: '70', heightCm: '175' });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1960, recommendationMode: 'quick' });
    const { updatedAt } = await saveCalorieGoalSurvey('1007', SURVEY);
    vi.setSystemTime(new Date(2026, 2, 29, 12));
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 2136, surveyUpdatedAt: updatedAt, updatedAt });
  });
});

test('nothing is taken off any more for who has become too thin since the survey', async () => {
  startBackend();
  await saveCalorieGoalSurvey('1007', { ...SURVEY, goalMode: 'lose' });
  expect(await getCalorieGoal('1007')).toMatchObject({ value: 1736 });
  vi.setSystemTime(new Date(2026, 2, 29, 12));
  await saveBodyMetricsSnapshot('1007', { currentWeight: '50', heightCm: '175' });
  expect(await getCalorieGoal('1007')).toMatchObject({ value: 2136 });
});

describe('with one for today the phone answers at once', () => {
  const changes: unknown[] = [];
  phone.events.on(CALORIE_GOAL_CHANGED_EVENT, (goal) => changes.push(goal));
  beforeEach(() => void changes.splice(0));

  test('and tells when a later one was set elsewhere', async () => {
    await saveCalorieGoal('1007', 1800);
    startBackend({ [FETCH]: aRemoteGoal({ updatedAt: at(13) }) });
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1800 });
    await vi.waitFor(() => expect(changes).toMatchObject([{ value: 1700 }]));
    expect(await getCalorieGoal('1007')).toMatchObject({ value: 1700 });
    expect(await getCalorieBank()).toMatchObject({ dailyTarget: 1700 });
  });

  test('and gives it up for one that the backend prefers, however early that was by the clock of its phone', async () => {
    startBackend();
    await saveCalorieGoal('1007', 1800);
    await syncPendingIfConfigured();
    startBackend({ [FETCH]: aRemoteGoal({ updatedAt: at(11) }) });
    await getCalorieGoal('1007');
    await vi.waitFor(() => expect(changes).toMatchObject([{ value: 1700 }]));
  });

  test.each([
    { goal: { updatedAt: at(11) }, why: 'an earlier one' },
    { goal: { updatedAt: at(13), source: 'recommended' }, why: 'one that was only recommended' },
    { goal: { updatedAt: at(13), dayKey: '2026-03-27' }, why: 'one for yesterday' },
  ])('and keeps it against $why', async ({ goal }) => {
    await saveCalorieGoal('1007', 1800);
    const sent = startBackend({ [FETCH]: aRemoteGoal(goal), '/goals/calorie': 503 });
    await getCalorieGoal('1007');
    await vi.waitFor(() => expect(sent.some(({ path }) => path.includes(FETCH))).toBe(true));
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(await storedGoal()).toMatchObject({ value: 1800 });
    expect(changes).toEqual([]);
  });
});

test('asking for a friend’s goal leaves the user’s own records alone', async () => {
  startBackend({ 'user_id=1008': aRemoteGoal() });
  await getUserInfo();
  await saveCalorieGoal('1007', 1800);
  expect(await getCalorieGoal('1008')).toMatchObject({ userId: '1008', value: 1700 });
  expect(await getCalorieGoal('1009')).toMatchObject({ userId: '1009', value: 2000 });
  expect(await getCalorieBank()).toMatchObject({ dailyTarget: 1800 });
  expect((await phone.store.keys()).filter((key) => /100[89]/.test(key))).toEqual([]);
});

test('the goal of whoever tries the app lies in every copy and never leaves the phone', async () => {
  phone.store = memoryStore();
  const sent = startBackend();
  expect(await getCalorieGoal('1007')).toMatchObject({ userId: '0', value: 2000 });
  expect(await saveCalorieGoal('0', 1600)).toMatchObject({ userId: '0' });
  for (const key of ['VE_CALORIE_GOAL:0', 'VE_DEMO_CALORIE_GOAL', 'VE_DEMO_PROFILE_CALORIE_GOAL']) {
    expect(await readOptionalJSON(keyInTest(key))).toMatchObject({ userId: '0', value: 1600 });
  }
  expect(await getCalorieGoal('1007')).toMatchObject({ value: 1600 });
  expect([sent, await getSyncQueue()]).toEqual([[], []]);
});

describe('the survey', () => {
  test('is refused without a weight, and nothing is stored', async () => {
    await expect(saveCalorieGoalSurvey('1007', { ...SURVEY, weightKg: 0 })).rejects.toThrow(
      'Geçerli ayrıntılı hedef anketi gerekli.',
    );
    expect(await getCalorieGoalSurvey('1007')).toBeNull();
  });

  test.each([
    { save: 500, age: 30, why: 'the phone’s while it waits to be sent' },
    { save: 200, age: 44, why: 'the backend’s' },
  ])('is $why', async ({ save, age }) => {
    startBackend({ 'user_id=': { success: true, data: { ...SURVEY, age: 44 } }, '/survey': save });
    await saveCalorieGoalSurvey('1007', SURVEY);
    expect(await getCalorieGoalSurvey('1007')).toMatchObject({ age });
  });
});
