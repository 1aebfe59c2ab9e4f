import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { request } from '../../core/clients/request.ts';
import { textsReady } from '../../core/i18n/i18n.ts';
import { startBackend } from '../../core/records/testing.ts';
import { isSessionClosed } from '../../core/session/closedSession.ts';
import { signOut } from '../../core/session/endSession.ts';
import { getUserInfo, startAccountSession, writeSessionKeys } from '../../core/session/session.ts';
import { enqueueSyncOperation, getSyncQueue } from '../../core/sync/syncQueue.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { watchRefusedSession } from './refusedSession.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const signIn = (token: string) =>
  writeSessionKeys([
    ['user-token', token],
    ['userToken', token],
    ['userId', '7'],
    ['userEmail', 'ayse@mail.org'],
    ['userName', 'Ayşe'],
  ]);
const aRating = {
  entity: 'exit_rating',
  operation: 'create',
  endpoint: '/endpoints/exit_rating.php?action=create',
  payload: { id: 'r', userId: '7', rating: 4 },
} as const;

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  phone.store = memoryStore();
  phone.push = {
    ...(phone.push as NonNullable<typeof phone.push>),
    getToken: async () => 'push token',
    deleteToken: async () => {},
  };
});

describe('a sign-out', () => {
  test('sends a waiting rating, ends the session on the server and leaves the demo user', async () => {
    await signIn('secret');
    await enqueueSyncOperation(aRating);
    const sent = startBackend();
    await signOut();
    await expect.poll(() => sent.map(({ path }) => path)).toEqual([aRating.endpoint, '/auth/logout']);
    expect(sent[1]?.body).toEqual({ pushToken: 'push token' });
    expect(await phone.store.getMany(['user-token', 'userToken', 'userId', 'user-info'])).toEqual([
      null,
      null,
      null,
      null,
    ]);
    expect(await getUserInfo()).toMatchObject({ id: '0', demo: true });
  });

  test('does not wait for a server that is silent, and keeps what could not be sent', async () => {
    await signIn('secret');
    await enqueueSyncOperation(aRating);
    vi.stubGlobal(
      'fetch',
      (_: string, { signal }: RequestInit) =>
        new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
    );
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const signedOut = vi.fn();
    void signOut().then(signedOut);
    await vi.advanceTimersByTimeAsync(2500);
    expect(signedOut).toHaveBeenCalled();
    expect(await phone.store.get('user-token')).toBeNull();
    expect(await getSyncQueue()).toHaveLength(1);
  });
});

test('a session that the server has ended takes its own token alone, and is told until it is read', async () => {
  const alert = vi
    .spyOn(phone.dialogs, 'alert')
    .mockReturnValueOnce(new Promise(() => {}))
    .mockResolvedValue();
  const watching = watchRefusedSession();
  await signIn('old');
  await getUserInfo();
  await enqueueSyncOperation(aRating);
  vi.stubGlobal('fetch', async () => Response.json({ success: false }, { status: 401 }));

  await Promise.all([request('/a'), request('/b')]);
  await expect.poll(() => alert.mock.calls.length).toBe(1);
  expect(await phone.store.getMany(['user-token', 'userToken', 'userId'])).toEqual([null, null, '7']);
  expect(await getUserInfo()).toMatchObject({ id: '7', demo: false });
  expect(await getSyncQueue()).toHaveLength(1);

  const late = request('/c', { token: 'old' }); // an answer to the old session that comes after the next sign-in
  await signIn('new');
  await late;
  expect(await phone.store.get('user-token')).toBe('new');
  expect(alert).toHaveBeenCalledTimes(1);
  watching.remove();

  watchRefusedSession().remove(); // the app was closed before anybody had read it
  await expect.poll(() => alert.mock.calls.length).toBe(2);
  await expect.poll(() => phone.store.get('ve_session_ended')).toBeNull();

  await phone.store.remove('user-token');
  watchRefusedSession().remove(); // read, but not signed in again
  await expect.poll(() => alert.mock.calls.length).toBe(3);
});

test('a new password closes the phone until the account signs in again; no other end of a session does', async () => {
  const watching = watchRefusedSession();
  onTestFinished(() => watching.remove());
  vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  const answerWith = (reply: Response) => vi.stubGlobal('fetch', async () => reply.clone());
  const signInAgain = (token: string) =>
    startAccountSession({ id: '7', email: 'ayse@mail.org' }, [['user-token', token]], false);
  await signIn('first');

  answerWith(new Response('<html>', { status: 401 })); // of a proxy: the reason is still to come
  await request('/a');
  answerWith(Response.json({ reason: 'new_password' }, { status: 401 }));
  await request('/a');
  await expect.poll(isSessionClosed).toBe(true);
  await signInAgain('second');
  expect(isSessionClosed()).toBe(false);

  answerWith(Response.json({ success: false }, { status: 401 }));
  await request('/a');
  await expect.poll(() => phone.store.get('user-token')).toBeNull();
  expect(isSessionClosed()).toBe(false);

  await signInAgain('third');
  answerWith(Response.json({ reason: 'new_password' }, { status: 401 }));
  await request('/a');
  await expect.poll(isSessionClosed).toBe(true);
  await signOut();
  expect(isSessionClosed()).toBe(false); // the demo is not hers
});

test('the records of an account that was deleted under a former version of the app are asked about too', async () => {
  await textsReady();
  const alert = vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  await signIn('secret');
  await getUserInfo();
  await phone.store.remove('user-token');
  await phone.store.set('ve_account_deleted', '7');
  watchRefusedSession().remove(); // the next start
  await expect.poll(() => alert.mock.calls.length).toBe(1);
  await signOut();
  expect(alert.mock.calls.map(([title]) => title)).toEqual(['Your account has been deleted', 'Keep your records?']);
});
