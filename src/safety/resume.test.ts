import { afterEach, expect, test, vi } from 'vitest';
import { clearAllStorage } from '../core/session/session.ts';
import { noteSignOut, noteUserChange } from '../core/session/signOuts.ts';
import { phone } from '../phone/index.ts';
import { keepSafetyOn } from './resumeIfNeeded.ts';
import { aktifMi, safety } from './safety.ts';
import { aPhone, pass, signIn } from './testPhone.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

afterEach(() => void vi.useRealTimers());

const signOut = async () => {
  noteSignOut();
  await clearAllStorage();
  noteUserChange();
  await pass(1000);
};
const enter = async (id: string) => {
  await signIn(id, id);
  noteUserChange();
  await pass(1000);
};

test('detection that was on at a sign-out is on again for the same user, and for nobody else', async () => {
  await aPhone();
  vi.spyOn(phone.toasts, 'show').mockReturnValue();
  vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  const following = keepSafetyOn();
  await safety.engine.start();
  await pass(1000);
  const seen = [aktifMi()];
  for (const id of ['8', '7']) {
    await signOut();
    seen.push(aktifMi());
    await enter(id);
    seen.push(aktifMi());
  }
  expect(seen).toEqual([true, false, false, false, true]);

  await safety.engine.stop();
  await signOut();
  await enter('7');
  expect(aktifMi()).toBe(false);
  following.remove();
});
