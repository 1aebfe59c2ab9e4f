/*
 * Checks that emergency settings survive late, incomplete and oversized saves, and that a fall is
 * stored once. The settings are written and read through their own endpoints, while a second
 * endpoint lists just the contacts that can be called. Two tests also go to the `records` table
 * directly, which works because the member has no other records there.
 */
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const save = '/endpoints/emergency_settings.php?action=save';
const read = '/endpoints/emergency_settings.php?action=get';

const contact = (slot: number, name: string, phone: string) => ({
  id: `contact-${slot}`,
  name,
  phone,
  email: '',
  allowLocation: true,
  allowSms: true,
  allowWhatsApp: false,
});
/**
 * The second contact has a blank phone number: the settings keep it, but the list of people to
 * call leaves it out.
 */
const settings = {
  contacts: [contact(1, 'Ayla', '+905321112233'), contact(2, 'Can', ' '), contact(3, 'Ece', '0216 555 44 33')],
  countdownSeconds: 30,
  speakerOnCall: false,
  updatedAt: '2026-03-25T18:00:00.000Z',
};

test('the settings saved last come back as they were sent', async () => {
  const { id, get, post } = await server.member();
  expect((await get(read)).body).toEqual({ success: true });
  await post(save, { userId: id, ...settings });
  const { changedAt } = (await get(read)).body.data;
  // An hour older than the stored settings, so it is not taken, and the answer repeats the
  // `changedAt` of those that stand.
  const older = { ...settings, countdownSeconds: 90, updatedAt: '2026-03-25T17:00:00.000Z' };
  expect((await post(save, older)).body).toEqual({ success: true, changedAt });
  expect((await get(read)).body).toEqual({ success: true, data: { userId: id, ...settings, changedAt } });
  expect((await get('/endpoints/acil_kisiler.php?action=list')).body).toEqual({
    success: true,
    kisiler: [
      { name: 'Ayla', phone: '+905321112233' },
      { name: 'Ece', phone: '0216 555 44 33' },
    ],
    updatedAt: settings.updatedAt,
  });

  // These settings have no `changedAt`, so the read has to fall back on `updatedAt`.
  const byFormerVersion = { data: JSON.stringify(settings) };
  await server.db.updateTable('records').set(byFormerVersion).where('owner', '=', id).execute();
  expect((await get(read)).body.data.changedAt).toBe(settings.updatedAt);
});

test('whatever a phone leaves out is filled in, but no contacts are no settings', async () => {
  const { get, post } = await server.member();
  await post(save, { contacts: [{ id: 'contact-1', name: 'Ayla', phone: '112', allowSms: null }] });
  const { data } = (await get(read)).body;
  expect(data).toMatchObject({ contacts: [contact(1, 'Ayla', '112')], countdownSeconds: 120, speakerOnCall: true });
  expect(data.updatedAt).toMatch(/Z$/);
  // A missing list is the one gap that is not filled in: an empty one in its place would wipe the
  // stored contacts.
  expect(await post(save, { countdownSeconds: 60 })).toMatchObject({ status: 200, body: { success: false } });
  expect((await get(read)).body.data).toEqual(data);
});

test('a hundred thousand empty contacts are not filled in', async () => {
  const { get, post } = await server.member();
  // The list is cut to three before it is filled in. The two zeros that remain are no objects and
  // become empty contacts; the other 99,998 are never looked at.
  await post(save, { contacts: [contact(1, 'Ayla', '112'), ...Array(100_000).fill(0)] });
  expect((await get(read)).body.data.contacts).toMatchObject([{ name: 'Ayla' }, { phone: '' }, { phone: '' }]);
});

test('a fall is reported once, by whoever is signed in', async () => {
  const { id, post } = await server.member();
  const fall = { zaman: Date.now(), ivme: 31.5, aciklama: 'test' };
  // Both posts carry the same `zaman`, which is the key, so the second succeeds without adding a
  // row.
  for (let time = 0; time < 2; time += 1) expect((await post('/emergency', fall)).body.success).toBe(true);
  const reports = server.db.selectFrom('records').select('data').where('owner', '=', id);
  expect((await reports.execute()).map(({ data }) => JSON.parse(data))).toEqual([fall]);

  // Without a session it comes from the demo user; with one that has ended, the phone must learn so.
  expect(await server.phone().post('/emergency', fall)).toMatchObject({ status: 200, body: { success: false } });
  expect((await server.phone('ended').post('/emergency', fall)).status).toBe(401);
});
