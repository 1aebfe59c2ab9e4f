import { describe, expect, test, vi } from 'vitest';
import { type Translate, translator } from '../i18n/texts.ts';
import { startServer } from '../testing/testServer.ts';
import { friendCodeOf } from './friendCodes.ts';
import { circleOf } from './friendships.ts';

/** Who was told what, in place of the push service. */
const pushes = vi.hoisted((): { to: string[]; body: string }[] => []);
vi.mock('../push/sendPush.ts', () => ({
  sendPush: async (_: unknown, to: string[], push: (t: Translate) => { body: string }) =>
    void pushes.push({ to, body: push(translator(null)).body }),
}));

const server = await startServer();
type Member = Awaited<ReturnType<typeof server.member>>;

const profile = async ({ id, post }: Member, fields: object = {}) =>
  (await post('/endpoints/friend_profile.php?action=upsert', { userId: id, ...fields })).body.data;
const redeem = async ({ id, post }: Member, inviteCode: string) =>
  (await post('/endpoints/friend_link.php?action=redeem', { userId: id, inviteCode })).body;
const setStatus = async ({ id, post }: Member, friend: Member, status: string) =>
  (await post('/endpoints/friend_link.php?action=status', { userId: id, friendUserId: friend.id, status })).body;
const friendsOf = async ({ get }: Member): Promise<Record<string, string>> => {
  const { data } = (await get('/endpoints/friend_link.php?action=list')).body;
  return Object.fromEntries(
    data.map((link: { friendUserId: string; status: string }) => [link.friendUserId, link.status]),
  );
};

describe('the friend code', () => {
  test('is never the proposed one, which others can work out, and then stands', async () => {
    const ayse = await server.member({ name: 'Ayşe' });
    const shown = { avatarEmoji: '🏃', country: 'Turkey' };
    const first = await profile(ayse, { ...shown, inviteCode: '806765' });
    expect(first).toMatchObject({ userId: ayse.id, userName: 'Ayşe', ...shown });
    expect(first.inviteCode).toMatch(/^(?!806765)\d{6}$/);
    const second = await profile(ayse, { inviteCode: '111111', country: 'Germany' });
    expect(second).toEqual({ ...first, inviteCodeEndsAt: second.inviteCodeEndsAt });
  });

  test('is one, though two screens ask for the first at once', async () => {
    const { id } = await server.member();
    const asked = await Promise.all([friendCodeOf(server.db, id), friendCodeOf(server.db, id)]);
    const code = await friendCodeOf(server.db, id);
    expect(asked).toEqual([code, code]);
  });

  test('holds for a week after its owner last saw it, and leads to nobody else as long as others are free', async () => {
    const [ayse, mehmet] = [await server.member(), await server.member()];
    const start = Date.now();
    const inDays = (days: number) => vi.setSystemTime(start + days * 24 * 60 * 60 * 1000);
    inDays(0);
    const { inviteCode, inviteCodeEndsAt } = await profile(ayse);
    expect(Date.parse(inviteCodeEndsAt) - start).toBeGreaterThanOrEqual(7 * 24 * 60 * 60 * 1000);
    inDays(6);
    expect((await profile(ayse)).inviteCode).toBe(inviteCode);
    inDays(14);
    expect(await redeem(mehmet, inviteCode)).toMatchObject({ success: false });
    const picks = [inviteCode, inviteCode, '999999'];
    expect(await friendCodeOf(server.db, mehmet.id, () => picks.shift() as string)).toBe('999999');
    expect((await profile(ayse)).inviteCode).toBe(inviteCode); // hers again: it may be printed
    expect(await redeem(mehmet, inviteCode)).toMatchObject({ success: true });

    inDays(28);
    const ece = await server.member();
    expect(await friendCodeOf(server.db, ece.id, () => inviteCode)).toBe(inviteCode); // all others are taken
    expect((await profile(ayse)).inviteCode).not.toBe(inviteCode);
    vi.useRealTimers();
    pushes.length = 0;
  });

  test('cannot be found by trying, but one code may stay before the camera', async () => {
    const ayse = await server.member();
    const { inviteCode } = await profile(ayse);
    const stranger = await server.member();
    for (let time = 0; time < 20; time += 1) await redeem(stranger, '000000');
    for (let guess = 1; guess <= 10; guess += 1) await redeem(stranger, `00000${guess}`);
    expect(await redeem(stranger, inviteCode)).toMatchObject({ success: false });
    const forward = { userId: stranger.id, friendUserId: ayse.id, sourceCode: inviteCode, status: 'active' };
    await stranger.post('/endpoints/friend_link.php?action=create', { userId: stranger.id, forward });
    expect(await friendsOf(ayse)).toEqual({});
  });
});

describe('a friendship', () => {
  async function twoMembers() {
    const [ayse, mehmet] = [await server.member({ name: 'Ayşe' }), await server.member({ name: 'Mehmet' })];
    return { ayse, mehmet, codeOfAyse: (await profile(ayse)).inviteCode };
  }

  test('is made by a code, on both sides', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    expect(await redeem(ayse, codeOfAyse)).toMatchObject({ message: 'Kendi kodunu kullanamazsın.' });
    const { success, friend, links } = await redeem(mehmet, codeOfAyse);
    expect({ success, friend }).toMatchObject({
      success: true,
      friend: { userId: mehmet.id, friendUserId: ayse.id, friendName: 'Ayşe', sourceCode: codeOfAyse },
    });
    expect(links.map((link: { userId: string }) => link.userId)).toEqual([mehmet.id, ayse.id]);
    expect(await friendsOf(ayse)).toEqual({ [mehmet.id]: 'active' });
    expect(await redeem(mehmet, codeOfAyse)).toMatchObject({
      success: false,
      message: 'Bu kişi zaten arkadaş listenizde ekli.',
    });
    expect(pushes).toEqual([{ to: [ayse.id], body: 'Mehmet seni arkadaş olarak ekledi.' }]);
  });

  test('that one side has ended cannot be restored by the other', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    await redeem(mehmet, codeOfAyse);
    expect(await setStatus(ayse, mehmet, 'deleted')).toMatchObject({ success: true, data: [{ status: 'deleted' }] });
    await setStatus(mehmet, ayse, 'active');
    expect(await redeem(mehmet, codeOfAyse)).toMatchObject({ success: false });
    expect(await friendsOf(mehmet)).toEqual({ [ayse.id]: 'deleted' });

    const codeOfMehmet = (await profile(mehmet)).inviteCode;
    expect(await redeem(ayse, codeOfMehmet)).toMatchObject({ success: true });
    expect(await friendsOf(mehmet)).toEqual({ [ayse.id]: 'active' });
  });

  test('that ends stays ended while the other side keeps sending the old code', async () => {
    for (let round = 0; round < 10; round += 1) {
      const [ayse, mehmet] = [await server.member(), await server.member()];
      const { inviteCode } = await profile(ayse);
      await redeem(mehmet, inviteCode);
      const tries = Array.from({ length: 5 }, () => redeem(mehmet, inviteCode));
      await Promise.all([...tries, setStatus(ayse, mehmet, 'deleted')]);
      expect(await friendsOf(mehmet)).toEqual({ [ayse.id]: 'deleted' });
    }
  });

  test('that has ended is not made anew from another account, by the code that the former friend still knows', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    await redeem(mehmet, codeOfAyse);
    await setStatus(ayse, mehmet, 'deleted');
    const { inviteCode } = await profile(ayse);
    const { data } = (await mehmet.get('/endpoints/friend_link.php?action=list')).body;
    expect(JSON.stringify(data)).not.toContain(inviteCode);
    const newAccount = await server.member();
    expect(await redeem(newAccount, codeOfAyse)).toMatchObject({ success: false });
    expect(await redeem(newAccount, inviteCode)).toMatchObject({ success: true });
  });

  test('that has ended is restored by the new code, which the former friend can only have been given', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    await redeem(mehmet, codeOfAyse);
    await setStatus(ayse, mehmet, 'deleted');
    const { inviteCode } = await profile(ayse);
    expect(await redeem(mehmet, inviteCode)).toMatchObject({ success: true, friend: { status: 'active' } });
    expect(await friendsOf(ayse)).toEqual({ [mehmet.id]: 'active' });

    await setStatus(ayse, mehmet, 'suspended'); // keeps the code
    expect(await redeem(mehmet, inviteCode)).toMatchObject({ success: false });
    expect(await friendsOf(ayse)).toEqual({ [mehmet.id]: 'suspended' });
  });

  test('with a member whom an administrator has banned rests', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    await redeem(mehmet, codeOfAyse);
    const ban = (status: 'banned' | 'active') =>
      server.db.updateTable('accounts').set({ status }).where('id', '=', ayse.id).execute();
    const circle = () => circleOf(server.db, mehmet.id);
    await ban('banned');
    expect([await friendsOf(mehmet), await circle()]).toEqual([{ [ayse.id]: 'suspended' }, [mehmet.id]]);
    expect(await redeem(await server.member(), codeOfAyse)).toMatchObject({
      message: expect.stringContaining('bulunamadı'),
    });
    await ban('active');
    expect([await friendsOf(mehmet), await circle()]).toEqual([{ [ayse.id]: 'active' }, [mehmet.id, ayse.id]]);
  });

  test('made by a phone alone needs the right code, and never changes one that there is', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    const upload = async (link: object) => {
      const forward = { userId: mehmet.id, friendUserId: ayse.id, sourceCode: codeOfAyse, status: 'active', ...link };
      return (await mehmet.post('/endpoints/friend_link.php?action=create', { userId: mehmet.id, forward })).body;
    };
    for (const wrong of [{ sourceCode: '999999' }, { userId: ayse.id, friendUserId: mehmet.id }]) {
      expect(await upload(wrong)).toMatchObject({ success: false });
    }
    expect(await friendsOf(ayse)).toEqual({});
    expect(await upload({ status: 'deleted' })).toEqual({ success: true });
    expect(await upload({ status: 'active' })).toEqual({ success: true });
    expect(await friendsOf(ayse)).toEqual({ [mehmet.id]: 'deleted' });
  });

  test('opens what the table of friends shows, for as long as it is active', async () => {
    const { ayse, mehmet, codeOfAyse } = await twoMembers();
    const trend = (metric: string, days = 7) =>
      `/endpoints/health_metric.php?action=trend&user_id=${ayse.id}&metric=${metric}&days=${days}`;
    const goal = `/goals/calorie?user_id=${ayse.id}`;
    const allowed = [trend('steps'), trend('water'), trend('calories'), trend('sleep'), goal];
    const refused = [trend('heart_rate'), trend('score'), trend('steps', 30)];
    const statuses = (paths: string[]) => Promise.all(paths.map(async (path) => (await mehmet.get(path)).status));

    expect(await statuses(allowed)).toEqual(allowed.map(() => 403));
    await redeem(mehmet, codeOfAyse);
    expect(await statuses(allowed)).toEqual(allowed.map(() => 200));
    expect(await statuses(refused)).toEqual(refused.map(() => 403));

    await ayse.post('/goals/calorie', { value: 1800, explanation: 'Kilonuza gore' });
    expect((await mehmet.get(goal)).body).toMatchObject({ success: true, value: 1800 });
    expect((await mehmet.get(goal)).body).not.toHaveProperty('explanation');

    const steps = { id: 'a', metric: 'steps', value: 1e9, unit: 'step', recordedAt: new Date().toISOString() };
    await ayse.post('/endpoints/health_metric.php?action=upsert', steps);
    const mostSteps = async ({ get }: Member) =>
      Math.max(...(await get(trend('steps'))).body.entries.map(({ value }: { value: number }) => value));
    expect([await mostSteps(ayse), await mostSteps(mehmet)]).toEqual([1e9, 0]); // an implausible figure stays private

    await setStatus(ayse, mehmet, 'suspended');
    expect(await statuses(allowed)).toEqual(allowed.map(() => 403));
  });
});
