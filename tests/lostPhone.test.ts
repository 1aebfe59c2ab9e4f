import type { Page } from 'playwright/test';
import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { openSession } from '../server/accounts/sessions.ts';
import { ownerInTest } from '../server/testing/ownerInTest.ts';
import { dismiss, field, signIn } from './accountSteps.ts';
import findBarriers from './axe.ts';
import { expect, type JourneyServer, navigationOf, openRoute, shown } from './journey.ts';
import { holdPhone, MOTION_PERMISSIONS } from './motion.ts';
import { test } from './phones.ts';
import { onScreen, openApp, press } from './screens.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' }, permissions: MOTION_PERMISSIONS });

const OWNER = { name: 'Gülizar Kaya', email: 'gulizar@example.com' };
/** What only she may read on her phone. */
const PRIVATE = /Gülizar|gulizar|Nermin|555 010 20 30|Mantı|Ihlamur/;
const CLOSED = 'The password of this account has been changed.';

async function createOwner({ db }: JourneyServer) {
  const passwordHash = await hashPassword('first secret');
  const id = await createAccount(db, { ...OWNER, passwordHash, emailProvenAt: new Date().toISOString() });
  return { id: ownerInTest(id), ...OWNER };
}

const emergencySettings = (userId: string) => ({
  userId,
  countdownSeconds: 60,
  contacts: [{ id: 'contact-1', name: 'Nermin', phone: '+90 555 010 20 30', email: '', allowSms: true }],
});

/** On another phone of hers. */
async function changePassword({ db, url }: JourneyServer, userId: string) {
  const headers = { Authorization: `Bearer ${await openSession(db, userId)}`, 'Content-Type': 'application/json' };
  const body = JSON.stringify({ mevcutSifre: 'first secret', yeniSifre: 'second secret' });
  expect((await fetch(`${url}/auth/change-password`, { method: 'POST', headers, body })).ok).toBe(true);
}

/** All that can be read on the page, covered screens and fields included. */
const textOn = (page: Page) =>
  page.evaluate(() => {
    const fields = document.querySelectorAll<HTMLInputElement>('input, textarea');
    return [document.title, document.body.textContent, ...Array.from(fields, ({ value }) => value)].join('\n');
  });

test('after a new password the old phone shows nothing on any screen, and all of it again to its owner', async ({
  server,
  openPhone,
}) => {
  test.setTimeout(240_000);
  const owner = await createOwner(server);
  const lost = await openPhone(owner);
  await lost.call('writeJSON', `VE_EMERGENCY_SETTINGS:${owner.id}`, emergencySettings(owner.id));
  const meal = {
    userId: owner.id,
    kind: 'food',
    title: 'Mantı',
    amountLabel: '1',
    calories: 500,
    waterGlasses: 0,
  } as const;
  await lost.call('saveConsumptionEntry', meal);
  const page = await openApp(lost, 'SuTakipAnimasyon');
  const other = await openApp({ page: await lost.context.newPage() }, 'DavetKullan');
  await expect(shown(other)).toContainText(OWNER.email);
  await openRoute(other, 'ProfilAcilKontak');
  await expect(shown(other).getByLabel('Name').first()).toHaveValue('Nermin');
  await shown(other).getByLabel('Name').last().fill('Ihlamur');

  await lost.context.setOffline(true);
  await press(page, 'Add water');
  await changePassword(server, owner.id);
  await lost.context.setOffline(false);
  await dismiss(page, CLOSED);
  await onScreen(page, 'Login');
  for (const tab of [page, other]) {
    await expect(field(tab, 'Password')).toBeVisible();
    expect(await textOn(tab)).not.toMatch(PRIVATE);
  }
  expect(await findBarriers(page)).toEqual([]);

  await lost.context.setOffline(true);
  await page.reload();
  await dismiss(page, CLOSED);
  const navigation = await navigationOf(page);
  const waysIn: string[] = [];
  for (const route of await navigation.evaluate((stack): string[] => stack.getState().routeNames)) {
    await navigation.evaluate(
      (stack, name) => stack.reset({ index: 1, routes: [{ name: 'Profil' }, { name }] }),
      route,
    );
    await expect(shown(page).locator('main')).toBeVisible();
    if (!(await shown(page).getByText(CLOSED).count())) waysIn.push(route);
    expect.soft(await textOn(page), route).not.toMatch(PRIVATE);
  }
  const registering = ['KayitOl', 'EmailOnay', 'SifremiUnuttum', 'KurumsalKayit', 'KurumsalKayitEkrani', 'DavetKullan'];
  expect(waysIn).toEqual([...registering, 'DilSecici', 'TanitimEkrani']);

  await lost.context.setOffline(false);
  await openRoute(page, 'Login');
  await signIn(page, OWNER.email, 'second secret');
  await onScreen(other, 'AnaSayfaCanliEntegre');
  await openRoute(page, 'ProfilAcilKontak');
  await expect(shown(page).getByLabel('Name').first()).toHaveValue('Nermin');
  const glasses = () => server.db.selectFrom('readings').select('value').where('metric', '=', 'water').execute();
  await expect.poll(glasses).toEqual([{ value: 1 }]);
});

test('a fall with a phone that a new password has closed is counted down, and calls its contact', async ({
  server,
  openPhone,
}) => {
  test.slow();
  const owner = await createOwner(server);
  const phone = await openPhone(owner, undefined, new Date());
  await phone.call('writeJSON', `VE_EMERGENCY_SETTINGS:${owner.id}`, emergencySettings(owner.id));
  const { page } = phone;
  const held = await holdPhone(page);
  await openApp(phone, 'DusmeAlgilama');
  await shown(page).getByRole('switch', { name: 'Fall Monitoring' }).click();
  await expect(shown(page).getByText(/Not watching right now/)).toBeVisible();
  // A service worker that takes over in the middle of a reload would load the page once more.
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);

  await changePassword(server, owner.id);
  await page.reload();
  await dismiss(page, CLOSED);
  await page.reload();
  await dismiss(page, CLOSED);
  await page.clock.fastForward(15_000);
  await held.fall();
  await expect(page.getByRole('dialog', { name: 'Emergency countdown' })).toBeVisible();
  await page.clock.fastForward(60_000);
  const help = page.getByRole('dialog', { name: 'Nobody has been reached' });
  await expect(help.getByRole('button', { name: 'Call Nermin' })).toBeVisible();
  await help.getByRole('button', { name: 'No more help needed' }).click();
  await expect(help).toBeHidden();
  await expect(field(page, 'Password')).toBeVisible();
  expect(await textOn(page)).not.toMatch(PRIVATE);
});
