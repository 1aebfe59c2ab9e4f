import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { completeSignIn } from '../../src/app/account/signIn.ts';
import { getBusinessDayKey } from '../../src/core/day/businessDay.ts';
import { saveProfileAvatar } from '../../src/core/records/account/profile.ts';
import { getWalkHistoryEntries, saveWalkHistoryEntry } from '../../src/core/records/activity/walkHistory.ts';
import { getBodyMetrics, saveBodyMetricsSnapshot } from '../../src/core/records/body/bodyMetrics.ts';
import { getCaloriesOfToday } from '../../src/core/records/daily/dailyStats.ts';
import { getDaySteps, saveHealthMetricSnapshot } from '../../src/core/records/daily/healthMetrics.ts';
import { fetchRemoteDailyMetricTrend } from '../../src/core/records/daily/metricTrend.ts';
import { applyVelmoraScore, getLocalVelmoraScore } from '../../src/core/records/daily/scoreLedger.ts';
import { completeDailyTask, type DailyTask, getDailyTasks } from '../../src/core/records/games/dailyTasks.ts';
import {
  getBreathReminderSettings,
  getBreathSessionsForUser,
  saveBreathSession,
  updateBreathReminderSettings,
} from '../../src/core/records/habits/breathSessions.ts';
import { belgeKayitlariniGetir, belgeTaslagiOlustur } from '../../src/core/records/meddocs/documents.ts';
import { getCalorieBank } from '../../src/core/records/nutrition/calorieBank.ts';
import { getLocalCalorieGoal, saveCalorieGoal } from '../../src/core/records/nutrition/calorieGoal.ts';
import {
  getConsumptionEntries,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../../src/core/records/nutrition/consumptionLog.ts';
import { findFoodByBarcode, saveFoodRecord } from '../../src/core/records/nutrition/foods.ts';
import { reconcileLocalUserDataToRemote } from '../../src/core/records/reconciliation.ts';
import { getLocalEmergencySettings, saveEmergencySettings } from '../../src/core/records/safety/emergencySettings.ts';
import { normalizeRecord } from '../../src/core/records/sleep/sleepDayRules.ts';
import { upsertSleepDayHistory } from '../../src/core/records/sleep/sleepDays.ts';
import { aMeal, aReading } from '../../src/core/records/testing.ts';
import { clearAllStorage, getUserInfo, startSession, writeSessionKeys } from '../../src/core/session/session.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../src/core/sync/syncQueue.ts';
import { phone } from '../../src/phone/index.ts';
import { memoryStore } from '../../src/phone/memoryStore.ts';
import { DEMO_EMAIL } from '../../src/shared/demoUser.ts';
import { hashPassword } from '../accounts/passwords.ts';
import { startServer } from './testServer.ts';

// One phone that changes hands, with the app's own sign-in and the real server.

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
// The app waits 2.5 s for an answer; this server always gives one, but a busy machine may take longer.
vi.mock(import('../../src/shared/async.ts'), async (original) => ({
  ...(await original()),
  withTimeout: (work) => work,
}));
const server = await startServer();
const passwordHash = await hashPassword('secret1');

let isOnline = true;
const refused: string[] = [];
const { fetch } = globalThis;
vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
  if (!isOnline && !address.startsWith(server.url)) throw new TypeError('offline');
  const reply = await fetch(address.replace('https://velmora.test', server.url), init);
  const isWrite = init.method === 'POST' && !address.includes('saveScore');
  if (isWrite && (await reply.clone().json()).success === false) refused.push(`${address} ${init.body}`);
  return reply;
});

beforeEach(() => {
  isOnline = true;
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => isOnline };
});
afterEach(() => expect(refused.splice(0)).toEqual([]));

let members = 0;
async function aMember(profile: { avatar?: string; avatarEmoji?: string; country?: string } = {}) {
  const email = `member${++members}@example.com`;
  const zone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const member = await server.member({ email, passwordHash, zone, ...profile });
  const login = { login: email, email, password: 'secret1' };
  const signIn = async () => completeSignIn((await server.phone().post('/auth/login', login)).body);
  return { ...member, email, signIn };
}

const signOut = () => clearAllStorage().then(getUserInfo);
const mealsAt = async ({ get }: Awaited<ReturnType<typeof aMember>>) =>
  (await get(`/endpoints/consumption.php?action=list&day_key=${getBusinessDayKey()}`)).body.entries;
const oats = { barcode: '86905040', name: 'Yulaf', amount: '1', calories: 186, fat: 6, sugar: 8, protein: 5 };

test('writes that wait at a sign-out are hidden from the next user, and sent when their owner returns', async () => {
  const [ayse, can] = [await aMember(), await aMember()];
  await ayse.signIn();
  isOnline = false;
  await saveConsumptionEntry(aMeal({ userId: ayse.id, title: 'Pilav' }));
  await saveFoodRecord({ ...oats, source: 'member' }); // names nobody
  await signOut();
  isOnline = true;
  await syncPendingIfConfigured();
  // A flush in the middle of the next sign-in.
  await writeSessionKeys([
    ['user-token', can.token],
    ['userId', can.id],
    ['userEmail', can.email],
  ]);
  await syncPendingIfConfigured();
  await can.signIn();
  await syncPendingIfConfigured();
  expect([await getSyncQueue(), await getConsumptionEntries(), await mealsAt(ayse)]).toEqual([[], [], []]);
  const lookUp = () => ayse.get(`/endpoints/food_catalog.php?action=lookup&barcode=${oats.barcode}`);
  expect((await lookUp()).status).toBe(404);

  await signOut();
  await ayse.signIn();
  await syncPendingIfConfigured();
  expect(await mealsAt(ayse)).toMatchObject([{ title: 'Pilav' }]);
  expect(await getConsumptionEntries()).toMatchObject([{ title: 'Pilav', syncStatus: 'synced' }]);
  expect((await lookUp()).status).toBe(200);
});

test('calorie bank, avatar and country are their owner’s, and a sign-in takes the last two from the account', async () => {
  const ayse = await aMember({ avatar: 'avatar_yogi', avatarEmoji: '🧘', country: 'Germany' });
  const can = await aMember();
  const seenBy = async (userId: string) => [
    await getCaloriesOfToday(userId),
    (await getCalorieBank()).consumedToday,
    ...(await phone.store.getMany(['userAvatarEmoji', 'userCountry'])),
  ];
  await ayse.signIn();
  await saveConsumptionEntry(aMeal({ userId: ayse.id, calories: 1200 }));
  await shareTodayCalories(ayse.id);
  expect(await seenBy(ayse.id)).toEqual([1200, 1200, '🧘', 'Germany']);
  isOnline = false;
  await saveProfileAvatar(ayse.id, 'avatar_swimmer', '🏊');
  await signOut();
  expect(await seenBy('0')).toEqual([0, 0, null, null]);
  await can.signIn();
  expect(await seenBy(can.id)).toEqual([0, 0, null, null]);
  await ayse.signIn();
  expect(await seenBy(ayse.id)).toEqual([1200, 1200, '🏊', 'Germany']);

  isOnline = true;
  await syncPendingIfConfigured();
  phone.store = memoryStore();
  await ayse.signIn();
  expect(await phone.store.get('userAvatar')).toBe('avatar_swimmer');
});

test('what was recorded in the demo becomes the new account’s and reaches the server', async () => {
  await startSession({ id: '0', name: 'Demo', email: DEMO_EMAIL, kilo: 70, boy: 170, demo: true });
  const daysAgo = (days: number) => {
    const date = new Date();
    date.setDate(date.getDate() - days);
    return date.toISOString();
  };
  await saveHealthMetricSnapshot(aReading({ userId: '0', value: 6000, recordedAt: daysAgo(2) }));
  await getDaySteps('0'); // archives that day
  await saveBodyMetricsSnapshot('0', { currentWeight: '82' }, daysAgo(2));
  await saveBodyMetricsSnapshot('0', { currentWeight: '81' }, daysAgo(1));
  await upsertSleepDayHistory('0', [
    normalizeRecord({ userId: '0', dayKey: '2026-03-25', sourceUpdatedAt: 1, durationMinutes: 420 }),
  ]);
  await saveCalorieGoal('0', 1750);
  await applyVelmoraScore('0', { totalDelta: 40, breakdown: { tasks: 40 }, source: 'daily_task', syncToServer: true });
  await saveHealthMetricSnapshot(aReading({ userId: '0', value: 7000, recordedAt: daysAgo(1) }));
  await saveBreathSession({ userId: '0', presetKey: 'calm', cycleCount: 4, totalSeconds: 60 });
  await saveFoodRecord({ ...oats, barcode: '86905041', source: 'member', userId: '0' });
  await belgeTaslagiOlustur({ uri: 'a', dosyaAdi: 'recete.jpg', mimeType: 'image/jpeg', kaynak: 'galeri' });
  await saveEmergencySettings({
    userId: '0',
    contacts: [{ phone: '112' }],
    countdownSeconds: 120,
    speakerOnCall: true,
  });

  const { id, get, signIn } = await aMember();
  await signIn();
  expect(await getUserInfo()).toMatchObject({ id, kilo: null, boy: null });
  expect(await getLocalCalorieGoal(id)).toMatchObject({ userId: id, value: 1750 });
  expect(await getLocalVelmoraScore(id)).toMatchObject({ today: 40, lifetime: 40 });
  expect(await getBreathSessionsForUser(id)).toHaveLength(1);
  expect(await findFoodByBarcode('86905041')).toMatchObject({ userId: id });
  expect(await belgeKayitlariniGetir()).toMatchObject([{ dosyaAdi: 'recete.jpg' }]);
  expect(await getLocalEmergencySettings(id)).toBeNull();

  await syncPendingIfConfigured();
  phone.store = memoryStore();
  await signIn();
  expect((await fetchRemoteDailyMetricTrend(id, 'steps', 3))?.map(({ value }) => value)).toEqual([6000, 7000, 0]);
  expect(await getBodyMetrics(id)).toMatchObject({ heightCm: '', history: [{ weight: 82 }, { weight: 81 }] });
  expect((await get('/endpoints/sleep_day_history.php?action=list')).body.entries).toMatchObject([
    { durationMinutes: 420 },
  ]);
  expect((await get('/goals/calorie')).body.value).toBe(1750);
  expect((await get('/endpoints/podium.php?action=get')).body.sira).toBe(1);
  expect((await get('/endpoints/food_catalog.php?action=lookup&barcode=86905041')).status).toBe(200);
});

test('an account that returns has all of its own again, and nothing of a guest who tried the demo meanwhile', async () => {
  const [ayse, can] = [await aMember(), await aMember()];
  await ayse.signIn();
  await saveBreathSession({ userId: ayse.id, presetKey: 'calm', cycleCount: 4, totalSeconds: 60 });
  await updateBreathReminderSettings(ayse.id, { promptAnswered: true, enabled: true });
  const [task] = await getDailyTasks();
  const completeTask = (userId: string) => completeDailyTask(task as DailyTask, userId);
  const { reward } = await completeTask(ayse.id);
  await saveCalorieGoal(ayse.id, 1750);
  await saveBodyMetricsSnapshot(ayse.id, { currentWeight: '81' });
  await syncPendingIfConfigured();
  await signOut();
  await can.signIn();
  expect(await getBreathSessionsForUser(can.id)).toEqual([]);
  await signOut();
  await saveCalorieGoal('0', 3000);
  await saveBodyMetricsSnapshot('0', { currentWeight: '40' });
  await saveConsumptionEntry(aMeal({ userId: '0', title: 'Pasta' }));

  await ayse.signIn();
  expect(await getBreathSessionsForUser(ayse.id)).toHaveLength(1);
  expect(await getBreathReminderSettings(ayse.id)).toEqual({ promptAnswered: true, enabled: true });
  expect(await completeTask(ayse.id)).toEqual({ alreadyCompleted: true, reward: 0 });
  expect(await getLocalVelmoraScore(ayse.id)).toMatchObject({ today: reward, lifetime: reward });
  await syncPendingIfConfigured();
  expect((await getBodyMetrics(ayse.id)).history).toMatchObject([{ weight: 81 }]);
  expect((await ayse.get('/goals/calorie')).body.value).toBe(1750);
  expect([await getConsumptionEntries(), await mealsAt(ayse)]).toEqual([[], []]);
});

test('a guest who tries the demo between a sign-out and the return leaves nothing to the account', async () => {
  const ayse = await aMember();
  await ayse.signIn();
  await signOut();
  await saveConsumptionEntry(aMeal({ userId: '0', title: 'Pasta' }));
  const tarih = new Date().toISOString();
  await saveWalkHistoryEntry({ id: 'walk', userId: '0', tarih, adim: 900, mesafe: 1, sure: 10 });
  await ayse.signIn();
  expect(await reconcileLocalUserDataToRemote(ayse.id)).toEqual({ migrated: 0, queued: 0 });
  const owners = [...(await getConsumptionEntries()), ...(await getWalkHistoryEntries())].map(({ userId }) => userId);
  expect([owners, await mealsAt(ayse)]).toEqual([['0', '0'], []]);
});
