import { aNight } from '../src/core/records/sleep/testing.ts';
import { expect, type JourneyServer } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { atNoon } from './screens.ts';
import { createMember, type Member } from './servicePage.ts';

// One person's records on two phones and the server: entered on both, offline and online in turn, each ends up
// everywhere, once.

const now = () => new Date().toISOString();

function aQuiz(id: string, kullaniciId: string, right: number) {
  const counts = { toplamSoru: 20, dogruSayisi: right, yanlisSayisi: 20 - right, kazanilanPuan: right * 5 };
  const times = { baslamaTarihi: now(), bitisTarihi: now() };
  const sonuc = { ...counts, basariOrani: right * 5, mesaj: '' };
  return { id, kullaniciId, soruIdListesi: ['soru-1'], ...times, ...counts, tamamlandiMi: true, cevaplar: [], sonuc };
}

/** What somebody does on a phone in the course of a day. */
const on = ({ call }: Phone, { id, name }: Member) => ({
  async eat(title: string, calories: number) {
    const meal = { userId: id, kind: 'food' as const, title, calories, waterGlasses: 0 };
    await call('saveConsumptionEntry', { ...meal, amountLabel: `${calories} kcal` });
    await call('shareTodayCalories', id);
  },
  walk: (walk: string, adim: number) =>
    call('saveWalkHistoryEntry', { id: walk, userId: id, tarih: now(), adim, mesafe: adim / 1500, sure: 30 }),
  async weigh(figures: { heightCm?: string; currentWeight?: string; targetWeight?: string }) {
    await call('saveBodyMetricsSnapshot', id, { ...(await call('getCachedBodyMetrics', id)), ...figures });
  },
  aimAt: (calories: number) => call('saveCalorieGoal', id, calories),
  sleep: (start: string, minutes: number) => call('saveSleepSession', aNight(start, minutes, { userId: id })),
  async play(jumps: number, basket: number, right: number) {
    await call('saveJumpSession', id, jumps);
    await call('saveFoodBasketSession', id, { score: basket, correctCount: 8, wrongCount: 1 });
    await call('saveQuizSession', aQuiz(`quiz-${right}`, id, right));
  },
  drink: (glasses: number) => call('changeWaterGlasses', id, glasses),
  addDrink: (title: string, calories: number) => call('saveCustomBeverage', { userId: id, title, calories }),
  trust: (phone: string) =>
    call('saveEmergencySettings', { userId: id, contacts: [{ phone }], countdownSeconds: 120, speakerOnCall: true }),
  challenge: (title: string) =>
    call('saveFriendChallenge', {
      creatorUserId: id,
      creatorName: name,
      title,
      activityType: 'Yuruyus',
      startAt: '2026-03-01T00:00:00.000Z',
      endAt: '2036-03-01T00:00:00.000Z',
      participants: [],
    }),
  rename: (challengeId: string, title: string) =>
    call('updateFriendChallenge', { challengeId, editorUserId: id, title, activityType: '', startAt: '', endAt: '' }),
  join: (challengeId: string) =>
    call('updateFriendChallengeParticipation', { challengeId, userId: id, status: 'joined' }),
});

/** What the home screen and the others do when they come to the front. */
async function catchUp({ call }: Phone, { id }: Member) {
  await call('refreshLatestWalk', id);
  await call('refreshDayFigures', id);
  await call('refreshTodayConsumption', id);
  for (const read of [
    'getBodyMetrics',
    'getCalorieGoal',
    'getCustomBeverages',
    'getFriendChallengesForUser',
    'refreshSleep',
    'refreshGameRounds',
    'kullaniciQuizOzetiniGetir',
  ] as const) {
    await call(read, id);
  }
  await call('syncPendingIfConfigured');
}

interface Records {
  meals: string[];
  calories: number;
  walks: string[];
  steps: number;
  /** Minutes. */
  nights: number[];
  jumps: number[];
  baskets: number[];
  /** Right answers. */
  quizzes: number[];
  height: number;
  target: number | null;
  weights: number[];
  goal: number;
  glasses: number;
  drinks: string[];
  contacts: string[];
  challenges: string[];
}

type Rows<Row> = Row[] | undefined;
const list = <Row>(rows: Rows<Row>, text: (row: Row) => string) => (rows ?? []).map(text).sort();
const aMeal = (meal: { title: string; calories: number }) => `${meal.title} ${meal.calories}`;
const figures = <Name extends string>(name: Name, rows: readonly Record<Name, number>[]) =>
  rows.map((row) => row[name]).sort((a, b) => a - b);
const aContact = (contact: { phone: string }) => contact.phone;
const aChallenge = (one: { title: string; participants: { status: string }[] }) =>
  `${one.title} ${one.participants.map(({ status }) => status)}`;

async function onPhone({ call }: Phone, { id }: Member): Promise<Records> {
  const body = await call('getCachedBodyMetrics', id);
  const day = await call('readDayFigures', id);
  return {
    meals: list(
      (await call('getLocalTodayConsumptionSummary', id)).entries.filter(({ kind }) => kind === 'food'),
      aMeal,
    ),
    calories: day.calories,
    walks: list(await call('getWalkHistoryEntries'), (walk) => walk.id),
    steps: day.steps,
    nights: figures('totalDurationMinutes', await call('getLocalSleepSessions', id)),
    jumps: figures('jumps', await call('getJumpSessions')),
    baskets: figures('score', await call('getFoodBasketSessions')),
    quizzes: figures('dogruSayisi', await call('quizOturumlariniGetir', id)),
    height: Number(body.heightCm),
    target: Number(body.targetWeight) || null,
    weights: body.history.map(({ weight }) => weight),
    goal: (await call('getCalorieGoal', id)).value,
    glasses: day.water,
    drinks: list(await call('getCustomBeverages', id), aMeal),
    contacts: list((await call('getEmergencySettings', id))?.contacts, aContact).filter(Boolean),
    challenges: list(await call('getFriendChallengesForUser', id), aChallenge),
  };
}

async function onServer({ url }: JourneyServer, { token }: Phone): Promise<Records> {
  const zone = atNoon.timezoneId;
  const headers = { Authorization: `Bearer ${token}`, 'X-Time-Zone': zone };
  const get = async (path: string) => (await fetch(url + path, { headers })).json();
  const today = new Date().toLocaleDateString('sv', { timeZone: zone });
  const { data: body } = await get('/endpoints/body_metrics.php');
  return {
    meals: list((await get(`/endpoints/consumption.php?action=list&day_key=${today}`)).entries, aMeal),
    calories: (await get('/endpoints/kalori_bugun.php')).gunluk_alinan,
    walks: list((await get('/endpoints/walk_history.php?action=list')).entries, (walk: { id: string }) => walk.id),
    steps: (await get('/get_daily_stats.php')).adim,
    nights: figures('totalDurationMinutes', (await get('/endpoints/sleep_session.php?action=list')).entries),
    jumps: figures('jumps', (await get('/endpoints/jump_session.php?action=list')).entries),
    baskets: figures('score', (await get('/endpoints/food_basket_session.php?action=list')).sessions),
    quizzes: figures('dogruSayisi', (await get('/endpoints/SaglikliGidaQuiz.php?action=quiz_listele')).entries),
    height: body.heightCm,
    target: body.targetWeight,
    weights: body.history.map(({ weight }: { weight: number }) => weight),
    goal: (await get('/goals/calorie')).value,
    glasses: (await get('/endpoints/su_bugun.php')).bardak,
    drinks: list((await get('/endpoints/custom_beverage.php?action=list')).entries, aMeal),
    contacts: list((await get('/endpoints/emergency_settings.php?action=get')).data?.contacts, aContact).filter(
      Boolean,
    ),
    challenges: list((await get('/endpoints/friend_challenge.php?action=list')).data, aChallenge),
  };
}

test('a day on two phones, offline and online in turn, is the same on both and on the server', async ({
  server,
  openPhone,
}) => {
  const member = await createMember(server.db);
  const first = await openPhone(member, atNoon);
  const second = await openPhone(member, atNoon);
  const [a, b] = [on(first, member), on(second, member)];
  const expectEverywhere = async (records: Records) => {
    expect(await onServer(server, first)).toEqual(records);
    expect(await onPhone(first, member)).toEqual(records);
    expect(await onPhone(second, member)).toEqual(records);
    expect(await first.call('getSyncQueue')).toEqual([]);
    expect(await second.call('getSyncQueue')).toEqual([]);
  };

  await a.eat('Çorba', 150);
  await a.walk('morning', 3000);
  await a.weigh({ heightCm: '170', currentWeight: '80', targetWeight: '70' });
  await a.aimAt(1900);
  await a.sleep('2026-03-01T23:00', 420);
  await a.play(30, 7, 12);
  await a.drink(3);
  await a.addDrink('Ayran', 90);
  await a.trust('0532');
  const { id: challenge } = await a.challenge('10 km');
  await catchUp(first, member);
  await catchUp(second, member);
  const morning: Records = {
    meals: ['Çorba 150'],
    calories: 150,
    walks: ['morning'],
    steps: 3000,
    nights: [420],
    jumps: [30],
    baskets: [7],
    quizzes: [12],
    height: 170,
    target: 70,
    weights: [80],
    goal: 1900,
    glasses: 3,
    drinks: ['Ayran 90'],
    contacts: ['0532'],
    challenges: ['10 km pending'],
  };
  await expectEverywhere(morning);

  for (const { context } of [first, second]) await context.setOffline(true);
  await a.eat('Elma', 50);
  await b.eat('Pilav', 300);
  await a.walk('noon', 1000);
  await b.walk('evening', 2000);
  await b.weigh({ currentWeight: '79.5' });
  await a.weigh({ currentWeight: '79', targetWeight: '' });
  await a.aimAt(1800);
  await b.aimAt(2100);
  await a.sleep('2026-03-02T23:00', 400);
  await b.sleep('2026-03-03T23:00', 380);
  await a.play(21, -3, 9);
  await b.play(40, 11, 15);
  await a.drink(4);
  await b.drink(2);
  await a.addDrink('ayran', 100);
  await b.addDrink('Kefir', 80);
  await b.trust('0533');
  await a.trust('0534');
  await a.rename(challenge, '12 km');
  await b.join(challenge);
  for (const { context } of [first, second]) await context.setOffline(false);
  for (const _ of ['what each has', 'what the other one had']) {
    await Promise.all([first, second].map((phone) => catchUp(phone, member)));
  }
  await expectEverywhere({
    ...morning,
    meals: ['Elma 50', 'Pilav 300', 'Çorba 150'],
    calories: 500,
    walks: ['evening', 'morning', 'noon'],
    steps: 6000,
    nights: [380, 400, 420],
    jumps: [21, 30, 40],
    baskets: [-3, 7, 11],
    quizzes: [9, 12, 15],
    target: null,
    weights: [80, 79.5, 79],
    goal: 2100,
    glasses: 9,
    drinks: ['Kefir 80', 'ayran 100'],
    contacts: ['0534'],
    challenges: ['12 km joined'],
  });
});

const countMeals = async ({ db }: JourneyServer) =>
  (await db.selectFrom('records').select('key').where('family', '=', 'consumption').execute()).length;

const MEALS = Array.from({ length: 30 }, (_, i) => `Elma ${i}`);

const faults: Record<string, (phone: Phone, server: JourneyServer, send: () => Promise<unknown>) => Promise<unknown>> =
  {
    'every reply is lost once': async ({ context }, _server, send) => {
      const lost = new Set<string | null>();
      await context.route(/action=save/, async (route) => {
        const body = route.request().postData();
        if (lost.has(body)) return route.continue();
        lost.add(body);
        await route.fetch();
        await route.abort();
      });
      // Without a reply the phone gives up until the next time.
      for (let i = 0; i < 60; i += 1) await send();
    },
    'the server is gone for a while': async (_phone, server, send) => {
      await server.stop();
      await send();
      await server.start();
      await send();
    },
    'the page closes in the middle of sending': async (phone, server, send) => {
      const sending = send().catch(() => 'the page is gone');
      await expect.poll(() => countMeals(server), { intervals: [1] }).toBeGreaterThan(5);
      await phone.reopen();
      expect(await sending).toBe('the page is gone');
      expect((await phone.call('getSyncQueue')).length).toBeGreaterThan(0);
      await phone.call('syncPendingIfConfigured');
    },
  };

for (const [fault, happens] of Object.entries(faults)) {
  test(`when ${fault}, every record arrives, and none twice`, async ({ server, openPhone }) => {
    const member = await createMember(server.db);
    const phone = await openPhone(member, atNoon, new Date());
    await phone.context.setOffline(true);
    const meal = { userId: member.id, kind: 'food' as const, amountLabel: '1', calories: 50, waterGlasses: 0 };
    await Promise.all(MEALS.map((title) => phone.call('saveConsumptionEntry', { ...meal, title })));
    await phone.call('changeWaterGlasses', member.id, 3);
    await phone.context.setOffline(false);
    await happens(phone, server, () => phone.call('syncPendingIfConfigured'));

    expect(await phone.call('getSyncQueue')).toEqual([]);
    const { meals: stored, glasses } = await onServer(server, phone);
    expect(stored).toEqual(MEALS.map((title) => `${title} 50`).sort());
    expect(glasses).toBe(3);
    const rows = await phone.call('getConsumptionEntries');
    expect(rows.map(({ syncStatus }) => syncStatus)).toEqual(MEALS.map(() => 'synced'));
  });
}
