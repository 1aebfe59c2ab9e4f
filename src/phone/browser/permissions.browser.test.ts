import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { browserPhone } from './index.ts';

const { permissions } = browserPhone;

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test('explains before the browser asks; after a "no" only a tap brings the question back', async () => {
  const browser = { permission: 'default', requestPermission: vi.fn(async () => (browser.permission = 'granted')) };
  vi.stubGlobal('Notification', browser);
  let isActive = false;
  vi.spyOn(navigator, 'userActivation', 'get').mockImplementation(() => ({ isActive, hasBeenActive: true }));
  const ask = () =>
    permissions.request('POST_NOTIFICATIONS', {
      title: 'Notices',
      message: 'For your medicines',
      buttonPositive: 'Allow',
      buttonNegative: 'Not now',
    });

  const first = ask();
  await page.getByRole('button', { name: 'Not now' }).click();
  expect(await first).toBe('denied');
  expect(await ask()).toBe('denied');
  expect(browser.requestPermission).not.toHaveBeenCalled();

  isActive = true;
  const both = Promise.all([ask(), ask()]); // the second one finds it answered
  await page.getByRole('button', { name: 'Allow' }).click();
  expect(await both).toEqual(['granted', 'granted']);
  browser.permission = 'denied';
  expect(await ask()).toBe('never_ask_again');
});

test('a question that nobody answers blocks no other, and a late answer is heard', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const states = { geolocation: 'granted', microphone: 'prompt' };
  vi.spyOn(navigator.permissions, 'query').mockImplementation(
    async ({ name }) => ({ state: states[name as 'microphone'] }) as PermissionStatus,
  );
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    states.microphone = 'granted';
    return new MediaStream();
  });
  const { promise, resolve: answer } = Promise.withResolvers<void>();
  const requestPermission = vi.fn(() => promise);
  const browser = { permission: 'default', requestPermission };
  vi.stubGlobal('Notification', browser);

  const late = permissions.request('POST_NOTIFICATIONS');
  expect(await permissions.requestMany(['CALL_PHONE', 'ACCESS_FINE_LOCATION'])).toEqual({
    CALL_PHONE: 'denied', // nobody has to be asked
    ACCESS_FINE_LOCATION: 'granted',
  });
  const next = permissions.request('RECORD_AUDIO');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await next).toBe('granted');
  browser.permission = 'granted';
  answer();
  expect(await late).toBe('granted');

  browser.permission = 'default';
  requestPermission.mockReturnValue(new Promise(() => {}));
  const never = permissions.request('POST_NOTIFICATIONS');
  await vi.waitFor(() => expect(requestPermission).toHaveBeenCalledTimes(2));
  await vi.advanceTimersByTimeAsync(600_000);
  expect(await never).toBe('denied');
});

test('what a browser does not know is left out, and what it cannot do is refused', async () => {
  expect(await permissions.requestMany(['BLUETOOTH_SCAN', 'CALL_PHONE', 'ACTIVITY_RECOGNITION'])).toEqual({
    CALL_PHONE: 'denied',
    ACTIVITY_RECOGNITION: 'granted',
  });
  expect(permissions.isDefined('READ_PHONE_STATE')).toBe(true);
  expect(await permissions.check('READ_PHONE_STATE')).toBe(false);
  expect(await permissions.isRefused?.('READ_PHONE_STATE')).toBe(true);
});
