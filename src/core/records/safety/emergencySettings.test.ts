/*
 * Checks how the emergency contacts are put in their places, what a save reports, and which record
 * holds when phone and backend differ. Most tests save on the phone, start a fake backend with
 * chosen answers, and then ask for the settings, which may send, fetch, choose and store in one
 * call. Starting a backend again replaces its answers and gives a new list of requests, so what is
 * counted afterwards belongs to the second part of a test. Phone numbers such as "1" and "2" serve
 * as marks that tell whose record was kept.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { keyInTest } from '../../../phone/testing.ts';
import { readOptionalJSON, writeJSON } from '../../store/json.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import {
  type EmergencyContact,
  getEmergencySettings,
  normalizeEmergencyContacts,
  saveEmergencySettings,
} from './emergencySettings.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const OWN = keyInTest('VE_EMERGENCY_SETTINGS:1007');
const FETCH = 'action=get';
/**
 * Has no id unless one is given, so its place follows from where it stands in the list.
 */
const aContact = (phone: string, contact: Partial<EmergencyContact> = {}) => ({ name: 'Anne', phone, ...contact });
const save = (phone: string, userId = '1007') =>
  saveEmergencySettings({ userId, contacts: [aContact(phone)], countdownSeconds: 30, speakerOnCall: false });
/**
 * The list is filled up to three with blank contacts, whose empty numbers are dropped here.
 */
const phonesOf = (settings: { contacts: { phone: string }[] } | null) =>
  settings?.contacts.map((contact) => contact.phone).filter(Boolean);
/**
 * `updatedAt` is the time by the clock of the phone that saved, `changedAt` the time by the
 * backend's. They are the same unless a test sets them apart.
 */
const remoteSettings = (phone: string, updatedAt: string, changedAt = updatedAt) => ({
  data: { contacts: [aContact(phone)], countdownSeconds: 30, speakerOnCall: true, updatedAt, changedAt },
});

beforeEach(startOffline);
afterEach(() => vi.useRealTimers());

// A place is an index in the result, and undefined means that the contact is not in it.
// "contact-7" would give index 6, which does not exist, so that contact falls back to its
// position, 1.
test.each([
  { ids: ['contact-3', undefined], places: [2, 1], why: 'the id names the place' },
  { ids: ['Contact-2'], places: [1], why: 'in letters of any case' },
  { ids: [undefined, 'contact-7'], places: [0, 1], why: 'there are only three places' },
  { ids: ['contact-1', 'contact-1'], places: [undefined, 0], why: 'the later one takes the place' },
  { ids: [undefined, undefined, undefined, 'contact-1'], places: [0, 1, 2, undefined], why: 'a fourth is left out' },
])('contacts $ids stand in places $places: $why', ({ ids, places }) => {
  // The number is the contact's position in the input, by which it is found again in the result.
  const contacts = normalizeEmergencyContacts(ids.map((id, i) => ({ id, phone: `${i}` })));
  expect(contacts).toHaveLength(3);
  const found = ids.map((_, i) => contacts.findIndex((contact) => contact.phone === `${i}`));
  expect(found).toEqual(places.map((place) => place ?? -1));
});

describe('a save', () => {
  test('says "synced" when the backend has the contacts', async () => {
    const sent = startBackend();
    expect(await save('1')).toMatchObject({ syncStatus: 'synced', countdownSeconds: 30 });
    expect(sent).toHaveLength(1);
    expect(sent[0]?.body).toMatchObject({ userId: '1007', contacts: [{ id: 'contact-1', phone: '1' }, {}, {}] });
  });

  test('that another one follows at once does not take the other’s success for its own', async () => {
    const sent = startBackend();
    // Both saves are for one record and a single request goes out, with the second's contacts. The
    // first was not itself sent, so it has to say "pending".
    expect(await Promise.all([save('1'), save('2')])).toMatchObject([
      { syncStatus: 'pending' },
      { syncStatus: 'synced' },
    ]);
    expect(sent).toHaveLength(1);
  });

  test.each([
    { status: 503, why: 'refuses them' },
    { status: 0, why: 'does not answer' },
  ])('says "pending" when the backend $why, and keeps them to be sent', async ({ status }) => {
    // The save waits a limited time for the backend. With setTimeout faked, the three seconds pass
    // at once, while promises run as usual.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    startBackend({ 'action=save': status });
    let answerLate = (_: Response) => {};
    const silence = new Promise<Response>((resolve) => {
      answerLate = resolve;
    });
    // Status 0 stands for silence: the request stays open until the end of the test.
    if (status === 0) vi.stubGlobal('fetch', () => silence);
    const saved = save('1');
    await vi.advanceTimersByTimeAsync(3000);
    expect(await saved).toMatchObject({ syncStatus: 'pending' });
    expect(await getSyncQueue()).toHaveLength(1);
    // Settles the open request, so that it does not hang on after the test.
    answerLate(new Response('', { status: 503 }));
  });
});

describe('the settings of a user', () => {
  test('never hold another person’s contacts', async () => {
    await writeJSON(keyInTest('VE_EMERGENCY_SETTINGS:1008'), { contacts: [aContact('other')], updatedAt: '2030' });
    // This key names no user, so its contacts could be anybody's and must not be taken for those
    // of 1007.
    await writeJSON('@ve_emergency_settings_v2', { contacts: [aContact('somebody')] });
    expect(await getEmergencySettings('1007')).toBeNull();
    await save('1');
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['1']);
  });

  test('are the backend’s when somebody can be called with them', async () => {
    // The backend's record is years older by `updatedAt`, yet it wins: that time is compared for
    // equality, not for order, and the phone has no later `changedAt`.
    startBackend({ [FETCH]: remoteSettings('2', '2020-01-01T00:00:00.000Z') });
    await save('1');
    const settings = await getEmergencySettings('1007');
    expect(phonesOf(settings)).toEqual(['2']);
    expect(settings).toMatchObject({ countdownSeconds: 30, syncStatus: 'synced' });
    // The chosen record is also written to the phone, so the next reading without a network gives
    // the same contacts.
    expect(await readOptionalJSON(OWN)).toEqual(settings);
  });

  // The phone's own record was taken by the backend on 2026-03-03. A backend that now shows 03-02
  // has gone back in time, so the phone's record holds. One that shows 03-04 has a newer change.
  // The year of the phone's clock, 2020 or 2099, has no say in it.
  test.each([
    { clock: '2020', changedAt: '2026-03-02', kept: '1', why: 'knows an older record: a backup was restored' },
    { clock: '2099', changedAt: '2026-03-02', kept: '1', why: 'does so by a phone whose clock ran ahead' },
    { clock: '2020', changedAt: '2026-03-04', kept: '2', why: 'has one since, by a phone whose clock is slow' },
  ])('are the phone’s or the backend’s ($kept) when it $why', async ({ clock, changedAt, kept }) => {
    startBackend({ 'action=save': { success: true, changedAt: '2026-03-03' } });
    await save('1');
    const sent = startBackend({ [FETCH]: remoteSettings('2', `${clock}-01-01T00:00:00.000Z`, changedAt) });
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual([kept]);
    await vi.waitFor(async () => expect(await getSyncQueue()).toEqual([]));
    const resent = sent.filter(({ path }) => path.includes('action=save')).map(({ body }) => body.updatedAt);
    // The record goes out again with the backend's time of 03-03 as its `updatedAt`, so it beats
    // the restored backup but not what another phone has saved since.
    expect(resent).toEqual(kept === '1' ? ['2026-03-03'] : []);
  });

  test('keep the countdown chosen on this phone when they come back', async () => {
    startBackend();
    const { updatedAt } = await save('1');
    startBackend({ [FETCH]: remoteSettings('1', updatedAt) });
    expect(await getEmergencySettings('1007')).toMatchObject({ countdownSeconds: 30 });
  });

  test('keep a change that waits to be sent', async () => {
    startBackend({ 'action=save': 500, [FETCH]: remoteSettings('2', '2020-01-01T00:00:00.000Z') });
    await save('1');
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['1']);
  });

  test('give way to a later change of another phone as soon as their own has been sent', async () => {
    startBackend({ 'action=save': 500 });
    await save('1');
    const later = '2999-01-01T00:00:00.000Z';
    // The waiting change is taken at the same `changedAt` that the fetched record has. The phone's
    // is then not later, so the backend's contacts are used.
    startBackend({ 'action=save': { success: true, changedAt: later }, [FETCH]: remoteSettings('2', later) });
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['2']);
  });

  test('keep a change made and sent while the backend was being asked', async () => {
    await save('0');
    const sent = startBackend();
    // Keeps hold of the fake backend's fetch before it is replaced; otherwise the replacement
    // would call itself.
    const { fetch } = globalThis;
    vi.stubGlobal('fetch', async (path: string, init: RequestInit) => {
      if (!path.includes(FETCH)) return fetch(path, init);
      // The save falls between the question and its answer. The answer knows nothing of it and
      // must not overwrite it.
      expect(await save('1')).toMatchObject({ syncStatus: 'synced' });
      return Response.json(remoteSettings('2', '2020-01-01T00:00:00.000Z'));
    });
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['1']);
    // The change "0", which had waited, and "1". The fetch is answered above and does not reach
    // this list.
    expect(sent).toHaveLength(2);
  });

  // An answer without a record, or with no number to call, shows that the backend lacks the
  // contacts. An error shows nothing, so nothing is sent again.
  test.each([
    { answer: { success: true }, resent: 1, why: 'has none' },
    { answer: remoteSettings('', '2020-01-01T00:00:00.000Z'), resent: 1, why: 'has nobody to call' },
    { answer: 500, resent: 0, why: 'cannot tell' },
  ])('are sent to a backend that $why: $resent', async ({ answer, resent }) => {
    startBackend();
    await save('1');
    const sent = startBackend({ [FETCH]: answer });
    expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['1']);
    await vi.waitFor(async () => expect(await getSyncQueue()).toEqual([]));
    expect(sent.filter(({ path }) => path.includes('action=save'))).toHaveLength(resent);
  });
});

test('whoever tries the app has settings of their own, in every copy, and none leaves the phone', async () => {
  await phone.store.set('user-info', JSON.stringify({ id: '0', demo: true }));
  const sent = startBackend();
  // The save asks for user 1007, but the current user is the demo user, and the record becomes
  // theirs.
  expect(await save('1')).toMatchObject({ userId: '0' });
  const copies = ['VE_EMERGENCY_SETTINGS:0', 'VE_DEMO_PROFILE_EMERGENCY_SETTINGS', '@ve_emergency_contacts_cache_v1'];
  for (const key of copies) expect(phonesOf(await readOptionalJSON(keyInTest(key)))).toEqual(['1']);
  // This copy carries neither an owner nor a sync status.
  expect(Object.keys((await readOptionalJSON<object>('@ve_emergency_settings_v2')) ?? {})).toEqual([
    'contacts',
    'countdownSeconds',
    'speakerOnCall',
    'updatedAt',
  ]);
  expect(await readOptionalJSON(OWN)).toBeNull();

  // A later time in the copy without an owner does not help it: the demo user's own record is
  // read, even when 1007 is asked for.
  await writeJSON('@ve_emergency_settings_v2', { contacts: [aContact('nobody’s')], updatedAt: '2999' });
  expect(phonesOf(await getEmergencySettings('1007'))).toEqual(['1']);
  expect([sent, await getSyncQueue()]).toEqual([[], []]);
});
