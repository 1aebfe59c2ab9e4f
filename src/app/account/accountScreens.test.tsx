import type { ComponentType } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { DEMO_EMAIL } from '../../shared/demoUser.ts';
import { expectForEverybody, showScreen } from '../../ui/testing.tsx';
import DavetKullanEkrani from './DavetKullanEkrani.tsx';
import EmailOnay from './EmailOnay.tsx';
import HesabimEkrani from './HesabimEkrani.tsx';
import KayitOl from './KayitOl.tsx';
import KurumsalKayitEkrani from './KurumsalKayitEkrani.tsx';
import LoginScreen from './LoginScreen.tsx';
import SifremiUnuttum from './SifremiUnuttum.tsx';

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own
type AnyScreen = ComponentType<any>;
const route = { params: { email: 'a.person.with.a.long.address@department.example.com' } };

const show = (Screen: AnyScreen) => showScreen(Screen, route);

beforeEach(async () => {
  phone.store = memoryStore();
  await phone.store.set('user-info', '{"id":"7","email":"ayse@example.com","name":"Ayşe"}');
  phone.dialogs = { alert: vi.fn().mockResolvedValue(undefined) };
});
afterEach(() => vi.unstubAllGlobals());

test.each<[string, AnyScreen]>([
  ['sign-in', LoginScreen],
  ['registration', KayitOl],
  ['confirmation', EmailOnay],
  ['password reset', SifremiUnuttum],
  ['company', KurumsalKayitEkrani],
  ['invite', DavetKullanEkrani],
  ['own account', HesabimEkrani],
])('%s: everybody can use it, on a small phone, with large and with long texts', async (_, Screen) => {
  await show(Screen);
  vi.stubGlobal('fetch', async () => Response.json({ success: true })); // the reset has a second step
  await expect
    .poll(() => {
      Array.from(document.querySelectorAll<HTMLElement>('[type="submit"]')).at(-1)?.click();
      return document.querySelector('[aria-invalid]');
    })
    .not.toBeNull();
  await expectForEverybody();
});

test('a code can be confirmed later, when the screen no longer knows the address', async () => {
  const answer = vi.fn(async (_path: string, _call: RequestInit) => Response.json({ success: false }));
  vi.stubGlobal('fetch', answer);
  await showScreen(EmailOnay, { params: { email: DEMO_EMAIL } });
  await page.getByLabelText('Email', { exact: true }).fill('ayse@example.com');
  await page.getByLabelText('Confirmation code').fill('123456');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => answer.mock.lastCall?.[1].body).toBe('{"email":"ayse@example.com","code":"123456"}');
});

test('nobody is told that a password was changed when it was not', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.stubGlobal('fetch', async () => Response.json({ success: false }));
  await show(HesabimEkrani);
  for (const label of ['Current password', 'New password', 'Repeat new password']) {
    await page.getByLabelText(label, { exact: true }).fill('gizli1');
  }
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => vi.mocked(phone.dialogs.alert).mock.lastCall?.[0]).toBe('Password could not be updated');
  await expect.element(page.getByLabelText('Current password')).toHaveValue('gizli1');
});

test('the demo user finds the way to an account, and no password to change', async () => {
  phone.store = memoryStore();
  await show(HesabimEkrani);
  await expect.element(page.getByRole('button', { name: 'Sign up or log in' })).toBeVisible();
  expect(page.getByLabelText('Current password').query()).toBeNull();
});

test('a refused form leads to the field to mend, a second tap sends nothing', async () => {
  const answers = vi.fn(() => new Promise<Response>(() => {}));
  vi.stubGlobal('fetch', answers);
  await show(LoginScreen);
  await page.getByRole('textbox', { name: 'Email or username' }).fill('ayse');
  await userEvent.keyboard('{Enter}');
  const password = page.getByLabelText('Password', { exact: true });
  await expect.element(password).toHaveFocus();
  await expect.element(password).toHaveAccessibleDescription('Please fill this in.');
  await page.getByRole('button', { name: 'Show password' }).click();
  await password.fill('gizli1');
  await expect.element(password).toHaveAttribute('type', 'text');
  await password.click();
  await userEvent.keyboard('{Enter}{Enter}');
  await page.getByRole('button', { name: 'Signing in...' }).click({ force: true });
  expect(answers).toHaveBeenCalledTimes(1);
});
