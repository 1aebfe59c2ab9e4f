import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { watchRefusedSession } from '../../src/app/account/refusedSession.ts';
import { completeSignIn } from '../../src/app/account/signIn.ts';
import { startDemoSession } from '../../src/app/onboarding/introSession.ts';
import { getBusinessDayKey } from '../../src/core/day/businessDay.ts';
import { i18n, textsReady } from '../../src/core/i18n/i18n.ts';
import { saveProfileAvatar } from '../../src/core/records/account/profile.ts';
import { getLocalWalkHistoryForUser, saveWalkHistoryEntry } from '../../src/core/records/activity/walkHistory.ts';
import {
  getBodyMetrics,
  getCachedBodyMetrics,
  saveBodyMetricsSnapshot,
} from '../../src/core/records/body/bodyMetrics.ts';
import { getCaloriesOfToday } from '../../src/core/records/daily/dailyStats.ts';
import { getDailyWellnessSummaryCache } from '../../src/core/records/daily/dailySummary.ts';
import { getDaySteps, saveHealthMetricSnapshot } from '../../src/core/records/daily/healthMetrics.ts';
import { fetchRemoteDailyMetricTrend } from '../../src/core/records/daily/metricTrend.ts';
import { applyVelmoraScore, getLocalVelmoraScore } from '../../src/core/records/daily/scoreLedger.ts';
import { completeDailyTask, type DailyTask, getDailyTasks } from '../../src/core/records/games/dailyTasks.ts';
import { getJumpSessions, saveJumpSession } from '../../src/core/records/games/gameSessions.ts';
import {
  getBreathReminderSettings,
  getBreathSessionsForUser,
  saveBreathSession,
  updateBreathReminderSettings,
} from '../../src/core/records/habits/breathSessions.ts';
import { ruhHaliKaydet } from '../../src/core/records/habits/moods.ts';
import { belgeKayitlariniGetir, belgeTaslagiOlustur } from '../../src/core/records/meddocs/documents.ts';
import { getCalorieBank } from '../../src/core/records/nutrition/calorieBank.ts';
import {
  getCalorieGoal,
  getCalorieGoalSurvey,
  getLocalCalorieGoal,
  saveCalorieGoal,
} from '../../src/core/records/nutrition/calorieGoal.ts';
import {
  getConsumptionEntries,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../../src/core/records/nutrition/consumptionLog.ts';
import { findFoodByBarcode, saveFoodRecord } from '../../src/core/records/nutrition/foods.ts';
import { reconcileLocalUserDataToRemote } from '../../src/core/records/reconciliation.ts';
import { getLocalEmergencySettings, saveEmergencySettings } from '../../src/core/records/safety/emergencySettings.ts';
import { DETECTION_ON_KEY } from '../../src/core/records/safety/keys.ts';
import { normalizeRecord } from '../../src/core/records/sleep/sleepDayRules.ts';
import { upsertSleepDayHistory } from '../../src/core/records/sleep/sleepDays.ts';
import { getStories, saveExitRating, saveStory } from '../../src/core/records/social/stories.ts';
import { aMeal, aReading } from '../../src/core/records/testing.ts';
import { keepForDemo } from '../../src/core/session/purge.ts';
import { clearAllStorage, getUserInfo, startSession, writeSessionKeys } from '../../src/core/session/session.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../src/core/sync/syncQueue.ts';
import { phone } from '../../src/phone/index.ts';
import { memoryStore } from '../../src/phone/memoryStore.ts';
import { SCORE_CARD } from '../../src/shared/dayFigure.ts';
import { DEMO_EMAIL } from '../../src/shared/demoUser.ts';
import { deleteAccount } from '../accounts/deleteAccount.ts';
import { hashPassword } from '../accounts/passwords.ts';
import type { AccountRow } from '../db/schema.ts';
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
/** What the phone has asked, and the buttons that are pressed in turn; after them the demo is claimed. */
const asked: string[] = [];
let answers: string[] = [];
const refused: string[] = [];
const { fetch } = globalThis;
vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
  if (!isOnline && !address.startsWith(server.url)) throw new TypeError('offline');
  const reply = await fetch(address.replace('https://velmora.test', server.url), init);
  const isWrite = init.method === 'POST' && !address.includes('saveScore');
  if (isWrite && (await reply.clone().json()).success === false) refused.push(`${address} ${init.body}`);
  return reply;
});

beforeEach(async () => {
  await textsReady();
  isOnline = true;
  asked.length = 0;
  answers = [];
  phone.dialogs.alert = async (title, _text, buttons) => {
    const tapped = answers[asked.push(title) - 1] ?? 'It is mine';
    buttons?.find(({ text }) => text === tapped)?.onPress?.();
  };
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
  const findNotice = async () => completeSignIn((await server.phone().post('/auth/login', login)).body, 'Welcome');
  const signIn = async () => (await findNotice())?.body;
  return { ...member, email, signIn, isNewHere: async () => (await findNotice())?.isNewPhone };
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

test('a phone is new to whoever has signed in elsewhere and never here, also after the demo or somebody else', async () => {
  const [ayse, can] = [await aMember(), await aMember()];
  expect(await ayse.isNewHere()).toBe(false); // her first phone
  phone.store = memoryStore();
  await tryTheDemo();
  expect(await ayse.isNewHere()).toBe(true);
  await signOut();
  expect(await can.isNewHere()).toBe(false);
  expect(await ayse.isNewHere()).toBe(false);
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
  const cardTotal = aReading({ userId: '0', metric: 'score', value: -20, source: SCORE_CARD });
  await saveHealthMetricSnapshot({ ...cardTotal, recordedAt: daysAgo(2) });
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
  const [{ metrics }] = (await get('/endpoints/health_metric.php?action=days&days=2')).body.days;
  expect(metrics).toMatchObject({ steps: 6000, score_card: -20 });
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
  await saveBodyMetricsSnapshot(ayse.id, { currentWeight: '81', startWeight: '91' });
  await saveStory({ userId: ayse.id, userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 });
  await syncPendingIfConfigured();
  const stories = await getStories(ayse.id);
  await signOut();
  await can.signIn();
  expect(await getBreathSessionsForUser(can.id)).toEqual([]);
  expect((await getCachedBodyMetrics(can.id)).startWeight).toBe('');
  expect(await getStories(can.id)).toMatchObject([{ title: '6 haftada ritmimi topladim' }]);
  await signOut();
  await saveCalorieGoal('0', 3000);
  await saveBodyMetricsSnapshot('0', { currentWeight: '40' });
  await saveConsumptionEntry(aMeal({ userId: '0', title: 'Pasta' }));

  await ayse.signIn();
  expect((await getCachedBodyMetrics(ayse.id)).startWeight).toBe('91'); // before the server is asked
  expect([stories.length, await getStories(ayse.id)]).toEqual([2, stories]);
  expect(await getBreathSessionsForUser(ayse.id)).toHaveLength(1);
  expect(await getBreathReminderSettings(ayse.id)).toEqual({ promptAnswered: true, enabled: true });
  expect(await completeTask(ayse.id)).toEqual({ alreadyCompleted: true, reward: 0 });
  expect(await getLocalVelmoraScore(ayse.id)).toMatchObject({ today: reward, lifetime: reward });
  await syncPendingIfConfigured();
  expect((await getBodyMetrics(ayse.id)).history).toMatchObject([{ weight: 81 }]);
  expect((await ayse.get('/goals/calorie')).body.value).toBe(1750);
  expect(await mealsAt(ayse)).toEqual([]);
});

/** What somebody tries in the demo, and what a user has of it on this phone. */
async function tryTheDemo(): Promise<void> {
  await saveConsumptionEntry(aMeal({ userId: '0', title: 'Pasta' }));
  await saveWalkHistoryEntry({
    id: 'walk',
    userId: '0',
    tarih: new Date().toISOString(),
    adim: 900,
    mesafe: 1,
    sure: 9,
  });
  await saveBodyMetricsSnapshot('0', { heightCm: '170', currentWeight: '70', targetWeight: '60' });
  await saveCalorieGoal('0', 3000);
  await ruhHaliKaydet('0', 'harika');
  await saveJumpSession('0', 30);
  await applyVelmoraScore('0', { totalDelta: 40, breakdown: { tasks: 40 }, source: 'daily_task', syncToServer: true });
  await belgeTaslagiOlustur({ uri: 'a', dosyaAdi: 'recete.jpg', mimeType: 'image/jpeg', kaynak: 'galeri' });
  await phone.store.set('waterTargetLiters', '2');
}
const onPhone = async (id: string) => ({
  meals: (await getConsumptionEntries()).filter(({ userId }) => userId === id).map(({ title }) => title),
  walks: (await getLocalWalkHistoryForUser(id)).length,
  weight: (await getCachedBodyMetrics(id)).currentWeight,
  goal: (await getLocalCalorieGoal(id))?.value,
  rounds: (await getJumpSessions()).filter(({ userId }) => userId === id).length,
  points: (await getLocalVelmoraScore(id)).lifetime,
  documents: (await belgeKayitlariniGetir()).length,
  target: await phone.store.get('waterTargetLiters'),
});
const TRIED = {
  meals: ['Pasta'],
  walks: 1,
  weight: '70',
  goal: 3000,
  rounds: 1,
  points: 70,
  documents: 1,
  target: '2',
};
const NOTHING = { meals: [], walks: 0, weight: '', goal: 2000, rounds: 0, points: 0, documents: 0, target: null };

type Member = Awaited<ReturnType<typeof aMember>>;
const onServer = async ({ id }: Member) =>
  (
    await Promise.all(
      (['records', 'readings', 'points'] as const).map((table) =>
        server.db.selectFrom(table).selectAll().where('owner', '=', id).execute(),
      ),
    )
  ).flat();

const lookAround = async ({ signIn }: Member) => {
  await signIn();
  const { id: userId } = await getUserInfo();
  await getDailyWellnessSummaryCache(userId);
  // The score and a goal are worked out by opening their screens.
  await saveHealthMetricSnapshot(aReading({ userId, metric: 'score', value: 20, source: 'velmora_score_card' }));
  await saveCalorieGoal(userId, 2000, { source: 'recommended' });
  await saveExitRating({ userId, rating: 5 });
  await syncPendingIfConfigured();
  await signOut();
};

test.each<{
  why: string;
  before: (member: Member) => Promise<unknown>;
  isNew: boolean;
  waiting?: number;
  documents?: number;
}>([
  { why: 'one that has never signed in', before: async () => {}, isNew: true },
  { why: 'one that has signed in here and recorded nothing', before: lookAround, isNew: true },
  {
    why: 'one with a weight from another phone',
    before: ({ id, post }) =>
      post('/endpoints/body_metrics.php?action=save', {
        userId: id,
        currentWeight: 82,
        recordedAt: new Date().toISOString(),
      }),
    isNew: false,
  },
  {
    why: 'one with a glass of water from another phone',
    before: ({ id, post }) =>
      post('/endpoints/health_metric.php?action=upsert', {
        id: 'a',
        ...aReading({ userId: id, metric: 'water' }),
        recordedAt: new Date().toISOString(),
      }),
    isNew: false,
  },
  {
    why: 'one whose records still wait on this phone',
    async before({ id, signIn }) {
      await signIn();
      isOnline = false;
      await saveStory({ userId: id, userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 });
      await signOut();
      isOnline = true;
    },
    isNew: false,
    waiting: 1,
  },
  {
    why: 'one with medicines, which only this phone has',
    async before({ signIn }) {
      await signIn();
      await belgeTaslagiOlustur({ uri: 'b', dosyaAdi: 'ilac.jpg', mimeType: 'image/jpeg', kaynak: 'galeri' });
      await signOut();
    },
    isNew: false,
    documents: 1,
  },
])('the demo’s records go to a new account alone: $why', async ({ before, isNew, waiting = 0, documents = 0 }) => {
  const member = await aMember();
  await before(member);
  await tryTheDemo();
  const known = await onServer(member);
  expect(await member.signIn()).toBe(isNew ? 'Welcome' : `Welcome\n\n${i18n.t('app.signIn.demoLeft')}`);
  expect(await onPhone(member.id)).toEqual(isNew ? TRIED : { ...NOTHING, documents });
  await reconcileLocalUserDataToRemote(member.id);
  await syncPendingIfConfigured();
  const now = await onServer(member);
  expect(now).toEqual(expect.arrayContaining(known));
  expect(now.length - known.length).toBe(isNew ? 10 : waiting);
  await signOut();
  expect(await onPhone('0')).toEqual(isNew ? NOTHING : TRIED);
});

test('an interrupted start of an account goes on, though its first records have reached the server', async () => {
  const member = await aMember();
  await tryTheDemo();
  const { store } = phone;
  const change = store.change.bind(store);
  store.change = async (...args) => {
    if ((await getSyncQueue()).length > 2) throw new Error('The page is closed');
    return change(...args);
  };
  await member.signIn();
  store.change = change;
  await syncPendingIfConfigured();
  expect((await onServer(member)).length).toBeGreaterThan(0);
  await getUserInfo(); // the next start
  expect(await onPhone(member.id)).toEqual(TRIED);
  await syncPendingIfConfigured();
  expect(await onServer(member)).toHaveLength(10);
});

test('what somebody has entered in the demo stays there when the new account says it is not theirs', async () => {
  const member = await aMember();
  await tryTheDemo();
  answers = ['Cancel', 'It is not mine'];
  expect([await member.signIn(), await onPhone('0')]).toEqual([undefined, TRIED]);
  // Its first sign-in was called off: no other phone has anything of it.
  expect([await member.isNewHere(), await onPhone(member.id)]).toEqual([false, NOTHING]);
  await reconcileLocalUserDataToRemote(member.id);
  expect(await onServer(member)).toEqual([]);
  await member.signIn(); // again, after its session has ended
  await signOut();
  expect([await member.signIn(), asked]).toEqual(['Welcome', ['Is it yours?', 'Is it yours?']]);
  await signOut();
  expect(await onPhone('0')).toEqual(TRIED);
  await startDemoSession(() => {});
  await member.signIn();
  expect(asked.slice(2)).toEqual(['Is it yours?']);
});

test('a reminder that was set up in the demo stays there too, after the next sign-in as well', async () => {
  const member = await aMember();
  await phone.store.set('waterReminderIntervalHours', '2');
  answers = ['It is not mine', 'Login'];
  for (let time = 0; time < 2; time += 1) {
    await member.signIn();
    expect(await phone.store.get('waterReminderIntervalHours')).toBeNull();
    await signOut();
  }
  expect([asked, await phone.store.get('waterReminderIntervalHours')]).toEqual([['Is it yours?', 'Login'], '2']);
});

test('a member with records is told once of what stays in the demo, and asked nothing about another’s deleted account', async () => {
  const [ayse, can] = [await aMember(), await aMember()];
  await can.signIn();
  await saveConsumptionEntry(aMeal({ userId: can.id }));
  await syncPendingIfConfigured();
  await signOut();
  await tryTheDemo();
  expect(await can.signIn()).toBe(`Welcome\n\n${i18n.t('app.signIn.demoLeft')}`);
  await signOut();
  expect([await can.signIn(), asked]).toEqual(['Welcome', []]);
  await signOut();
  await ayse.signIn();
  await keepForDemo(ayse.id); // her account is deleted
  await can.signIn();
  expect(asked).toEqual(['Is it yours?']);
  await signOut();
  expect(await onPhone('0')).toEqual(TRIED);
});

test('who signs in over somebody else’s ended session learns what stops, and its owner is asked nothing', async () => {
  const [ayse, can] = [await aMember(), await aMember()];
  await ayse.signIn();
  await phone.store.set(DETECTION_ON_KEY, '1');
  await phone.store.removeMany(['user-token', 'userToken']);
  answers = ['Cancel', 'Login'];
  const signIn = async ({ signIn }: Member) => [await signIn(), await phone.store.get(DETECTION_ON_KEY)];
  expect(await signIn(can)).toEqual([undefined, '1']);
  expect(await getUserInfo()).toMatchObject({ id: ayse.id });
  expect(await signIn(can)).toEqual(['Welcome', null]);
  expect(await signIn(ayse)).toEqual(['Welcome', '1']);
  expect(await signIn(ayse)).toEqual(['Welcome', '1']);
  expect(asked).toEqual(['Login', 'Login']);
});

test('a demo in which nobody has entered anything is nothing to ask about', async () => {
  await saveHealthMetricSnapshot(aReading({ userId: '0' }));
  await saveHealthMetricSnapshot(aReading({ userId: '0', metric: 'score', source: SCORE_CARD }));
  await getCalorieGoal('0');
  await getLocalVelmoraScore('0');
  await getStories('0');
  expect([await (await aMember()).signIn(), asked]).toEqual(['Welcome', []]);
});

test.each([
  { answer: 'It is mine', taken: TRIED, left: NOTHING, why: 'they come along into a new account' },
  { answer: 'It is not mine', taken: NOTHING, left: TRIED, why: 'they stay in the demo' },
])('the only copy of a deleted account’s records is nobody’s by a guess: $why', async ({ answer, taken, left }) => {
  const [ayse, can] = [await aMember(), await aMember()];
  answers = ['It is mine', 'Keep for now', answer];
  const watching = watchRefusedSession();
  onTestFinished(() => watching.remove());
  await tryTheDemo();
  await ayse.signIn();
  await syncPendingIfConfigured();
  const account = await server.db.selectFrom('accounts').selectAll().where('id', '=', ayse.id).executeTakeFirst();
  await deleteAccount(server.db, account as AccountRow);
  await getCalorieGoalSurvey(ayse.id);
  await expect.poll(() => asked.slice(1)).toEqual(['Your account has been deleted']);
  expect(await onPhone(ayse.id)).toEqual(TRIED);

  await can.signIn();
  expect(asked.slice(2)).toEqual(['Is it yours?']);
  expect(await onPhone(can.id)).toEqual(taken);
  await expect.poll(() => phone.store.get('ve_account_deleted')).toBeNull();
  expect(await onPhone(can.id)).toEqual(taken);
  await signOut();
  expect(await onPhone('0')).toEqual(left);
});

test.each([
  { leave: async () => {}, why: 'still signed in' },
  { leave: signOut, why: 'signed out since' },
])(
  'who signs up again with the address of an account that has gone unnoticed is asked about its records: $why',
  async ({ leave }) => {
    const ayse = await aMember();
    await tryTheDemo();
    await ayse.signIn();
    await syncPendingIfConfigured();
    const account = server.db.selectFrom('accounts').selectAll().where('id', '=', ayse.id);
    await server.db.deleteFrom('sessions').where('accountId', '=', ayse.id).execute(); // by a password change elsewhere
    await deleteAccount(server.db, (await account.executeTakeFirst()) as AccountRow);
    await leave();
    const { id } = await server.member({ email: ayse.email, passwordHash });
    await ayse.signIn(); // no answer: they are kept
    expect(asked.slice(1)).toEqual(['Keep your records?']);
    expect(await onPhone(id)).toEqual(TRIED);
  },
);

test('records that are kept in the demo bring their own goal, whatever goal the demo had', async () => {
  const ayse = await aMember();
  await ayse.signIn();
  await saveCalorieGoal(ayse.id, 1750);
  await syncPendingIfConfigured();
  await signOut();
  await tryTheDemo();
  await ayse.signIn();
  await keepForDemo(ayse.id);
  await signOut();
  expect(await onPhone('0')).toEqual({ ...TRIED, goal: 1750 });
});
