/*
 * Saves moods through the calls of a running server and reads them back as a history that maps
 * each day to its moods. Each test makes a member of its own, so neither sees the other's days.
 */
import { expect, test } from 'vitest';
import { dayOf } from '../http/days.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

test('a day has the moods chosen last, and the phone never has to send them twice', async () => {
  const { id, get, post } = await server.member();
  const save = async (mood: unknown, date?: string) =>
    (await post('/endpoints/ruhhali_kaydet.php', { user_id: id, mood, date })).body.success;
  const history = async (month = '') => (await get(`/endpoints/ruhhali_getir.php?user_id=${id}${month}`)).body.history;

  // An unknown mood and a null one still succeed: 'normal,bilinmeyen' is stored as normal alone,
  // null as an empty list. The two saves without a date fall on today, where the second replaces
  // the first.
  const saved = [
    await save('harika,yorgun', '2026-02-28'),
    await save('normal,bilinmeyen', '2026-03-01'),
    await save('neseli'),
    await save('uzgun,neseli'),
    await save(null, '2026-03-31'),
  ];
  expect(saved).toEqual(saved.map(() => true));
  const today = dayOf(Date.now(), 'Europe/Istanbul');
  const march = { '2026-03-01': ['normal'], '2026-03-31': [] };
  expect(await history('&month=2026-03')).toEqual(march);
  expect(await history()).toEqual({ '2026-02-28': ['harika', 'yorgun'], ...march, [today]: ['uzgun', 'neseli'] });
});

test('moods that a phone without a network has chosen earlier do not replace later ones', async () => {
  const { id, get, post } = await server.member();
  const save = (mood: string, savedAt: string) =>
    post('/endpoints/ruhhali_kaydet.php', { user_id: id, mood, date: '2026-03-01', savedAt });
  await save('harika,neseli', '2026-03-01T20:00:00.000Z');
  // The stored choice is of 20:00, so this one of 08:00 changes nothing, yet the phone is told
  // that it succeeded.
  expect((await save('yorgun', '2026-03-01T08:00:00.000Z')).body).toEqual({ success: true });
  const { history } = (await get(`/endpoints/ruhhali_getir.php?user_id=${id}`)).body;
  expect(history).toEqual({ '2026-03-01': ['harika', 'neseli'] });
});
