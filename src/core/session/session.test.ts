import { beforeEach, describe, expect, test } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { keyInTest } from '../../phone/testing.ts';
import { DEMO_EMAIL } from '../../shared/demoUser.ts';
import {
  getCorporateAccessState,
  getUserInfo,
  purgeNonCurrentUserArtifacts,
  removeUserInfo,
  removeUserToken,
  resolveCorporateAccess,
  resolveLocalStorageUserIds,
  setUserInfo,
  startAccountSession,
  writeSessionKeys,
} from './session.ts';
import { isSlugLikeDisplayName, toUserInfo } from './userInfo.ts';

beforeEach(() => {
  phone.store = memoryStore();
});

const signIn = (id: string, email = `user${id}@mail.org`, name = 'Ayşe') =>
  writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', id],
    ['userEmail', email],
    ['userName', name],
  ]);
const store = (entries: Record<string, unknown>) =>
  phone.store.setMany(Object.entries(entries).map(([key, value]) => [keyInTest(key), JSON.stringify(value)]));
const stored = async (key: string) => JSON.parse((await phone.store.get(keyInTest(key))) ?? 'null');

describe('the current user', () => {
  test('is the demo user on a new phone and after a damaged record', async () => {
    const demo = { id: '0', name: 'Demo User', email: DEMO_EMAIL, demo: true };
    expect(await getUserInfo()).toMatchObject(demo);
    await phone.store.set('user-info', '{"id":');
    expect(await getUserInfo()).toMatchObject(demo);
  });

  test('takes its identity from the session, and a machine-made name is put in order', async () => {
    await store({ 'user-info': { id: '42', name: 'ayse_yilmaz', extra: 1 } });
    await signIn('42', 'Ayse@Mail.org', 'ayse_yilmaz');
    const user = await getUserInfo();
    expect(user).toMatchObject({ id: '42', name: 'Ayse Yilmaz', email: 'ayse@mail.org', demo: false });
    expect(await phone.store.getMany(['userName', 'userEmail'])).toEqual(['Ayse Yilmaz', 'ayse@mail.org']);
    expect(await stored('user-info')).not.toHaveProperty('extra');
  });

  test.each([
    { token: '  ', id: '42', email: 'a@b.org', why: 'a blank token' },
    { token: 't', id: '0', email: 'a@b.org', why: 'the demo id' },
    { token: 't', id: '42', email: DEMO_EMAIL.toUpperCase(), why: 'the demo address' },
  ])('is not signed in with $why', async ({ token, id, email }) => {
    await setUserInfo({ id: '7', email: 'x@y.org' });
    await writeSessionKeys([
      ['user-token', token],
      ['userId', id],
      ['userEmail', email],
    ]);
    expect(await getUserInfo()).toMatchObject({ id: '7', email: 'x@y.org', name: 'Demo User' });
  });

  test('is never half one account and half another while a sign-in runs', async () => {
    await signIn('1');
    const reads = Array.from({ length: 5 }, getUserInfo);
    await Promise.all([...reads, signIn('2', 'b@mail.org', 'Can'), getUserInfo()]);
    expect(await getUserInfo()).toMatchObject({ id: '2', email: 'b@mail.org' });
    await removeUserToken();
    await removeUserInfo();
    expect(await getUserInfo()).toMatchObject({ id: '0', demo: true });
  });
});

test.each([
  ['ayse_yilmaz', true],
  ['anne-marie', true],
  ['Anne-Marie', false],
  ['עדי-לי', false],
  ['ანა-მარია', false],
  ['محمد_علي', true],
  ['Çağlar', false],
])('%s is a machine-made name: %s', (name, expected) => {
  expect(isSlugLikeDisplayName(name)).toBe(expected);
});

test('corporate screens open to members and the demo user only', async () => {
  const access = (user: object) => resolveCorporateAccess(toUserInfo({ id: '7', email: 'a@b.org', ...user }));
  expect(access({}).isAllowed).toBe(false);
  expect(access({ companyId: ' 1001 ' })).toMatchObject({ isAllowed: true, corporateId: '1001' });
  expect(access({ userType: 'Kurumsal_Yonetici' }).isCorporateMember).toBe(true);
  expect((await getCorporateAccessState()).isDemoUser).toBe(true);
});

test('the places to look for data begin with the right one', async () => {
  expect(await resolveLocalStorageUserIds({ demo: true }, '42', '', '42')).toEqual(['0', '42']);
  expect(await resolveLocalStorageUserIds({ id: '42', email: 'a@b.org' }, '42', '17')).toEqual(['42', '17']);
});

describe('a sign-in clears the phone of others', () => {
  const aMeal = (id: string, userId: string) => ({ id, userId, syncStatus: 'synced' });

  test.each([
    { takesDemo: true, owner: '42', why: 'a new account takes over what the demo user has' },
    { takesDemo: false, owner: '0', why: 'from any other it stays with the demo user' },
  ])('but not of the demo’s records: $why', async ({ takesDemo, owner }) => {
    await store({
      VE_CONSUMPTION_LOG: [aMeal('a', '0'), aMeal('b', '17')],
      VE_FRIEND_CHALLENGES: [{ id: 'c', creatorUserId: '0', participants: [{ userId: '0' }] }],
      've-breath-sessions': [{ userId: '0' }],
      'VE_BODY_METRICS:0': { currentWeight: '70' },
      VE_SLEEP_SESSION_DRAFT: { userId: '0' },
    });
    await phone.store.set('waterTargetLiters', '2');
    await startAccountSession(
      { id: '42', email: 'a@b.org' },
      [
        ['user-token', 'secret'],
        ['userId', '42'],
        ['userEmail', 'a@b.org'],
      ],
      takesDemo,
    );
    const syncStatus = takesDemo ? 'pending' : 'synced';
    expect(await stored('VE_CONSUMPTION_LOG')).toEqual([{ id: 'a', userId: owner, syncStatus }]);
    expect(await stored('VE_FRIEND_CHALLENGES')).toMatchObject([
      { creatorUserId: owner, participants: [{ userId: owner }] },
    ]);
    expect(await stored('ve-breath-sessions')).toMatchObject([{ userId: owner }]);
    expect(await stored(`VE_BODY_METRICS:${owner}`)).toEqual({ currentWeight: '70' });
    expect(await stored('VE_SLEEP_SESSION_DRAFT')).toEqual({ userId: owner });
    expect(await phone.store.get('waterTargetLiters')).toBe(takesDemo ? '2' : null);
  });

  test('and keeps only what is its own when another account was here', async () => {
    await purgeNonCurrentUserArtifacts({ userId: '17', email: 'x@y.org' });
    await store({
      VE_CONSUMPTION_LOG: [aMeal('a', '42'), aMeal('b', '17'), aMeal('c', '0')],
      VE_FOODS: [{ id: 'f' }, { id: 'g', userId: '17' }],
      VE_SYNC_QUEUE: [
        { id: 1, payload: { userId: '17' } },
        { id: 2, payload: { user_id: 42 } },
        { id: 3, payload: {} },
      ],
      VE_SLEEP_SESSION_DRAFT: aMeal('night', '17'),
      '@dusme_son_kayit': { userId: '17', riskScore: 90 },
      VE_CONSUMPTION_DELETED_IDS: ['x'],
      'VE_BODY_METRICS:0': {},
      'VE_BODY_METRICS:17': {},
      'VE_BODY_METRICS:42': {},
      'VE_WALK_HISTORY_VERSION:17': 'a', // it goes with the walks
      score_7: {},
      score_42: {},
      RUH_HALI_GECMISI: [{ userId: '17', moods: ['harika'] }],
      'damaged:VE_WALK_HISTORY': 1,
      'VE_DAILY_WELLNESS_SUMMARY:17': {},
    });
    await phone.store.set(keyInTest('VE_STORIES'), 'not json');
    await purgeNonCurrentUserArtifacts({ userId: ' 42 ', email: 'Me@Mail.org' });

    expect((await stored('VE_CONSUMPTION_LOG')).map((row: { id: string }) => row.id)).toEqual(['a', 'c']);
    expect((await stored('VE_SYNC_QUEUE')).map((row: { id: number }) => row.id)).toEqual([2]);
    expect(await stored('VE_FOODS')).toHaveLength(2); // foods without a barcode are on no server
    expect(await stored('VE_CONSUMPTION_DELETED_IDS')).toEqual([]);
    expect(await stored('RUH_HALI_GECMISI')).toEqual([]);
    expect((await phone.store.keys()).filter((key) => /:|_\d|DRAFT/.test(key) && !key.includes('ASIDE'))).toEqual([
      'VE_BODY_METRICS:0',
      'VE_BODY_METRICS:17',
      'VE_BODY_METRICS:42',
      'VE_DAILY_WELLNESS_SUMMARY:17',
      'score_42',
      'score_7',
    ]);
    expect(await phone.store.get('userEmail')).toBe('me@mail.org');

    expect(await stored('@dusme_son_kayit')).toBeNull();
    await store({ '@dusme_son_kayit': { userId: '42' } });
    await purgeNonCurrentUserArtifacts({ userId: '17', email: 'x@y.org' });
    expect(await stored('@dusme_son_kayit')).toEqual({ userId: '17', riskScore: 90 });
  });
});
