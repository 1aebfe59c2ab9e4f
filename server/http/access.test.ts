import { expect, test } from 'vitest';
import { accountCalls } from '../accounts/accountCalls.ts';
import { allCalls } from '../app.ts';
import { companyCalls } from '../companies/companyCalls.ts';
import type { OwnedTable } from '../db/schema.ts';
import { donationCalls } from '../donations/donationCalls.ts';
import { feedCalls } from '../feed/feedCalls.ts';
import { figureCalls } from '../figures/figureCalls.ts';
import { aiCalls } from '../foods/aiCalls.ts';
import { foodCalls } from '../foods/catalogue.ts';
import { challengeCalls } from '../friends/challenges.ts';
import { friendCalls } from '../friends/friendCalls.ts';
import { befriend } from '../friends/friendships.ts';
import { outsideCalls } from '../outside/outsideCalls.ts';
import { alarmCalls } from '../push/alarms.ts';
import { pushCalls } from '../push/pushCalls.ts';
import { recordCalls } from '../records/recordCalls.ts';
import { scoreCalls } from '../score/points.ts';
import { startServer } from '../testing/testServer.ts';
import type { Call } from './calls.ts';

const server = await startServer();
const ayse = await server.member({ name: 'Ayşe', friendCode: '806765' });
const mehmet = await server.member({ name: 'Mehmet' });
const stranger = await server.member({ name: 'Can' });
const reader = await server.member({ name: 'Ece' });
const nobody = server.phone();
await befriend(server.db, ayse.id, mehmet.id);

const now = new Date().toISOString();
const later = new Date(Date.now() + 3_600_000).toISOString();
const today = now.slice(0, 10);
const likedEntry = { feedType: 'activity', feedId: `${ayse.id}:walk` };
const night = { avgDb: 1, peakDb: 1, snoreCount: 1, totalSnoreMinutes: 1, sleepScore: 1, updatedAt: now };
const figures = { stageCount: 1, cycleCount: 1, awakeMinutes: 1, lightMinutes: 1, deepMinutes: 1, remMinutes: 1 };
const nutrients = { calories: 1, fat: 1, sugar: 1, protein: 1 };

/** What Ayşe sends, with `me` for her id. Whatever a call can be told to change, somebody else's phone tells it here. */
const writes: Record<string, (me: string) => object> = {
  '/endpoints/consumption.php?action=save': () => ({
    id: 'meal',
    kind: 'food',
    title: 'Pilav',
    amountLabel: '1',
    calories: 1,
    waterGlasses: 0,
    createdAt: now,
  }),
  '/endpoints/consumption.php?action=remove': () => ({ id: 'snack', createdAt: now }),
  '/endpoints/custom_beverage.php?action=save': () => ({
    id: 'drink',
    title: 'Ayran',
    amountLabel: '1',
    emoji: '🥛',
    calories: 1,
    createdAt: now,
    updatedAt: now,
  }),
  '/endpoints/body_metrics.php?action=save': () => ({ recordedAt: now, heightCm: 170, currentWeight: 70 }),
  '/endpoints/walk_history.php?action=save': () => ({ id: 'walk', tarih: now, adim: 1, mesafe: 1, sure: 1 }),
  '/endpoints/sleep_session.php?action=save': () => ({
    ...night,
    id: 'night',
    startedAt: now,
    endedAt: now,
    thresholdDb: 60,
    totalDurationMinutes: 1,
    segments: [],
    createdAt: now,
  }),
  '/endpoints/sleep_day_history.php?action=save': () => ({
    ...night,
    ...figures,
    dayKey: today,
    sourceUpdatedAt: 1,
    durationMinutes: 1,
    sleepHours: 1,
    sleepSessionCount: 1,
    createdAt: now,
  }),
  '/goals/calorie': () => ({ value: 1800, dayKey: today, updatedAt: now }),
  '/goals/calorie/survey': () => ({
    age: 30,
    heightCm: 170,
    weightKg: 70,
    sex: 'other',
    goalMode: 'lose',
    occupationActivity: 'desk',
    sittingHours: 8,
    workHoursPerDay: 8,
    weeklyExerciseDays: 1,
    averageDailySteps: 1,
    updatedAt: now,
  }),
  '/endpoints/ruhhali_kaydet.php': () => ({ mood: 'harika', date: today }),
  '/endpoints/water_race.php?action=save': () => ({
    dayKey: today,
    totalGlasses: 1,
    bestMinuteGlasses: 1,
    lastRoundGlasses: 1,
    roundCount: 1,
    updatedAt: now,
  }),
  '/endpoints/jump_session.php?action=create': () => ({ id: 'jump', jumps: 1, score: 1, createdAt: now }),
  '/endpoints/food_basket_session.php?action=create': () => ({
    id: 'basket',
    score: 1,
    reward: 1,
    correctCount: 1,
    wrongCount: 1,
    createdAt: now,
  }),
  '/endpoints/SaglikliGidaQuiz.php?action=quiz_sonucu_kaydet': (me) => ({
    oturumId: 'quiz',
    kullaniciId: me,
    soruIdListesi: [],
    baslamaTarihi: now,
    bitisTarihi: now,
    toplamSoru: 1,
    dogruSayisi: 1,
    yanlisSayisi: 0,
    kazanilanPuan: 1,
    cevaplar: [],
  }),
  '/endpoints/SaglikliGidaQuiz.php?action=kullanici_ozeti_getir': (me) => ({ kullaniciId: me }),
  '/endpoints/story.php?action=create': () => ({ id: 'story', title: 'a', story: 'b', rating: 5, createdAt: now }),
  '/endpoints/exit_rating.php?action=create': () => ({ id: 'rating', rating: 5, createdAt: now }),
  '/endpoints/emergency_settings.php?action=save': () => ({
    contacts: [{ id: 'contact-1', name: 'Ayla', phone: '112' }],
    updatedAt: now,
  }),
  '/emergency': () => ({ zaman: 1, ivme: 30, aciklama: 'x' }),
  '/endpoints/health_metric.php?action=upsert': () => ({
    id: 'steps',
    metric: 'steps',
    value: 1,
    unit: 'step',
    source: 'device_steps',
    recordedAt: now,
  }),
  '/profile/avatar': () => ({ avatar: 'avatar_yogi', avatarEmoji: '🧘' }),
  '/saveScore.php': () => ({ points: 1, lifetime: 1 }),
  '/endpoints/friend_profile.php?action=upsert': () => ({ avatarEmoji: '🏃', country: 'Turkey', inviteCode: '806765' }),
  '/endpoints/friend_link.php?action=redeem': () => ({ inviteCode: '999999' }),
  '/endpoints/friend_link.php?action=create': (me) => ({
    forward: { userId: me, friendUserId: ayse.id, sourceCode: '999999', status: 'active' },
  }),
  '/endpoints/friend_link.php?action=status': () => ({ friendUserId: mehmet.id, status: 'active' }),
  '/endpoints/friend_challenge.php?action=create': (me) => ({
    id: 'challenge',
    creatorUserId: me,
    title: 'Koşu',
    activityType: 'Kosu',
    startAt: now,
    endAt: later,
    participants: [ayse, mehmet].map(({ id }) => ({ userId: id, status: 'pending' })),
    createdAt: now,
  }),
  '/endpoints/friend_challenge.php?action=update': (me) => ({ challengeId: 'challenge', editorUserId: me, title: me }),
  '/endpoints/friend_challenge.php?action=respond': () => ({
    challengeId: 'challenge',
    status: 'declined',
    respondedAt: later,
  }),
  '/endpoints/social_event.php?action=create': () => ({
    eventType: 'walk_started',
    action: 'a',
    points: 1,
    referenceKey: 'walk',
    createdAt: now,
  }),
  '/endpoints/sosyal_paylas.php': () => ({ platform: 'x', action: 'a', referenceKey: 'share', createdAt: now }),
  '/endpoints/feed_like.php?action=create': () => likedEntry,
  '/endpoints/feed_comment.php?action=create': () => ({ ...likedEntry, comment: 'Bravo' }),
  '/endpoints/food_catalog.php?action=upsert': () => ({ barcode: '123456789', name: 'a', amount: '1', ...nutrients }),
};

const query = `day_key=${today}&metric=steps&days=7&hours=24`;
const calls: Call[] = [
  ...recordCalls,
  ...figureCalls,
  ...scoreCalls,
  ...friendCalls,
  ...challengeCalls,
  ...feedCalls,
  ...foodCalls,
];
/** Who may ask these, the tests of their own areas check. */
const checkedElsewhere: Call[] = [
  ...accountCalls,
  ...companyCalls,
  ...pushCalls,
  ...alarmCalls,
  ...aiCalls,
  ...donationCalls,
];
const paths = (method: string) =>
  calls.map(({ name }) => name.split(' ')).flatMap(([verb, path = '']) => (verb === method ? [path] : []));

/** Not the foods: they stay when their contributor goes. */
const tables: Record<Exclude<OwnedTable, 'foods'> | 'accounts' | 'friendLinks', true> = {
  accounts: true,
  challengers: true,
  challenges: true,
  feedComments: true,
  feedLikes: true,
  friendLinks: true,
  points: true,
  pushTokens: true,
  readings: true,
  records: true,
};

/** Every stored row that names Ayşe, wherever it is. */
async function everythingOfAyse() {
  const found: string[] = [];
  for (const table of Object.keys(tables) as (keyof typeof tables)[]) {
    const rows = await server.db.selectFrom(table).selectAll().execute();
    found.push(...rows.map((row) => `${table} ${JSON.stringify(row)}`).filter((row) => row.includes(`"${ayse.id}"`)));
  }
  return found.sort();
}

for (const [path, body] of Object.entries(writes)) {
  await ayse.post(path, { userId: ayse.id, ...body(ayse.id) });
}

test('every call of signed-in users is checked', () => {
  const known = [...calls, ...checkedElsewhere];
  const missing = allCalls.filter((call) => call.session === 'user' && !known.includes(call));
  expect(
    missing.map(({ name }) => name),
    'add the list of each to `calls`',
  ).toEqual([]);
  expect(Object.keys(writes).sort(), 'add to `writes` what a phone sends').toEqual(paths('POST').sort());
});

test.each(Object.entries(writes))('a stranger changes nothing of a member by %s', async (path, body) => {
  const before = await everythingOfAyse();
  expect(before.length).toBeGreaterThan(20);
  for (const user of [ayse.id, stranger.id]) {
    await stranger.post(path, { userId: user, ...body(user) });
    await stranger.post(path, { userId: stranger.id, ...body(ayse.id) });
    await stranger.post(path, { user_id: user, ...body(user) });
    await nobody.post(path, { userId: user, ...body(user) });
  }
  expect(await everythingOfAyse()).toEqual(before);
});

const address = (path: string, user: string) => `${path}${path.includes('?') ? '&' : '?'}${query}&user_id=${user}`;

test.each(paths('GET'))('a stranger reads nothing of a member by %s', async (path) => {
  if (path.includes('food_catalog')) return; // the catalogue is everybody's, and tells nobody's name
  const ask = (user: string) => reader.get(address(path, user));
  expect(await ask(ayse.id)).toMatchObject({ status: 403, body: { success: false } });
  const own = await ask(reader.id);
  expect(own.status).toBe(200);
  expect(JSON.stringify(own.body)).not.toMatch(new RegExp(`"${ayse.id}"|Ayşe|Ayla`));
});

/** Outside services know no members. */
const open = allCalls.filter((call) => call.session === 'none' && !outsideCalls.includes(call));

test.each(open.flatMap(({ name }) => (name.startsWith('GET ') ? [name.slice(4)] : [])))(
  'without a session %s tells the same whoever is named',
  async (path) => {
    expect(await nobody.get(address(path, ayse.id))).toEqual(await nobody.get(address(path, reader.id)));
  },
);

test('with an account goes all that names it', async () => {
  await server.db.deleteFrom('accounts').where('id', '=', ayse.id).execute();
  expect(await everythingOfAyse()).toEqual([]);
});
