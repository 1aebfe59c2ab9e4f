import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { writeSessionKeys } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { navigation, showScreen } from '../testing.tsx';
import { FromServer, ServerFailureLine } from './FromServer.tsx';

const reload = vi.fn();
const Screen = () => (
  <>
    <FromServer of={{ isRefreshing: false, reload }} hasFailed />
    <ServerFailureLine />
  </>
);

test('who was signed out by the server is led to the sign-in, anybody else may try again', async () => {
  phone.store = memoryStore();
  await writeSessionKeys([
    ['userId', '7'],
    ['user-token', 'secret'],
  ]);
  const signedIn = await showScreen(Screen, undefined);
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(reload).toHaveBeenCalled();
  await expect.element(page.getByRole('status').filter({ hasText: /could not be reached/ })).toBeVisible();
  await signedIn.unmount();

  await phone.store.remove('user-token');
  await showScreen(Screen, undefined);
  await expect.element(page.getByRole('status').filter({ hasText: /session has ended/ })).toBeVisible();
  await page.getByRole('button', { name: 'Login' }).first().click();
  expect(navigation.navigate).toHaveBeenCalledWith('Login');
});
