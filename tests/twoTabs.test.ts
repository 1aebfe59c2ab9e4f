import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { dismiss, signIn } from './accountSteps.ts';
import { expect, openRoute, test } from './journey.ts';
import { figure, onScreen, openApp, press } from './screens.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });

test('when the user changes in one tab, the other one leaves what it shows and goes on as the new user', async ({
  context,
  page,
  server,
}) => {
  test.slow(); // two tabs, and a busy machine checks passwords slowly
  const emailProvenAt = new Date().toISOString();
  const passwordHash = await hashPassword('secret');
  const createMember = (name: string) =>
    createAccount(server.db, { name, email: `${name}@example.com`, emailProvenAt, passwordHash });
  const [deniz, ayla] = [await createMember('deniz'), await createMember('ayla')];
  const drinkAGlass = async () => {
    await press(other, 'Add water');
    await expect(figure(other, 'So far')).toHaveText('1');
  };

  await page.goto('/');
  await press(page, 'Login');
  await signIn(page, 'deniz@example.com', 'secret');
  const other = await openApp({ page: await context.newPage() }, 'SuTakipAnimasyon');
  await drinkAGlass();
  await openRoute(page, 'AyarlarEkrani');
  await press(page, 'Log Out');
  await onScreen(other, 'IlkEkran');

  await dismiss(page, 'You have been signed out');
  await signIn(page, 'ayla@example.com', 'secret');
  await onScreen(other, 'AnaSayfaCanliEntegre');
  await openRoute(other, 'SuTakipAnimasyon');
  await drinkAGlass();
  const owners = () => server.db.selectFrom('readings').select('owner').where('metric', '=', 'water').execute();
  await expect.poll(owners).toEqual([{ owner: deniz }, { owner: ayla }]);
});
