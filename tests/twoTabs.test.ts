import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { dismiss, signIn } from './accountSteps.ts';
import { findChromium } from './findChromium.ts';
import { expect, openRoute, shown, startDemo, test } from './journey.ts';
import { figure, onScreen, openApp, press } from './screens.ts';

test.use({
  contextOptions: { reducedMotion: 'reduce' },
  permissions: ['notifications', 'screen-wake-lock', 'geolocation', 'microphone'],
  geolocation: { latitude: 41, longitude: 29 },
  launchOptions: { executablePath: findChromium(), args: ['--use-fake-device-for-media-stream'] },
});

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

test('a walk and a night run in one tab; another one says so, starts none, and follows to their end', async ({
  context,
  page,
}) => {
  test.slow();
  await startDemo(page);
  const other = await context.newPage();
  await startDemo(other);
  const openInBoth = async (route: string) => {
    await openRoute(page, route);
    await openRoute(other, route);
  };

  await openInBoth('YurumeyeBasla');
  await press(page, 'Start Walking');
  let fixes = 0;
  const standAt = (latitude: number, isTaken: () => Promise<void>) =>
    expect(async () => {
      // A receiver reports a position again and again.
      await context.setGeolocation({ latitude, longitude: 29, accuracy: 5 + (++fixes % 2) });
      await isTaken();
    }).toPass();
  await standAt(41, () => expect(shown(page)).toContainText('Local route is being used.', { timeout: 1000 }));
  await standAt(41.0001, () => expect(figure(page, 'KM')).toHaveText('0.01', { timeout: 1000 }));
  await expect(shown(other)).toContainText('This walk is being recorded in another tab.');
  await expect(figure(other, 'KM')).toHaveText('0.01');
  await press(page, 'Pause');
  await press(other, 'Resume');
  await expect(shown(page)).toContainText('This walk is being recorded in another tab.');
  await press(other, 'Complete');
  await expect(shown(page).getByRole('button', { name: 'Start Walking' })).toBeVisible();
  await expect(figure(page, 'KM')).toHaveText('0.00');

  await page.addLocatorHandler(page.getByRole('dialog', { name: 'Night Recording' }), (dark) => dark.click());
  await openInBoth('UykuTakipEkrani');
  await press(page, 'Track My Sleep');
  await expect(shown(page)).toContainText('Sleep tracking started.');
  await expect(shown(other)).toContainText('Another tab is recording this night.');
  await expect(shown(other).getByRole('button', { name: 'Track My Sleep' })).toBeDisabled();
  await expect(shown(page)).toContainText(/Total sleep tracking: (0\.)?[1-9]/);
  await other.reload();
  await openRoute(other, 'UykuTakipEkrani');
  await expect(shown(other)).toContainText('Another tab is recording this night.');
  await expect(shown(page)).toContainText('Sleep tracking started.');
  await press(page, 'Stop Tracking');
  await expect(shown(other)).toContainText(/Total sleep tracking: (0\.)?[1-9]/);
  await expect(shown(other).getByRole('button', { name: 'Track My Sleep' })).toBeEnabled();
});
