import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { textsReady } from '../../core/i18n/i18n.ts';
import { startBackend } from '../../core/records/testing.ts';
import { writeSessionKeys } from '../../core/session/session.ts';
import { type Push, phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { allowNotices } from '../noticePermission.ts';
import { aNoticeBoard, aSpeechEngine } from '../testing.ts';
import { silenceDevice } from '../userChange.ts';
import { registerCurrentUserPushToken } from './pushRegistration.ts';
import { startPush } from './startPush.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

let engine: ReturnType<typeof aSpeechEngine>;
let notices: ReturnType<typeof aNoticeBoard>;
let deliver: Parameters<Push['onMessage']>[0];
let subscriptions: string[];
let sessions = 0;

const signIn = () => {
  sessions += 1;
  return writeSessionKeys([
    ['user-token', `session ${sessions}`],
    ['userId', '7'],
    ['userEmail', 'ayse@mail.org'],
    ['userName', 'Ayşe'],
  ]);
};

beforeAll(textsReady);
beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 12) });
  phone.store = memoryStore();
  phone.device = { uniqueId: async () => 'abc', appVersion: () => '1.2' };
  engine = aSpeechEngine();
  notices = aNoticeBoard();
  subscriptions = [];
  phone.push = {
    setAutoInit: async () => {},
    async getToken() {
      subscriptions.push('token');
      return 'token';
    },
    async deleteToken() {
      subscriptions = [];
    },
    onTokenRefresh: () => ({ remove: () => {} }),
    onMessage(listener) {
      deliver = listener;
      return { remove: () => {} };
    },
  };
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the push token', () => {
  test('is registered for whoever is signed in, never for the demo user', async () => {
    const sent = startBackend();
    expect(await registerCurrentUserPushToken()).toBeNull();
    expect(subscriptions).toEqual([]);
    await signIn();
    expect(await registerCurrentUserPushToken()).toBe('token');
    expect(sent).toEqual([
      {
        path: '/api/push/register',
        body: {
          userId: '7',
          pushToken: 'token',
          platform: 'android',
          appBuild: '1.2',
          deviceName: 'android-device:abc',
        },
      },
    ]);
  });

  test('is registered at the start and whenever it may have changed', async () => {
    const sent = startBackend();
    await signIn();
    let renew = () => {};
    let comeBack = (_state: string) => {};
    (phone.push as Push).onTokenRefresh = (listener) => {
      renew = listener;
      return { remove: () => {} };
    };
    vi.spyOn(phone.appState, 'onChange').mockImplementation((listener) => {
      comeBack = listener;
      return { remove: () => {} };
    });
    const timesAfter = async (ms: number) => {
      await vi.advanceTimersByTimeAsync(ms);
      return sent.filter(({ path }) => path === '/api/push/register').length;
    };
    const end = startPush();
    expect(await timesAfter(100)).toBe(1);
    renew();
    expect(await timesAfter(100)).toBe(2);
    comeBack('active');
    expect(await timesAfter(100)).toBe(3);
    vi.spyOn(phone.permissions, 'request').mockResolvedValue('granted');
    await allowNotices();
    expect(await timesAfter(100)).toBe(4);
    expect(await timesAfter(12_000)).toBe(5);
    end();
  });

  test('does not count as registered when the backend refuses it', async () => {
    startBackend({ '/api/push/register': 500 });
    await signIn();
    expect(await registerCurrentUserPushToken()).toBeNull();
  });

  test('is given up by a sign-out, also one that comes while it is being asked for, until the next sign-in', async () => {
    const sent = startBackend();
    await signIn();
    const { promise: answer, resolve } = Promise.withResolvers<void>();
    const { getToken } = phone.push as Push;
    (phone.push as Push).getToken = () => answer.then(getToken);
    const registering = registerCurrentUserPushToken();
    await vi.advanceTimersByTimeAsync(10);
    await silenceDevice();
    resolve();
    expect(await registering).toBeNull();
    expect(await registerCurrentUserPushToken()).toBeNull(); // the session's keys are still there
    expect([subscriptions, sent]).toEqual([[], []]);

    await signIn();
    expect(await registerCurrentUserPushToken('7')).toBe('token');
  });

  test('stays with the next user when the last one’s request ends late', async () => {
    startBackend();
    await signIn();
    const { promise: answer, resolve } = Promise.withResolvers<void>();
    const { getToken } = phone.push as Push;
    (phone.push as Push).getToken = () => answer.then(getToken);
    const late = registerCurrentUserPushToken();
    await vi.advanceTimersByTimeAsync(10);
    await silenceDevice();
    await signIn();
    resolve();
    expect(await late).toBeNull();
    expect(await registerCurrentUserPushToken()).toBe('token');
    expect(subscriptions).not.toEqual([]);
  });
});

test('a push service that never answers holds up neither reminders nor a sign-out', async () => {
  startBackend();
  await signIn();
  await phone.store.set('waterReminderIntervalHours', '1');
  const never = () => new Promise<never>(() => {});
  Object.assign(phone.push as Push, { getToken: never, deleteToken: never });
  const end = startPush();
  await vi.advanceTimersByTimeAsync(100);
  expect(notices.planned.size).toBe(48);
  const silenced = silenceDevice();
  await vi.advanceTimersByTimeAsync(3000);
  await silenced;
  expect(notices.planned.size).toBe(0);
  end();
});

test.each<{ push: Parameters<typeof deliver>[0]; hour?: number; shown: string[]; heard: string[] }>([
  {
    push: { notification: { body: 'Well done' }, data: { voiceMessage: 'Bravo' } },
    shown: ['Well done'],
    heard: ['Bravo'],
  },
  { push: { data: { title: 'Club', body: ' Come along ' } }, shown: ['Come along'], heard: ['Come along'] },
  { push: { data: { voiceMessage: 'Bravo' } }, shown: [], heard: [] },
  { push: { data: { body: 'Night offer' } }, hour: 23, shown: ['Night offer'], heard: [] },
])('the push $push is shown as $shown and spoken as $heard', async ({ push, hour = 12, shown, heard }) => {
  startBackend();
  const end = startPush();
  await vi.advanceTimersByTimeAsync(100);
  notices.shown.length = 0;
  vi.setSystemTime(new Date(2026, 4, 4, hour));
  deliver(push);
  await vi.advanceTimersByTimeAsync(5000);
  expect(notices.shown.map(({ message }) => message)).toEqual(shown);
  expect(engine.heard).toEqual(heard);
  end();
});
