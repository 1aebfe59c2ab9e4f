/*
 * Runs the sign-out question against an in-memory store and a mocked dialog, from a silent
 * sign-out to one with records still unsent. Each test starts with a new store and a reset mock.
 * `tap` queues the answer for the next dialog, so it has to come before the call that asks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { textsReady } from '../core/i18n/i18n.ts';
import { DETECTION_ON_KEY } from '../core/records/safety/keys.ts';
import { saveStory } from '../core/records/social/stories.ts';
import { startBackend, startOffline } from '../core/records/testing.ts';
import { keepForDemo, TAKE_OVER } from '../core/session/purge.ts';
import { getUserInfo, writeSessionKeys } from '../core/session/session.ts';
import { syncPendingIfConfigured } from '../core/sync/syncQueue.ts';
import { phone } from '../phone/index.ts';
import { memoryStore } from '../phone/memoryStore.ts';
import { askAndSignOut, whatSignOutStops } from './signOutQuestion.ts';

// Hoisted above the imports, so that a module reading `location` while it loads already finds one.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));
const ask = vi.fn<typeof phone.dialogs.alert>();
/** Taps the button of this kind in the next dialog. */
const tap = (style: 'cancel' | 'destructive') =>
  ask.mockImplementationOnce(async (_title, _message, buttons) => {
    buttons?.find((button) => button.style === style)?.onPress?.();
  });

beforeEach(async () => {
  await textsReady();
  phone.store = memoryStore();
  // The reset also clears the recorded calls and drops a queued answer that an earlier test left
  // unused.
  phone.dialogs.alert = ask.mockReset();
  await getUserInfo();
});
/**
 * A missing `user-info` key is what these tests take as proof that the user has left.
 */
const isSignedOut = async () => (await phone.store.get('user-info')) === null;

test('a sign-out that stops nothing asks nothing', async () => {
  expect(await askAndSignOut()).toBe(true);
  expect([ask.mock.calls, await isSignedOut()]).toEqual([[], true]);
});

test('a sign-out says what it would stop, and happens only on a yes', async () => {
  await phone.store.setMany([
    ['waterReminderIntervalHours', '2'],
    [DETECTION_ON_KEY, '1'],
  ]);
  tap('cancel');
  expect([await askAndSignOut(), await isSignedOut()]).toEqual([false, false]);
  // Water stands before falls because the lines follow the order of `RUNNING`, not the order in
  // which checks finish.
  expect(ask.mock.lastCall?.[1]).toBe('Logging out stops on this phone:\n• Water reminders\n• Fall detection');
  tap('destructive');
  expect([await askAndSignOut('Sure?'), await isSignedOut()]).toEqual([true, true]);
  expect(ask.mock.lastCall?.[1]).toMatch(/^Sure\?\n\nLogging out/);
});

test('a sign-out says what waits here without a network or refused by the server, and asks nothing where it can send', async () => {
  startOffline();
  // The unsent check gives up early for a user without an account id, so the test needs a
  // signed-in one.
  await writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', '7'],
    ['userEmail', 'ayse@mail.org'],
  ]);
  await saveStory({ userId: '7', userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 });
  const isAsked = async () => {
    tap('cancel');
    expect([await askAndSignOut(), await isSignedOut()]).toEqual([false, false]);
    expect(ask.mock.lastCall?.[1]).toMatch(/^Some of your records have not been sent yet/);
  };
  await isAsked();
  // The refused sync leaves a retry count above 0. That is why the question comes although the
  // server can now be reached.
  startBackend({ story: 507 }); // the account is full
  await syncPendingIfConfigured();
  await isAsked();
  await keepForDemo('7'); // the account has been deleted
  expect(await whatSignOutStops()).toBe('');
  // With the mark gone the waiting story counts again. This time the server accepts it when the
  // check sends once more, so there is nothing left to ask.
  await phone.store.remove(TAKE_OVER);
  startBackend();
  // Still 2 dialogs, one from each `isAsked`: this sign-out added none.
  expect([await askAndSignOut(), ask.mock.calls.length]).toEqual([true, 2]);
});
