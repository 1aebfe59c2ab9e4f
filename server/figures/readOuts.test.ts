/*
 * Runs one member through an empty day and then a filled one, and expects the read-out calls to
 * agree both times. The empty replies must be checked before anything is stored, because the later
 * writes go to the same member and nothing is reset in between. The helpers at the end of the test
 * post through that member's session.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
afterEach(() => void vi.useRealTimers());
const at = (time: string) => `2026-03-25T${time}:00.000Z`;

/** What each call tells of today; every screen must show the same. */
const readOuts = {
  '/endpoints/su_son.php': 'bardak_sayisi',
  '/endpoints/su_bugun.php': 'bardak',
  '/endpoints/adim_son.php': 'adim_sayisi',
  '/endpoints/adim_bugun.php': 'adim',
  '/endpoints/kalori_bugun.php': 'gunluk_alinan',
};

test('all calls tell the same of today', async () => {
  // Only Date is faked: real timers keep running, so whatever waits on one still finishes. At noon
  // the readings of 07:00 to 10:00 lie in the past.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(at('12:00')) });
  const { id, email, get, post } = await aMember();
  const tellAll = async () => {
    const replies = Object.keys(readOuts).map(async (path) => (await get(`${path}?user_id=${id}`)).body);
    // The replies can be merged because no two of these calls share a field name, so none hides
    // another's figure.
    return Object.assign({}, ...(await Promise.all(replies)));
  };
  const summary = async () => (await get(`/endpoints/profile_summary.php?action=get&user_id=${id}`)).body.data;

  // Whatever is not known is left out, or it would take the place of what the phone knows.
  expect(await tellAll()).toEqual({ bardak_sayisi: 0, bardak: 0, adim_sayisi: 0, adim: 0, gunluk_alinan: 0 });
  for (const path of ['/get_daily_stats.php', '/get_gunluk_veriler.php', '/endpoints/kilo_son_iki.php']) {
    // Unknown figures are undefined, which JSON drops, hence an empty body where the calls above
    // say 0.
    expect(await get(path)).toEqual({ status: 200, body: {} });
  }
  const identity = { role: 'user', userType: 'individual', sirketId: null, kurumsalUye: false };
  const user = { id, name: 'Deniz', email, username: `uye${id}`, country: 'Turkey', ...identity };
  // With no contacts stored, acil is missing instead of being an empty list; sira is missing too
  // while there is no place to tell.
  expect(await summary()).toEqual({
    user,
    bodyMetrics: {},
    overview: {
      nabiz: [],
      su: { bardak: 0 },
      kalori: { gunluk_alinan: 0 },
      adim: { adim: 0 },
      uyku: { saat: 0 },
      podium: { top3: [] },
      global: {},
    },
  });

  const figures = { steps: 6400, water: 7, calories: 1450, sleep: 7.5 };
  for (const [metric, value] of Object.entries(figures)) await read(metric, value, at('10:00'));
  // In a zone three hours ahead of UTC this is 23:59, so the 20 glasses must not show up in
  // today's 7.
  await read('water', 20, '2026-03-24T20:59:00.000Z'); // yesterday
  // Minutes 10 to 58 give 49 readings with values 60 to 108. Starting at 10 keeps the minute at
  // two digits, as the time string needs.
  for (let minute = 10; minute < 59; minute += 1) await read('heart_rate', minute + 50, at(`09:${minute}`));
  await post('/goals/calorie', { value: 1800 });
  await post('/saveScore.php', { points: 10, lifetime: 10 });
  const weighing = { heightCm: 170, targetWeight: null, startWeight: null };
  await post('/endpoints/body_metrics.php?action=save', { ...weighing, recordedAt: at('07:00'), currentWeight: 73 });
  // Both weighings fall on one day, yet the earlier must survive as onceki.
  await post('/endpoints/body_metrics.php?action=save', { ...weighing, recordedAt: at('08:00'), currentWeight: 72.5 });
  const ayla = { id: 'contact-1', name: 'Ayla', phone: '+905321112233', email: 'ayla@example.com' };
  await post('/endpoints/emergency_settings.php?action=save', { contacts: [ayla] });

  expect(await tellAll()).toEqual({
    bardak_sayisi: 7,
    bardak: 7,
    adim_sayisi: 6400,
    adim: 6400,
    gunluk_alinan: 1450,
    hedef: 1800,
  });
  expect((await get('/get_daily_stats.php')).body).toEqual({ adim: 6400, su: 7, kalori: 1450, uyku: 7.5 });
  expect((await get('/get_gunluk_veriler.php')).body).toEqual({ adim: 6400, su: 7, kalori: 1450, hedefKalori: 1800 });
  // A phone that is past midnight already must not take these for figures of its new day.
  for (const path of ['/get_daily_stats.php', '/get_gunluk_veriler.php']) {
    // The goal of 1800 must be missing as well, not just the readings.
    expect((await get(`${path}?day_key=2026-03-26`)).body).toEqual({});
  }
  expect((await get('/endpoints/kilo_son_iki.php')).body).toEqual({ bugun: 72.5, onceki: 73 });
  expect((await get('/get_user_data.php')).body).toEqual(user);
  // The limit of 48 drops the oldest value, 60, which leaves 61 to 108.
  const nabiz = Array.from({ length: 48 }, (_, i) => 61 + i); // the newest 48 of 49, oldest first
  expect((await get('/endpoints/nabiz_hafta.php')).body).toEqual({ values: nabiz });
  // The bmi is 72.5 / 1.7², about 25.09, rounded to 25.1.
  expect(await summary()).toEqual({
    user,
    bodyMetrics: { currentWeight: 72.5, heightCm: 170, bmi: 25.1 },
    overview: {
      nabiz,
      su: { bardak: 7 },
      kalori: { gunluk_alinan: 1450, hedef: 1800 },
      adim: { adim: 6400 },
      uyku: { saat: 7.5 },
      podium: { top3: [{ id, name: 'Deniz' }], sira: 1 },
      global: { sira: 1 },
      acil: [{ name: 'Ayla', phone: '+905321112233', email: 'ayla@example.com' }],
    },
  });

  async function aMember() {
    const email = 'deniz@example.com';
    return { email, ...(await server.member({ name: 'Deniz', email, country: 'Turkey' })) };
  }
  async function read(metric: string, value: number, recordedAt: string) {
    // All readings share one source, so a second one of a metric on the same day would replace the
    // first, except for heart rates, which are filed by time.
    const reading = { id: `${metric} ${recordedAt}`, metric, value, unit: '', source: 'device', recordedAt };
    await post('/endpoints/health_metric.php?action=upsert', reading);
  }
});
