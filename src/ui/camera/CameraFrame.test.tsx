/*
 * Plays through a permission request that is answered only after the app has gone to the
 * background.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type Phone, phone } from '../../phone/index.ts';
import { showScreen } from '../testing.tsx';
import { CameraFrame } from './CameraFrame.tsx';

test('a permission that is given after the app was left does not open the camera behind its back', async () => {
  // Held open by hand, so that the app can leave between the tap and the answer.
  const answer = Promise.withResolvers<'granted'>();
  const open = vi.fn();
  phone.camera = {
    hasBackCamera: async () => true,
    permission: async () => 'not-determined',
    requestPermission: () => answer.promise,
    open,
  } satisfies Partial<Phone['camera']> as unknown as Phone['camera'];
  // Replaced by the spy below once the component subscribes.
  let leave = () => {};
  vi.spyOn(phone.appState, 'onChange').mockImplementation((listener) => {
    leave = () => listener('background');
    return { remove: () => {} };
  });
  await showScreen(() => <CameraFrame reason="To take a photo" />, {});
  await page.getByRole('button', { name: /allow camera/i }).click();
  leave();
  answer.resolve('granted');
  await answer.promise;
  // Gives React a frame and a timer turn to render; checking earlier could pass before a wrong
  // `open` had its chance.
  await new Promise((rendered) => requestAnimationFrame(() => setTimeout(rendered)));
  expect(open).not.toHaveBeenCalled();
});
