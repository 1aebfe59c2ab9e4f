import { phone, type StoredText } from '../../phone/index.ts';
import { sharedAtOnce } from '../../shared/async.ts';
import {
  DEMO_LOCAL_STORAGE_USER_ID,
  isAccountEmail,
  isAccountId,
  isDemoEmail,
  isDemoId,
} from '../../shared/demoUser.ts';
import { CLOSED_ACCOUNT, readSessionClosed } from './closedSession.ts';
import { CLEANUP_MARKER, clearForeignData, handOver, TAKE_OVER, takeOverOf, VALUES_OWNER } from './purge.ts';
import {
  accountName,
  type CorporateAccessState,
  DEMO_USER,
  inferIsDemoUser,
  resolveCorporateAccess,
  toStoredUser,
  toUserInfo,
  type UserInfo,
} from './userInfo.ts';

export { DEMO_EMAIL, DEMO_LOCAL_STORAGE_USER_ID } from '../../shared/demoUser.ts';
export { type CorporateAccessState, resolveCorporateAccess, type UserInfo } from './userInfo.ts';

const USER_KEYS = ['user-info', 'userInfo', 'user_info', 'userEmail', 'userName', 'userId'];
const TOKEN_KEYS = ['user-token', 'userToken', 'userEmail', 'userName', 'userId'];

/** Every write of the session's keys holds this lock, or a reader would write stale ones back. */
const withSessionLock = <T>(work: () => Promise<T>): Promise<T> => phone.store.inTurn('session', work);

/** Runs the work under the session lock. A failure is logged and returns `otherwise`. */
const guarded = <T>(tag: string, otherwise: T, work: () => Promise<T>): Promise<T> =>
  withSessionLock(work).catch((error) => {
    console.warn(tag, error);
    return otherwise;
  });

const demoUser = () => toUserInfo(DEMO_USER);

const IDENTITY_KEYS = ['userEmail', 'userName', 'userId', 'user-token'] as const;

/** Signed in means a token, an account id and an account's address. */
const isRealSession = (email: string, id: string, token: string) =>
  token.trim() !== '' && isAccountId(id) && isAccountEmail(email);

async function storeDemoUser(): Promise<UserInfo> {
  await phone.store.set('user-info', JSON.stringify(DEMO_USER));
  return demoUser();
}

function readRecord(stored: string | null): Partial<UserInfo> | null {
  try {
    return JSON.parse(stored || 'null') as Partial<UserInfo> | null;
  } catch {
    console.warn('⚠️ user-info JSON bozuk, demo ile sıfırlanıyor.');
    return null;
  }
}

async function readUser(): Promise<UserInfo> {
  const [clearedFor = null, formerUser = null, takeOver = null, ...texts] = await phone.store.getMany([
    CLEANUP_MARKER,
    VALUES_OWNER,
    TAKE_OVER,
    'user-info',
    ...IDENTITY_KEYS,
  ]);
  const [stored, ...rest] = texts;
  const [userEmail, userName, userId, token] = rest.map((text) => text ?? '') as [string, string, string, string];
  const signedIn = isRealSession(userEmail, userId, token);
  const record = readRecord(stored ?? null);
  await handOver(signedIn ? userId : (record?.id ?? ''), formerUser, takeOver);
  if (!record && !signedIn) return storeDemoUser();

  const user = toUserInfo(record ?? { name: '' });
  if (signedIn) {
    user.id = userId.trim();
    user.email = userEmail.trim().toLowerCase();
    user.demo = false;
    user.name = accountName(user.name, userName, user.email);
    await clearForeignData(user.id, user.email, clearedFor);
  }

  const wanted: StoredText[] = [
    ['user-info', JSON.stringify(user)],
    ['userEmail', user.email.trim()],
    ['userName', user.name.trim()],
    ['userId', user.id.trim()],
  ];
  const changed = wanted.filter(([, text], i) => text !== texts[i]);
  if (changed.length > 0) await phone.store.setMany(changed);
  return user;
}

/** The current user. There always is one: without a session it is the demo user. */
export const getUserInfo = (): Promise<UserInfo> =>
  withSessionLock(readUser).catch((error) => {
    console.warn('getUserInfo() hata:', error);
    return demoUser();
  });

const recordOf = (info: Partial<UserInfo>): StoredText => [
  'user-info',
  JSON.stringify({ ...toStoredUser(info), demo: inferIsDemoUser(info) }),
];

/** Replaces the stored record whole: pass every field that is to be kept. @public */
export const setUserInfo = (info: Partial<UserInfo>): Promise<void> =>
  guarded('setUserInfo() hata:', undefined, () => phone.store.set(...recordOf(info)));

/** Changes fields of this user's record in one turn with the read. Does nothing once somebody else has signed in. */
export const changeUserInfo = (userId: string, fields: Partial<UserInfo>): Promise<void> =>
  withSessionLock(async () => {
    const before = await readUser();
    if (before.id !== userId) return;
    const user = { ...before, ...fields };
    const entry = recordOf(user);
    if (entry[1] === JSON.stringify(before)) return;
    await phone.store.setMany([entry, ['userName', user.name]]);
    phone.events.emit('ve_store_change', [entry[0]]);
  });

/** Writes session keys (`userId`, `userEmail`, `userName`, tokens) in one go, under the session lock. */
export const writeSessionKeys = (entries: StoredText[]): Promise<void> =>
  withSessionLock(() => phone.store.setMany(entries));

/** Makes this the current user: the record and the session's keys in one write. */
export const startSession = (info: Partial<UserInfo> & Pick<UserInfo, 'id' | 'email' | 'name'>): Promise<void> =>
  writeSessionKeys([['userId', info.id], ['userEmail', info.email], ['userName', info.name], recordOf(info)]);

/**
 * Makes an account the current user, with all that the demo user has recorded if `takesDemo`. In one turn, so that of two
 * sign-ins at the same moment neither comes between. Rejects when the phone cannot store the session.
 */
export const startAccountSession = (
  info: Partial<UserInfo> & Pick<UserInfo, 'id'>,
  keys: StoredText[],
  takesDemo: boolean,
): Promise<void> =>
  withSessionLock(async () => {
    const takeOver = takesDemo ? takeOverOf(DEMO_LOCAL_STORAGE_USER_ID, info.id) : '';
    await phone.store.setMany([...keys, recordOf(info), [TAKE_OVER, takeOver], [CLOSED_ACCOUNT, '']]);
    await readSessionClosed();
    await readUser().catch((error) => console.warn('getUserInfo() hata:', error));
  });

/** @public */
export const removeUserInfo = () =>
  guarded('removeUserInfo() hata:', undefined, () => phone.store.removeMany(USER_KEYS));

export const getUserToken = async (): Promise<string | null> => {
  try {
    return (await phone.store.get('user-token')) || null;
  } catch (error) {
    console.warn('getUserToken() hata:', error);
    return null;
  }
};

/** @public */
export const setUserToken = async (token: string): Promise<void> => {
  if (typeof token !== 'string' || token === '') return;
  await guarded('setUserToken() hata:', undefined, () => phone.store.set('user-token', token));
};

/** @public */
export const removeUserToken = () =>
  guarded('removeUserToken() hata:', undefined, () => phone.store.removeMany(TOKEN_KEYS));

/**
 * The backend refuses this token: the phone forgets it, and it alone. False when it holds another one by now. A new
 * password closes the phone too.
 */
export const dropUserToken = (refused: string, isByPassword = false): Promise<boolean> =>
  guarded('dropUserToken() hata:', false, async () => {
    const [token, userId] = await phone.store.getMany(['user-token', 'userId']);
    if (token !== refused) return false;
    // First: were the app closed in between, the token would bring the same answer again.
    if (isByPassword && userId) await phone.store.set(CLOSED_ACCOUNT, userId);
    await phone.store.removeMany(['user-token', 'userToken']);
    await readSessionClosed();
    return true;
  });

export const clearAllStorage = () =>
  guarded('clearAllStorage() hata:', undefined, async () => {
    await phone.store.removeMany([...USER_KEYS, ...TOKEN_KEYS]);
    await readSessionClosed();
  });

/** Whether the backend has ended the account's session. Its records are still here, and wait until it signs in again. */
export const isSignedOutByServer = async (): Promise<boolean> => {
  const [userId, token] = await phone.store.getMany(['userId', 'user-token']).catch(() => []);
  return isAccountId(userId) && !token;
};

export const purgeNonCurrentUserArtifacts = ({ userId, email }: { userId: string; email: string }): Promise<void> =>
  withSessionLock(async () => clearForeignData(userId, email, await phone.store.get(CLEANUP_MARKER).catch(() => null)));

export const getCorporateAccessState = async (): Promise<CorporateAccessState> =>
  resolveCorporateAccess(await getUserInfo());

/** True when the current user is the demo user, whose records stay on the phone. */
export async function isDemoLocalOnlyMode(user?: Partial<UserInfo> | null): Promise<boolean> {
  if (user) {
    if (inferIsDemoUser(user)) return true;
    if (isAccountId(user.id)) return false;
  }
  try {
    const stored = JSON.parse((await phone.store.get('user-info')) || 'null') as Partial<UserInfo> | null;
    return stored !== null && (stored.demo === true || isDemoId(stored.id) || isDemoEmail(stored.email));
  } catch (error) {
    if (!(error instanceof SyntaxError)) console.warn('Demo modu okunamadi', error);
    return false;
  }
}

/** The id under which this user's data is stored. */
export async function resolveLocalStorageUserId(user: Partial<UserInfo> | null, id: string): Promise<string> {
  if (await isDemoLocalOnlyMode(user)) return DEMO_LOCAL_STORAGE_USER_ID;
  return String(id ?? '').trim() || DEMO_LOCAL_STORAGE_USER_ID;
}

/** The current user, with the id under which their records are stored. The sections of a screen share one read. */
export const getCurrentUser = sharedAtOnce(async (): Promise<UserInfo> => {
  const user = await getUserInfo();
  return { ...user, id: await resolveLocalStorageUserId(user, user.id) };
});

/** All ids under which data of this user may be stored, the right one first. @public */
export async function resolveLocalStorageUserIds(user: Partial<UserInfo> | null, ...ids: string[]): Promise<string[]> {
  const first = await resolveLocalStorageUserId(user, ids[0] ?? '');
  return [...new Set([first, ...ids.map((id) => String(id ?? '').trim())])].filter(Boolean);
}
