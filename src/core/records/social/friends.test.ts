import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { keyInTest } from '../../../phone/testing.ts';
import { textsReady } from '../../i18n/i18n.ts';
import { writeJSON } from '../../store/json.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../sync/syncQueue.ts';
import { startBackend, startOffline } from '../testing.ts';
import { getOrCreateFriendInviteProfile } from './friendProfile.ts';
import {
  type FriendLink,
  getFriendLinks,
  getLocalFriendLinks,
  redeemFriendInviteCode,
  updateFriendLinkStatus,
} from './friends.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const ayse = { userId: '1007', userName: 'Ayşe' };
const can = { userId: '1008', userName: 'Can' };
const aLink = (link: Partial<FriendLink> = {}) => ({
  id: 'l1',
  userId: ayse.userId,
  friendUserId: can.userId,
  friendName: 'Can',
  sourceCode: '123456',
  createdAt: '2026-03-28T10:00:00.000Z',
  status: 'active',
  ...link,
});
const sentTo = (sent: ReturnType<typeof startBackend>, action: string) =>
  sent.filter(({ path }) => path.includes(action)).map(({ body }) => body);

beforeEach(startOffline);

describe('a friend code', () => {
  test('of the demo user is made on the phone, and stays', async () => {
    const { inviteCode } = await getOrCreateFriendInviteProfile({ userId: '0' });
    expect(inviteCode).toBe('889203');
    expect(await getOrCreateFriendInviteProfile({ userId: '0', userName: 'Ece' })).toMatchObject({ inviteCode });
  });

  test('of an account comes from the server only, and is then known offline', async () => {
    await writeJSON(keyInTest('VE_FRIEND_PROFILES'), [{ ...ayse, inviteCode: '806765', createdAt: '' }]); // never confirmed
    const profile = await getOrCreateFriendInviteProfile(ayse);
    expect(profile.inviteCode).toBe('');
    const renamed = await getOrCreateFriendInviteProfile({ ...ayse, userName: 'Ayşe K.', email: '' });
    expect(renamed).toEqual({ ...profile, userName: 'Ayşe K.' });

    const sent = startBackend({ upsert: { success: true, data: { ...ayse, inviteCode: '555555' } } });
    expect(await getOrCreateFriendInviteProfile(ayse)).toMatchObject({ inviteCode: '555555' });
    vi.stubGlobal('fetch', () => new Promise(() => {}));
    expect(await getOrCreateFriendInviteProfile(ayse)).toMatchObject({ inviteCode: '555555' });
    expect(sentTo(sent, 'upsert')).toHaveLength(1);
  });
});

describe('redeeming a code', () => {
  beforeAll(textsReady);
  const redeem = (inviteCode: string) => redeemFriendInviteCode({ ...ayse, inviteCode });

  test('without the backend finds this phone’s users only, and refuses in the user’s words', async () => {
    const own = { ...ayse, inviteCode: '111111', syncStatus: 'synced' };
    const other = { ...can, inviteCode: '222222', syncStatus: 'synced' };
    await writeJSON(keyInTest('VE_FRIEND_PROFILES'), [own, other]);
    expect(await redeem(' - ')).toEqual({ ok: false, reason: 'You need to enter a friend code.' });
    expect(await redeem(own.inviteCode)).toEqual({ ok: false, reason: 'You cannot use your own code.' });
    expect(await redeem('000000')).toEqual({ ok: false, reason: expect.stringContaining('could not be reached') });
    const typed = `${other.inviteCode.slice(0, 3)}-${other.inviteCode.slice(3)} `;
    expect(await redeem(typed)).toMatchObject({
      ok: true,
      friend: { friendName: 'Can' },
      links: [{ status: 'active' }],
    });
    expect(await getLocalFriendLinks(can.userId)).toMatchObject([{ friendName: 'Ayşe', sourceCode: own.inviteCode }]);
    expect(await getSyncQueue()).toMatchObject([{ entity: 'friend_link', payload: { forward: { userId: '1007' } } }]);
    expect(await redeem(typed)).toEqual({ ok: false, reason: 'This person is already on your friends list.' });
    await updateFriendLinkStatus({ userId: '1007', friendUserId: '1008', status: 'deleted' });
    const pasted = `Ayşe85: Beni eklemek için bu kodu kullan: ${other.inviteCode}`;
    expect(await redeem(pasted)).toMatchObject({ ok: true, links: [{ status: 'active' }] });
  });

  test('adds a deleted friend again, once the backend knows that the friendship had ended', async () => {
    await writeJSON(keyInTest('VE_FRIEND_LINKS'), [aLink({ friendName: 'Eski' }), aLink({ friendUserId: '9' })]);
    await updateFriendLinkStatus({ userId: '1007', friendUserId: '1008', status: 'deleted' });
    const sent = startBackend({ redeem: { success: true, links: [aLink(), aLink({ userId: '1008' })] } });
    const { ok, links } = await redeem('123456');
    expect(ok).toBe(true);
    expect(links).toMatchObject([{ friendName: 'Can', status: 'active' }, { friendUserId: '9' }]);
    expect(sent.map(({ path }) => path.split('action=')[1]).slice(-2)).toEqual(['status', 'redeem']);
  });

  test('passes on the backend’s refusal', async () => {
    startBackend({ redeem: { success: false, message: 'Cok fazla deneme.' } });
    expect(await redeem('123456')).toEqual({ ok: false, reason: 'Cok fazla deneme.' });
  });
});

describe('the friend list', () => {
  test('takes what the backend says of a pair, and new ones', async () => {
    await writeJSON(keyInTest('VE_FRIEND_LINKS'), [aLink({ syncStatus: 'pending' }), aLink({ userId: '1008' })]);
    const remote = [aLink({ status: 'suspended' }), aLink({ friendUserId: '9', createdAt: '2026-03-29' })];
    startBackend({ 'action=list': { success: true, data: remote } });
    expect(await getFriendLinks('1007')).toMatchObject([{ friendUserId: '9' }, { status: 'suspended' }]);
    expect(await getLocalFriendLinks('1008')).toHaveLength(1);
  });

  test.each([
    { answer: { success: true, data: [] }, sent: 1, why: 'a backend without it gets the phone’s' },
    { answer: { success: false, data: [] }, sent: 0, why: 'a refusal is no empty list' },
    { answer: 500, sent: 0, why: 'nor is a failure' },
  ])('$why', async ({ answer, sent }) => {
    await writeJSON(keyInTest('VE_FRIEND_LINKS'), [aLink(), aLink({ userId: '1008', friendUserId: '1007' })]);
    const calls = startBackend({ 'action=list': answer });
    expect(await getFriendLinks('1007')).toHaveLength(1);
    await syncPendingIfConfigured();
    expect(sentTo(calls, 'create')).toHaveLength(sent);
  });
});
