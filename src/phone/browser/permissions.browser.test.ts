import { afterEach, expect, test, vi } from 'vitest';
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

test('what a browser does not know is left out, and what it cannot do is refused', async () => {
  expect(await permissions.requestMany(['BLUETOOTH_SCAN', 'CALL_PHONE', 'ACTIVITY_RECOGNITION'])).toEqual({
    CALL_PHONE: 'denied',
    ACTIVITY_RECOGNITION: 'granted',
  });
  expect(permissions.isDefined('READ_PHONE_STATE')).toBe(true);
  expect(await permissions.check('READ_PHONE_STATE')).toBe(false);
});
