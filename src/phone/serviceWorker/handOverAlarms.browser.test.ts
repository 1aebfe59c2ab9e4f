/*
 * Runs the handover twice against a stubbed server that refuses the token with 401, and reads the
 * stored session after each.
 */
import { expect, test, vi } from 'vitest';
import { store } from '../browser/store.ts';
import { handOverAlarms } from './handOverAlarms.ts';

const registration = {
  pushManager: { getSubscription: async () => ({ endpoint: 'https://push.test' }) },
} as unknown as ServiceWorkerRegistration;

test('a new password that the closed app hears of closes the phone, also to whoever opens it offline', async () => {
  vi.stubGlobal('Notification', { permission: 'granted' });
  const session = () => store.getMany(['user-token', 'userToken', 've_session_closed']);
  let whileAsked = async () => {};
  vi.stubGlobal('fetch', async (address: string) => {
    if (address === '/app-config.json') return Response.json({});
    await whileAsked();
    return Response.json({ reason: 'new_password' }, { status: 401 });
  });
  const signIn = (token: string) =>
    store.setMany([
      ['userId', '7'],
      ['user-token', token],
      ['userToken', token],
    ]);

  await signIn('old');
  // The sign-in lands after `old` was read and before its refusal arrives; the stored `new`
  // differs from the refused token, so the session stays.
  whileAsked = () => signIn('new'); // she is faster
  await handOverAlarms(registration);
  expect(await session()).toEqual(['new', 'new', null]);

  // Now the refused token is still the stored one: both copies go, and user id 7 marks the closed
  // session.
  whileAsked = async () => {};
  await handOverAlarms(registration);
  expect(await session()).toEqual([null, null, '7']);
});
