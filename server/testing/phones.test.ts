/*
 * Calls the app's own functions in this process and lets them talk to a test server through a
 * replaced `fetch`. One phone is in use at a time: the app works on whatever store `phone.store`
 * holds, and a test changes phones by assigning another. The usual path is to save on one phone,
 * sync so that the server has it, then switch, refresh and compare. Accounts and rows outlive a
 * single test, while `refused` is emptied before each.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { readAccount, saveUserName } from '../../src/app/account/accountProfile.ts';
import { registerCompany } from '../../src/app/account/companyRegistration.ts';
import { leaveCompany } from '../../src/app/account/invitation.ts';
import { commentOnSocialFeedItem, createSocialEvent, likeSocialFeedItem } from '../../src/core/clients/social.ts';
import { getBusinessDayKey } from '../../src/core/day/businessDay.ts';
import { textsReady } from '../../src/core/i18n/i18n.ts';
import { getLocalProfile, refreshProfile, saveProfileAvatar } from '../../src/core/records/account/profile.ts';
import {
  getLocalWalkHistoryForUser,
  getWalkHistoryForUser,
  saveWalkHistoryEntry,
} from '../../src/core/records/activity/walkHistory.ts';
import { getBodyMetrics, saveBodyMetricsSnapshot } from '../../src/core/records/body/bodyMetrics.ts';
import { getCaloriesOfToday } from '../../src/core/records/daily/dailyStats.ts';
import {
  getDaySteps,
  getRecentHealthMetricSnapshots,
  saveHealthMetricSnapshot,
} from '../../src/core/records/daily/healthMetrics.ts';
import {
  fetchRemoteDailyMetricTrend,
  getDailyMetricTrend,
  getLocalDailyMetricTrend,
} from '../../src/core/records/daily/metricTrend.ts';
import { getVelmoraScore } from '../../src/core/records/daily/scoreLedger.ts';
import {
  getFoodBasketDailySummaries,
  saveFoodBasketSession,
  saveJumpSession,
} from '../../src/core/records/games/gameSessions.ts';
import { getCustomBeverages, saveCustomBeverage } from '../../src/core/records/habits/customBeverages.ts';
import {
  getCalorieGoal,
  getCalorieGoalSurvey,
  saveCalorieGoal,
  saveCalorieGoalSurvey,
} from '../../src/core/records/nutrition/calorieGoal.ts';
import {
  getLocalTodayConsumptionEntries,
  getTodayConsumptionEntries,
  refreshTodayConsumption,
  removeLatestConsumptionEntryByTitle,
  saveConsumptionEntry,
  shareTodayCalories,
} from '../../src/core/records/nutrition/consumptionLog.ts';
import { saveFoodRecord } from '../../src/core/records/nutrition/foods.ts';
import { reconcileLocalUserDataToRemote } from '../../src/core/records/reconciliation.ts';
import { getEmergencySettings, saveEmergencySettings } from '../../src/core/records/safety/emergencySettings.ts';
import {
  getFriendChallengesForUser,
  saveFriendChallenge,
  updateFriendChallenge,
  updateFriendChallengeParticipation,
} from '../../src/core/records/social/friendChallenges.ts';
import { getOrCreateFriendInviteProfile } from '../../src/core/records/social/friendProfile.ts';
import {
  getFriendLinks,
  redeemFriendInviteCode,
  updateFriendLinkStatus,
} from '../../src/core/records/social/friends.ts';
import { saveExitRating, saveStory } from '../../src/core/records/social/stories.ts';
import { aMeal } from '../../src/core/records/testing.ts';
import { getCorporateAccessState, getCurrentUser, getUserInfo } from '../../src/core/session/session.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../src/core/sync/syncQueue.ts';
import { refreshDayFigures } from '../../src/home/homeRefresh.ts';
import { loadScoreCard } from '../../src/home/score/scoreService.ts';
import { phone } from '../../src/phone/index.ts';
import { memoryStore } from '../../src/phone/memoryStore.ts';
import { SCORE_CARD } from '../../src/shared/dayFigure.ts';
import { refreshFriends } from '../../src/social/friends/friendService.ts';
import { befriend } from '../friends/friendships.ts';
import { startServer } from './testServer.ts';

// The app's own store, sending to this server and reading from it: what one side names otherwise than the other shows
// here. A queued write that is refused leaves the phone's queue all the same, so nobody would notice it elsewhere.

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
// The app waits 2.5 s for an answer; this server always gives one, but a busy machine may take longer.
vi.mock(import('../../src/shared/async.ts'), async (original) => ({
  ...(await original()),
  // Hands back the given work and ignores further arguments, so a request without an answer ends
  // only with the test's own timeout. The module's other exports stay real.
  withTimeout: (work) => work,
}));
/**
 * One server serves all tests here, so rows stay from one test to the next. A test that compares
 * whole lists is simplest to keep independent with a member of its own.
 */
const server = await startServer();
const ayse = await server.member({ name: 'Ayşe' });
/**
 * The account gets the time zone of this process, because the feed is later asked for by a day key
 * that is worked out in this process.
 */
const mehmet = await server.member({ name: 'Mehmet', zone: Intl.DateTimeFormat().resolvedOptions().timeZone });

/** What the server did not take. */
const refused: string[] = [];
/**
 * Method and address of each answered request, in the order in which the answers were read. The
 * calls of earlier tests stay in it, so a test that counts must empty it first.
 */
const asked: string[] = [];
/**
 * Taken before the stub is set; looked up later, `fetch` would be the stub calling itself.
 */
const { fetch } = globalThis;
// A response body can be read just once. It is read here as text for the checks, and the app gets
// a new response with the same text and status, but without the server's headers.
vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
  const reply = await fetch(address.replace('https://velmora.test', server.url), init);
  const text = await reply.text();
  asked.push(`${init.method} ${address}`);
  const isNoSurvey = address.includes('/goals/calorie/survey?'); // `success` is false for who has answered none
  // A status of 200 is not enough: an answer whose JSON says `"success":false` counts as refused
  // too. The pattern has no spaces, so it matches JSON as `JSON.stringify` writes it by default.
  if (!reply.ok || (/"success":false/.test(text) && !isNoSurvey))
    refused.push(`${address} ${init.body} ${reply.status} ${text}`);
  return new Response(text, { status: reply.status });
});

/** A phone with nothing on it, on which the member signs in. */
async function aNewPhone({ id, token }: typeof ayse, name = 'Ayşe') {
  // This replaces the phone in use. The store before it is not cleared, so a test that kept the
  // returned store can put it back into `phone.store` and go on with that phone.
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => true };
  const email = `${name}@example.com`;
  // Signing in is done by writing the session's keys, without a login request. The id and token
  // must come from `server.member`, while the name and email are made up here and may differ from
  // those of the account.
  await phone.store.setMany([
    ['user-info', JSON.stringify({ id, email, name })],
    ['user-token', token],
    ['userId', id],
    ['userEmail', email],
    ['userName', name],
  ]);
  return phone.store;
}

// Emptied in place, since the stub above pushes to this very array. A refusal fails a test only
// where the test itself expects `refused` to be empty.
beforeEach(() => void refused.splice(0));

test('a new phone gets back what the old one has sent', async () => {
  const userId = ayse.id;
  await aNewPhone(ayse);
  await saveConsumptionEntry({
    userId,
    kind: 'food',
    title: 'Pilav',
    amountLabel: '350 kcal',
    calories: 350,
    waterGlasses: 0,
  });
  await saveCustomBeverage({ userId, title: 'Ayran', amountLabel: '', calories: 80, emoji: '' });
  await saveBodyMetricsSnapshot(userId, {
    heightCm: '171',
    currentWeight: '72.5',
    targetWeight: '65',
    startWeight: '',
  });
  const now = new Date().toISOString();
  await saveWalkHistoryEntry({ id: 'walk-1', userId, tarih: now, adim: 4200, mesafe: 3.1, sure: 40, createdAt: now });
  // The fraction is deliberate: 71.6 is expected back as 72, whereas the 7.5 hours of sleep below
  // must keep their half.
  await saveHealthMetricSnapshot({ userId, metric: 'heart_rate', value: 71.6, unit: 'bpm', source: 'device' });
  await saveHealthMetricSnapshot({ userId, metric: 'sleep', value: 7.5, unit: 'hours', source: 'health_connect' });
  await saveHealthMetricSnapshot({ userId, metric: 'steps', value: 5200, unit: 'step' });
  await saveCalorieGoal(userId, 1800);
  await saveCalorieGoalSurvey(userId, {
    age: 34,
    sex: 'other',
    heightCm: 171,
    weightKg: 72.5,
    goalMode: 'maintain',
    occupationActivity: 'desk',
    sittingHours: 8,
    workHoursPerDay: 8,
    weeklyExerciseDays: 2,
    averageDailySteps: 6000,
  });
  const contacts = [{ id: 'contact-1', name: 'Ayla', phone: '+905321112233' }];
  const saved = await saveEmergencySettings({ userId, contacts, countdownSeconds: 120, speakerOnCall: true });
  // Checked before the sync further down: these settings have to be on the server when the save
  // returns, not merely in the queue.
  expect(saved.syncStatus).toBe('synced');
  await saveJumpSession(userId, 40);
  await saveFoodBasketSession(userId, { score: 25, correctCount: 5, wrongCount: 1 });
  await saveStory({ userId, userName: 'Ayşe', title: 'Ritmim', story: 'Her gün', rating: 5 });
  await saveExitRating({ userId, rating: 4 });
  const food = { name: 'Yulaf Bar', amount: '1 adet', calories: 186, fat: 6, sugar: 8, protein: 5 };
  await saveFoodRecord({ ...food, barcode: '8690504030012', source: 'member', userId });
  // Everything must be sent before the phone is replaced, because a write still waiting would be
  // missing on the new one. The empty queue shows that none waits, and `refused` at the end shows
  // that none was turned down.
  await syncPendingIfConfigured();
  await reconcileLocalUserDataToRemote(userId);
  expect(await getSyncQueue()).toEqual([]);

  // Read in the same way on both phones. Several lists are cut down to the fields the member
  // entered, so that the comparison does not hang on others. Sleep is looked up by today's key,
  // steps are the last entry of their trend.
  const readAll = async () => {
    await refreshTodayConsumption(userId);
    const [body, goal, survey] = [
      await getBodyMetrics(userId),
      await getCalorieGoal(userId),
      await getCalorieGoalSurvey(userId),
    ];
    const trend = await getDailyMetricTrend(userId, 'sleep');
    return {
      meals: (await getTodayConsumptionEntries(userId)).map(({ title }) => title),
      drinks: await getCustomBeverages(userId),
      body,
      walks: (await getWalkHistoryForUser(userId)).map(({ id, adim, mesafe, sure }) => ({ id, adim, mesafe, sure })),
      heartRates: (await getRecentHealthMetricSnapshots(userId, 'heart_rate')).map(({ value }) => value),
      sleep: trend.find(({ dayKey }) => dayKey === getBusinessDayKey())?.value,
      steps: (await getDailyMetricTrend(userId, 'steps')).at(-1)?.value,
      goal: { value: goal.value, source: goal.source },
      survey,
      emergency: (await getEmergencySettings(userId))?.contacts,
      basket: (await getFoodBasketDailySummaries(userId)).map(({ totalScore, sessionCount }) => [
        totalScore,
        sessionCount,
      ]),
    };
  };
  const before = await readAll();
  // Two phones that both show nothing would be equal as well, so the first reading is held against
  // known values. The basket's `[25, 1]` is a total score of 25 from one session.
  expect(before).toMatchObject({ meals: ['Pilav'], heartRates: [72], sleep: 7.5, steps: 5200, basket: [[25, 1]] });
  await aNewPhone(ayse);
  expect(await readAll()).toEqual(before);
  expect(refused).toEqual([]);
});

test('after a backup was restored, the emergency contacts saved last come back from the phones', async () => {
  const member = await server.member();
  const userId = member.id;
  // The settings are read before the sync, so the result is what this phone shows on being opened.
  // The sync then sends what is waiting, which lets a call on one phone change the outcome of the
  // next call on the other.
  const contactsOn = async (store: typeof phone.store) => {
    phone.store = store;
    const settings = await getEmergencySettings(userId);
    await syncPendingIfConfigured();
    return settings?.contacts[0]?.phone;
  };
  const saveOn = async (store: typeof phone.store, number: string) => {
    phone.store = store;
    const contacts = [{ phone: number }];
    await saveEmergencySettings({ userId, contacts, countdownSeconds: 120, speakerOnCall: true });
  };
  const [first, second] = [await aNewPhone(member), await aNewPhone(member)];
  // This only builds the query. It runs at `execute` below, after the first save, so the backup
  // holds number '1'.
  const rows = server.db.selectFrom('records').selectAll().where('owner', '=', userId);
  await saveOn(first, '1');
  const backup = (await rows.execute()).map((row) => ({ ...row, owner: userId }));
  // The rows are deleted first, so that nothing newer than the backup remains and the inserted
  // rows cannot collide with present ones.
  const restore = async () => {
    await server.db.deleteFrom('records').where('owner', '=', userId).execute();
    await server.db.insertInto('records').values(backup).execute();
  };
  await saveOn(first, '2');
  expect(await contactsOn(second)).toBe('2');
  await saveOn(first, '3');

  await restore();
  // The server is back at '1', yet the second phone keeps its newer '2' and the first its '3'. The
  // second never saved '3', so its last reading proves that the first has sent it to the server
  // again.
  expect(await contactsOn(second)).toBe('2');
  expect(await contactsOn(first)).toBe('3');
  expect(await contactsOn(second)).toBe('3');

  await restore();
  // One millisecond after the restored row, and so before '3' was saved. The number '4' is newer
  // than what the server holds but older by its time than what both phones hold, and they must
  // take it all the same. Without a backed-up row the date is invalid and `toISOString` throws.
  const bySlowClock = new Date(Date.parse(backup[0]?.changedAt ?? '') + 1).toISOString();
  await member.post('/endpoints/emergency_settings.php?action=save', {
    contacts: [{ phone: '4' }],
    updatedAt: bySlowClock,
  });
  expect(await contactsOn(first)).toBe('4');
  expect(await contactsOn(second)).toBe('4');
});

test('two phones become friends, challenge each other and read what the other did', async () => {
  const identity = ({ id }: typeof ayse, userName: string) => ({ userId: id, userName, country: 'Turkey' });
  // The phone has to be signed in as the member who acts, so each change of person below begins
  // with a new phone.
  await aNewPhone(ayse);
  const { inviteCode } = await getOrCreateFriendInviteProfile(identity(ayse, 'Ayşe'));
  await createSocialEvent({ eventType: 'walk_started', action: 'yuruyuse basladi', points: 12, referenceKey: 'walk' });

  await aNewPhone(mehmet, 'Mehmet');
  expect(await redeemFriendInviteCode({ ...identity(mehmet, 'Mehmet'), inviteCode })).toMatchObject({
    ok: true,
    friend: { friendName: 'Ayşe', friendUserId: ayse.id },
  });
  const challenge = await saveFriendChallenge({
    creatorUserId: mehmet.id,
    creatorName: 'Mehmet',
    title: 'Sabah koşusu',
    activityType: 'Kosu',
    startAt: '2026-03-25T09:00:00.000Z',
    endAt: '2026-03-25T10:00:00.000Z',
    participants: [{ userId: ayse.id, userName: 'Ayşe' }],
  });
  const change = { challengeId: challenge.id, editorUserId: mehmet.id, activityType: '', startAt: '', endAt: '' };
  await updateFriendChallenge({ ...change, title: 'Akşam koşusu' });
  // The title was changed on this phone, so it is sent before the phone is replaced; the other
  // member can read it only from the server.
  await syncPendingIfConfigured();
  // The walk was recorded before the two became friends and is still expected in the friend's
  // feed. The item goes on to the app's functions just as the server sent it.
  const feed = (await mehmet.get(`/endpoints/feed.php?day_key=${getBusinessDayKey()}`)).body.feed;
  const walk = feed.find(({ event_type }: { event_type: string }) => event_type === 'walk_started');
  expect(await likeSocialFeedItem(walk)).toMatchObject({ begeni: 1, liked_by_me: true });
  expect(await commentOnSocialFeedItem(walk, 'Bravo')).toMatchObject({ yorum_sayisi: 1 });

  await aNewPhone(ayse);
  expect(await getFriendChallengesForUser(ayse.id)).toMatchObject([{ id: challenge.id, title: 'Akşam koşusu' }]);
  await updateFriendChallengeParticipation({ challengeId: challenge.id, userId: ayse.id, status: 'joined' });
  await syncPendingIfConfigured();

  // Reads the challenge as its creator sees it, so his phone must be in use when this is called.
  const answers = async () => (await getFriendChallengesForUser(mehmet.id))[0]?.participants.map((one) => one.status);
  await aNewPhone(mehmet, 'Mehmet');
  // The challenge was saved with one invited participant, but two answers come back: the creator
  // is listed as well and is still 'pending', while the friend has 'joined'.
  expect(await answers()).toEqual(['pending', 'joined']);

  await aNewPhone(ayse);
  expect(await getFriendLinks(ayse.id)).toMatchObject([{ friendUserId: mehmet.id, status: 'active' }]);
  await updateFriendLinkStatus({ userId: ayse.id, friendUserId: mehmet.id, status: 'suspended' });
  await syncPendingIfConfigured();

  await aNewPhone(mehmet, 'Mehmet');
  expect(await getFriendLinks(mehmet.id)).toMatchObject([{ friendUserId: ayse.id, status: 'suspended' }]);
  // Suspending the friendship takes the friend out of the challenge. The one answer left is the
  // creator's own.
  expect(await answers()).toEqual(['pending']);
  expect(refused).toEqual([]);
});

test('steps and score are the highest of the day’s sources, on the phone, on the server and the day after', async () => {
  const member = await server.member();
  const userId = member.id;
  await aNewPhone(member);
  const yesterday = new Date();
  yesterday.setDate(yesterday.getDate() - 1);
  // The entry without a time is recorded as of now, so the same values are saved once for
  // yesterday and once for today.
  for (const recordedAt of [yesterday.toISOString(), undefined]) {
    // Within a source the later value replaces the earlier, even a higher one: the watch ends at
    // 8000, not 9000. Between sources the highest counts and nothing is added up: 8000 against
    // 2000 gives 8000, and 300 against 25 gives 300.
    for (const [metric, value, source] of [
      ['steps', 9000, 'watch'],
      ['steps', 8000, 'watch'],
      ['steps', 2000, 'walk_tracking'],
      ['score', 300, 'daily_task'],
      ['score', 25, 'walk_tracking'],
    ] as const) {
      await saveHealthMetricSnapshot({ userId, metric, value, unit: '', source, recordedAt });
      // Synced after each value, so that the server receives 9000 and 8000 as separate writes and
      // has to settle on the later one itself.
      await syncPendingIfConfigured();
    }
  }
  // The phone's own trend and the server's must agree, each with one entry for each of the two
  // days.
  for (const read of [getLocalDailyMetricTrend, fetchRemoteDailyMetricTrend]) {
    expect(await read(userId, 'steps', 2)).toMatchObject([{ value: 8000 }, { value: 8000 }]);
    expect(await read(userId, 'score', 2)).toMatchObject([{ value: 300 }, { value: 300 }]);
  }
  expect(await getDaySteps(userId)).toBe(8000);
});

test('the score card’s total of a past day is the same on every phone, and the ledger keeps the points that were earned', async () => {
  const member = await server.member();
  const userId = member.id;
  const first = await aNewPhone(member);
  const [yesterday, dayBefore] = [1, 2].map((days) => {
    const date = new Date();
    date.setDate(date.getDate() - days);
    return date.toISOString();
  });
  // The card's value is the day's total whatever other sources say, and the last one saved counts,
  // not the highest: -668 replaces 20 and stands beside 300. The zero for the day before is a real
  // total too, although 35 points were earned then.
  for (const [recordedAt, source, value] of [
    [dayBefore, 'walk_tracking', 35],
    [dayBefore, SCORE_CARD, 0],
    [yesterday, SCORE_CARD, 20],
    [yesterday, 'daily_task', 300],
    [yesterday, SCORE_CARD, -668],
  ] as const) {
    await saveHealthMetricSnapshot({ userId, metric: 'score', value, unit: '', source, recordedAt });
  }
  await syncPendingIfConfigured();
  // The whole array is built before the loop starts, so the new phone is in use by then and the
  // first has to be put back explicitly.
  for (const store of [first, await aNewPhone(member)]) {
    phone.store = store;
    await refreshDayFigures(userId);
    const { pastTotals } = await loadScoreCard(await getCurrentUser());
    // A day without a total would give `undefined` here, so the expected 0 proves that a zero is
    // stored and read as a value.
    expect([dayBefore, yesterday].map((time) => pastTotals.get(getBusinessDayKey(time)))).toEqual([0, -668]);
    // The ledger adds up what was earned, 35 + 300 = 335, and leaves out the values saved under
    // `SCORE_CARD`.
    expect(await getVelmoraScore(userId)).toMatchObject({ weekly: 335, monthly: 335 });
  }
});

test('a removed meal leaves the second phone’s list and calories, and a late save does not bring it back', async () => {
  const member = await server.member();
  const userId = member.id;
  const first = await aNewPhone(member);
  await saveConsumptionEntry(aMeal({ userId, title: 'Pilav', calories: 1653 }));
  // The first entry of the result is kept, to be posted once more after the removal.
  const [simit] = await saveConsumptionEntry(aMeal({ userId, title: 'Simit', calories: 210 }));
  await syncPendingIfConfigured();
  const second = await aNewPhone(member);
  // 1653 + 210 = 1863. The second phone has fetched both meals, so it holds the one that is about
  // to be removed.
  expect((await refreshDayFigures(userId)).calories).toBe(1863);

  phone.store = first;
  await removeLatestConsumptionEntryByTitle(userId, 'Simit');
  await shareTodayCalories(userId);
  await syncPendingIfConfigured();
  // Comes after the removal has been synced, like a request that was held up on its way. The
  // server has to remember the removal, or this save would store the meal as a new one.
  await member.post('/endpoints/consumption.php?action=save', simit);

  // Three different cases: a phone that still holds the removed meal, the one that removed it, and
  // one that has never seen it. Each refreshes first, because the meals are then read from the
  // phone alone.
  for (const store of [second, first, await aNewPhone(member)]) {
    phone.store = store;
    await refreshDayFigures(userId);
    expect(await getCaloriesOfToday(userId)).toBe(1653);
    expect(await getLocalTodayConsumptionEntries(userId)).toMatchObject([{ title: 'Pilav' }]);
  }
  expect(refused).toEqual([]);
});

test('a new name and avatar reach the other phone, whose older ones do not come back', async () => {
  const member = await server.member({ name: 'Ece', avatar: 'avatar_yogi', avatarEmoji: '🧘' });
  const first = await aNewPhone(member, 'Ece');
  // Loads the old name and avatar onto the first phone, so that it has something outdated to send
  // later.
  await refreshProfile(member.id);
  await aNewPhone(member, 'Ece');
  await saveProfileAvatar(member.id, 'avatar_swimmer', '🏊');
  await saveUserName(await readAccount(), 'Ece Kaya');
  await syncPendingIfConfigured();
  const nameOnServer = async () => (await member.get('/get_user_data.php')).body.name;
  // The new name may arrive after `saveUserName` has returned, so the server is asked repeatedly.
  // Going on too early could let the first phone fetch the old name.
  await expect.poll(nameOnServer).toBe('Ece Kaya');

  phone.store = first;
  await refreshFriends(await getUserInfo()); // sends the old avatar along
  // Has to follow the call above: had the server accepted the old avatar, this refresh would bring
  // it back and the checks below would fail.
  await refreshProfile(member.id);
  expect((await getUserInfo()).name).toBe('Ece Kaya');
  expect((await readAccount()).avatar.id).toBe('avatar_swimmer');
  expect((await getLocalProfile()).avatarEmoji).toBe('🏊');
});

test('whoever registers a company while signed in is its manager at once, and on the other phone', async () => {
  await textsReady();
  const email = 'ece@firma.example';
  const member = await server.member({ email, emailProvenAt: new Date().toISOString() });
  // Made before the registration and kept aside, so its stored session knows nothing of the
  // company. The phone made next is the one that registers.
  const second = await aNewPhone(member);
  await aNewPhone(member);
  const { id } = await registerCompany({
    ...{ sirket_adi: 'Deneme', vergi_no: '', adres: 'Sokak 1', calisan_sayisi: '25' },
    ...{ yetkili_ad_soyad: 'Ece', yetkili_email: email, yetkili_telefon: '+90 212 000 00 00' },
  });
  const manager = { id: member.id, userType: 'corporate_manager', sirketId: id };
  // No refresh comes before this check: the registration itself must have updated the session on
  // this phone. The other phone learns of it by refreshing its profile.
  expect(await getUserInfo()).toMatchObject(manager);
  phone.store = second;
  await refreshProfile(member.id);
  expect(await getUserInfo()).toMatchObject(manager);
});

test('who leaves a company has left it on the other phone too', async () => {
  const employment = { companyId: '1', companyRole: 'employee' as const };
  const member = await server.member(employment);
  const second = await aNewPhone(member);
  // The second phone must have stored the employment before it ends; otherwise the final check
  // would pass without anything having been withdrawn.
  await refreshProfile(member.id);
  expect(await getCorporateAccessState()).toMatchObject({ isAllowed: true, corporateId: '1' });
  await aNewPhone(member);
  expect(await leaveCompany()).toMatchObject({ done: true });
  // `phone.store` is read while the array is built, so it still means the phone that left the
  // company.
  for (const store of [phone.store, second]) {
    phone.store = store;
    await refreshProfile(member.id);
    expect(await getCorporateAccessState()).toMatchObject({ isAllowed: false, corporateId: null });
  }
});

test('the server’s word on a friend wins, unless a change of the status waits', async () => {
  const [member, friend] = [await server.member(), await server.member()];
  await befriend(server.db, member.id, friend.id);
  // Posts straight to the server as the friend, so the member's phone hears of the change only
  // when it next reads its links.
  const setByFriend = (status: string) =>
    friend.post('/endpoints/friend_link.php?action=status', { friendUserId: member.id, status });
  const statuses = async () => (await getFriendLinks(member.id)).map(({ status }) => status);
  await aNewPhone(member);
  expect(await statuses()).toEqual(['active']);
  await setByFriend('deleted');
  // A friendship that the friend ended stays in the list with the status 'deleted'; it does not
  // vanish from it.
  expect(await statuses()).toEqual(['deleted']);
  await setByFriend('active');

  // This is the recording stub from the top, not the real `fetch`. Failed status calls are
  // answered before they reach it, so they do not show up in `refused`, while other requests still
  // pass through.
  const online = globalThis.fetch;
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    address.includes('action=status') ? new Response('', { status: 500 }) : online(address, init),
  );
  await updateFriendLinkStatus({ userId: member.id, friendUserId: friend.id, status: 'suspended' });
  // The server says 'active' at this point, since the friend has just set that. The phone's own
  // change could not be sent, and as long as it waits it takes precedence.
  expect(await statuses()).toEqual(['suspended']);
  vi.stubGlobal('fetch', online);
  // With the connection back, the answer must not fall back to 'active' while the waiting change
  // is being delivered.
  expect(await statuses()).toEqual(['suspended']);

  // Once the friend's account is gone, the phone has to drop the link it stored, unlike one that
  // was merely marked 'deleted'.
  await server.db.deleteFrom('accounts').where('id', '=', friend.id).execute();
  expect(await statuses()).toEqual([]);
  expect(refused).toEqual([]);
});

test('opening home resends nothing that the server has, and fetches the walks only when they have changed', async () => {
  const member = await server.member();
  const userId = member.id;
  const walk = { id: 'a', userId, tarih: new Date().toISOString(), adim: 900, mesafe: 1, sure: 12 };
  // Counts what one opening costs: each POST, plus each request for a list by any method. `asked`
  // is emptied in place, because the stub keeps pushing to the same array.
  const openHome = async () => {
    asked.length = 0;
    await reconcileLocalUserDataToRemote(userId);
    return asked.filter((call) => /^POST|action=list/.test(call)).length;
  };
  await aNewPhone(member);
  // A time far ahead, as a wrong clock would give. A record that looks newer than everything must
  // still not be sent again at each opening.
  await saveBodyMetricsSnapshot(userId, { currentWeight: '80' }, '2099-01-01T00:00:00.000Z');
  await saveCalorieGoalSurvey(userId, { age: 34, heightCm: 171, weightKg: 80 } as never);
  await saveWalkHistoryEntry(walk);
  // Not counted, as this opening may still have something to send or fetch. From the next one on,
  // nothing may be left to do.
  await openHome();
  expect(await openHome()).toBe(0);

  await aNewPhone(member);
  // Fills the new phone from the server. What has just been fetched must not be taken for a change
  // of its own and sent back.
  await Promise.all([getBodyMetrics(userId), getCalorieGoalSurvey(userId), getWalkHistoryForUser(userId)]);
  expect(await openHome()).toBe(0);
  // Saved past the phone, as if by another one. The next opening may make one counted request, and
  // the phone then holds both walks, 'a' and 'b'.
  await member.post('/endpoints/walk_history.php?action=save', { ...walk, id: 'b' });
  expect(await openHome()).toBe(1);
  expect(await getLocalWalkHistoryForUser(userId)).toHaveLength(2);
});
