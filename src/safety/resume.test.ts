import { afterEach, expect, test, vi } from 'vitest';
import { clearAllStorage } from '../core/session/session.ts';
import { noteSignOut, noteUserChange } from '../core/session/signOuts.ts';
import { phone } from '../phone/index.ts';
import { resumeSafetyIfNeeded } from './resumeIfNeeded.ts';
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
const enter = async (id?: string) => {
  if (id) await signIn(id, id);
  noteUserChange();
  await Promise.all([resumeSafetyIfNeeded(), resumeSafetyIfNeeded()]);
  await pass(1000);
  return aktifMi();
};

test('detection that was on at a sign-out is on again for the same user, and for nobody else', async () => {
  const { motion } = await aPhone();
  motion.onlyWhileOpen = true;
  const toasts = vi.spyOn(phone.toasts, 'show').mockReturnValue();
  vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  const seen: boolean[] = [];
  for (const id of ['7', '8', undefined, '7', undefined]) {
    seen.push(await enter(id));
    if (seen.length === 1 || seen.length === 3) await safety.engine.start();
    await signOut();
    expect(aktifMi()).toBe(false);
  }
  expect(seen).toEqual([false, false, false, true, true]);
  expect(toasts).toHaveBeenCalledTimes(2); // once each time, though start and entry may coincide

  await enter('7');
  await safety.engine.stop();
  await signOut();
  expect(await enter('7')).toBe(false);
});
