import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright/test';
import { SMTPServer } from 'smtp-server';
import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { appointManager, keepCompany } from '../server/companies/companies.ts';
import { invite } from '../server/companies/invitations.ts';
import { learnFood } from '../server/foods/learntFoods.ts';
import { startPushService } from '../server/testing/pushService.ts';
import { dismiss, field, fill, readMail, register, signIn } from './accountSteps.ts';
import findBarriers from './axe.ts';
import { createCrowd } from './crowd.ts';
import { expect, notices, openRoute, shown, startDemo, storedText } from './journey.ts';
import { test } from './phones.ts';
import { connectPushService, subscribeWith } from './pushAndVoice.ts';
import { figure, onScreen, openApp, press } from './screens.ts';
import { createMember } from './servicePage.ts';

const permissions = ['notifications'];
test.use({ permissions, contextOptions: { reducedMotion: 'reduce' } });

const list = (page: Page, name: string) => shown(page).getByRole('list', { name, exact: true });
const says = (page: Page, text: string) => expect(shown(page)).toContainText(text);

test('an administrator looks after members, foods, tasks, mail and pushes', async ({ page, server, openPhone }) => {
  test.slow();
  const now = new Date().toISOString();
  const email = 'admin@example.com';
  await createAccount(server.db, { name: 'Ada', email, role: 'admin', passwordHash: await hashPassword('secret') });
  await createCrowd(server.db, 300);
  const sample = { food: 'Pilav', calories: 210, estimatedPortionGrams: 150, confidence: 0.856 };
  await learnFood(server.db, { ...sample, ingredients: ['rice', 'butter'], notes: '', model: 'vision-1' }, now);

  const pushService = await startPushService();
  server.settings.pushStandIn = pushService.pushStandIn;
  const subscription = pushService.aSubscription();
  const deniz = await createMember(server.db, 'Deniz Kaya');
  const company = { sirket_adi: 'Kaya Ltd', vergi_no: '', adres: '-', calisan_sayisi: 5, yetkili_telefon: '-' };
  const manager = { yetkili_ad_soyad: deniz.name, yetkili_email: deniz.email };
  await appointManager(server.db, deniz.id, await keepCompany(server.db, { ...company, ...manager }, now));
  const second = await openPhone(deniz, { permissions, baseURL: server.url });
  await second.context.addInitScript(subscribeWith, subscription.pushToken);
  const headers = { Authorization: `Bearer ${second.token}` };
  const rating = { id: 'rating', rating: 4, createdAt: now };
  await page.request.post('/endpoints/exit_rating.php?action=create', { headers, data: rating });

  await test.step('neither a flag nor a role set by hand opens the panel', async () => {
    await second.call('writeJSON', 'VE_ADMIN_PANEL_UNLOCKED', true);
    await says(await openApp(second, 'AdminPanel'), 'For administrators only');
    const forger = await openPhone(deniz, { baseURL: server.url });
    await forger.call('setUserInfo', { ...deniz, role: 'admin' });
    await says(await openApp(forger, 'AdminPanel'), 'For administrators only');
    await expect(shown(forger.page).getByRole('heading', { level: 2 })).toHaveCount(0);
    await forger.page.close();
  });

  await page.goto('/');
  await press(page, 'Login');
  await signIn(page, email, 'secret');
  await openRoute(page, 'AdminPanel');
  await expect(figure(page, 'Total Members')).toHaveText('302');
  await expect(figure(page, 'Countries')).toHaveText('3');
  await expect(figure(page, 'Average Stars')).toHaveText('4.0');
  await says(page, `User: ${deniz.id}`);
  await press(page, 'Measure speed');
  await says(page, 'Measurement complete.');

  await test.step('the long list renders the rows in view, down to the last', async () => {
    const members = list(page, 'Members');
    await members.evaluate((box) => box.scrollTo(0, box.scrollHeight));
    await expect(members.locator('[aria-posinset="302"]')).toContainText(email);
    expect(await members.getByRole('listitem').count()).toBeLessThan(20);
  });

  await test.step('a broadcast shows on the second phone', async () => {
    // A phone subscribes at its start, once its service worker is installed.
    await second.page.evaluate(async () => void (await navigator.serviceWorker.ready));
    await second.page.reload();
    await expect.poll(() => server.db.selectFrom('pushTokens').select('id').execute()).toHaveLength(1);
    const body = "Let's take 100 more steps today.";
    await press(page, body);
    await press(page, 'Send to All Devices');
    await says(page, 'Notification sent. Target: 1 members / 1 devices');
    const deliver = await connectPushService(second.context, server.url);
    await deliver(subscription.messages()[0]);
    await expect.poll(() => notices(second.page)).toContainEqual({ title: 'Velmora Motivation', body });
    pushService.stop();
    await fill(page, { 'Member email': deniz.email });
    await press(page, 'Check Push Status');
    await says(page, 'Active token • android');
  });

  await test.step('a code goes out through the saved mail server', async () => {
    const mails: string[] = [];
    const smtp = new SMTPServer({
      authOptional: true,
      disabledCommands: ['STARTTLS'],
      onData: async (stream, _session, done) => {
        mails.push(Buffer.concat(await stream.toArray()).toString());
        done();
      },
    });
    await new Promise<void>((resolve) => smtp.listen(0, '127.0.0.1', resolve));
    const { port } = smtp.server.address() as AddressInfo;
    await fill(page, { 'SMTP Host': '127.0.0.1', 'SMTP Port': `${port}`, 'Sender email': 'hi@velmora.example' });
    await press(page, 'No encryption');
    await fill(page, { 'SMTP Port': '1' });
    await press(page, 'Save SMTP settings');
    await says(page, 'does not answer on port 1. The former settings still apply.');
    await says(page, 'SMTP missing');
    await fill(page, { 'SMTP Port': `${port}` });
    await press(page, 'Save SMTP settings');
    await says(page, 'SMTP ready');
    const data = { name: 'Can', email: 'can@example.com', password: 'secret' };
    await page.request.post('/register', { data, headers: { 'Accept-Language': 'en' } });
    await expect.poll(() => mails.join()).toMatch(/From: Velmora <hi@velmora.example>.*To: can@.*\b\d{6}\b/s);
    await new Promise<void>((resolve) => smtp.close(resolve));
    await page.request.post('/auth/forgot-password/request', { data: { email } });
    await expect(async () => {
      await shown(page).getByRole('button', { name: 'Refresh' }).click();
      await expect(shown(page)).toContainText('No mail has gone out since', { timeout: 1000 });
    }).toPass();
    await expect(shown(page)).not.toContainText('SMTP ready');
    await press(page, 'Turn off the mail server');
    await dismiss(page, 'nobody will receive them', 'Confirm');
    await says(page, 'SMTP missing');
  });

  await test.step('a task, a menu food and a learnt food', async () => {
    await fill(page, { 'Task title': 'Stretch', 'Task description': 'Five minutes', 'Reward in points': '12,5' });
    await press(page, 'Add Daily Task');
    const tasks = list(page, 'Active Daily Tasks');
    await expect(tasks).toContainText('StretchFive minutes+12.5');
    await tasks
      .getByRole('listitem')
      .filter({ hasText: '3,000-step walk' })
      .getByRole('button', { name: 'Edit' })
      .click();
    await fill(page, { 'Reward in points': '40' });
    await press(page, 'Update Daily Task');
    await expect(tasks).toContainText('+40');
    // Its stored text and code give it the language and the picture.
    expect(await storedText(page, 'VE_DAILY_TASKS')).toContain('"code":"walk-3k","title":"3000 adim yuruyus"');
    await press(page, 'Soups');
    await fill(page, { 'Food name': 'Miso', Calories: '84.5' });
    await press(page, 'Add Suggestion');
    await dismiss(page, 'Miso will now be suggested under the Soups category.');
    await says(page, 'Soups • 85 kcal');

    await list(page, 'AI Food Records').getByRole('button').click();
    await fill(page, { 'Average calories': '250', 'Confidence score 0-1': '85' });
    await press(page, 'Save');
    await says(page, 'a confidence from 0 to 1');
    await fill(page, { 'Confidence score 0-1': '0,9' });
    await press(page, 'Save');
    await says(page, 'The food record was saved.');
    expect(await findBarriers(page)).toEqual([]);
    await press(page, 'Back to list');
    await expect(list(page, 'AI Food Records')).toContainText(/250 kcal.*Confidence: 90%/);
  });

  await fill(page, { 'Name or email': ' KAYA ' });
  await field(page, 'Name or email').press('Enter');
  await onScreen(page, 'AdminUyeDetay');
  await expect(figure(page, 'Username')).toHaveText(`uye${deniz.id}`);
  await press(page, 'Close');
  const found = list(page, 'Member Search');
  await expect(found).toContainText(deniz.email);
  expect(await findBarriers(page)).toEqual([]);
  const moderate = async (button: string, effect: string, answer = 'The action was applied.') => {
    await found.getByRole('button', { name: button, exact: true }).click();
    await dismiss(page, effect, 'Confirm');
    await dismiss(page, answer);
  };
  await moderate('2 mo', 'Nobody else can see its employees');
  await expect(found).toContainText('Suspended • ');
  expect((await page.request.get('/goals/calorie', { headers })).status()).toBe(401);
  await moderate('Ban', deniz.email);
  await moderate('1 mo', deniz.email, 'cannot be suspended');
  await expect(found).toContainText('Banned');
  await moderate('Delete', 'They manage the company “Kaya Ltd”. It is deleted too');
  await says(page, 'No member matched your search.');

  await server.stop();
  await press(page, 'Refresh');
  await says(page, 'The data could not be loaded.');
  await expect(figure(page, 'Total Members')).toHaveText('-');
});

test('an employer invites somebody and sees their day; samples are for the demo alone', async ({
  page,
  browser,
  server,
}) => {
  test.slow();
  await startDemo(page);
  await openRoute(page, 'KurumsalKayit');
  await fill(page, {
    'Company name': 'Deneme A.Ş.',
    "Manager's full name": 'Ece Patron',
    Email: 'ece@firma.example',
    "Manager's phone": '+90 212 000 00 00',
    Address: 'Örnek Sokak 1',
    'Number of employees': '25',
  });
  await press(page, 'Register the company');
  await dismiss(page, 'The corporate account has been created.', 'Sign Up');
  await openRoute(page, 'KurumsalPanel');
  await says(page, 'These companies and people are samples.');
  await says(page, 'Top Velmora score leader: Velmora Kurumsal Demo');
  expect(await findBarriers(page)).toEqual([]);
  await press(page, 'Log Out');

  await press(page, 'Sign Up');
  await register(page, server, { name: 'Ece Patron', email: 'ece@firma.example', password: 'ece secret' });
  await signIn(page, 'ece@firma.example', 'ece secret');
  await openRoute(page, 'KurumsalPanel', { kurumsalId: 'demo-kurumsal' });
  await says(page, 'Deneme A.Ş.');
  await fill(page, { Name: 'Can Demir', Email: 'can@firma.example', Department: 'Design' });
  await press(page, 'Send invitation');
  await says(page, 'The invitation was sent to can@firma.example.');
  await expect(list(page, 'Corporate Invites')).toContainText('Pending');

  const phone = await browser.newContext({ baseURL: server.url, permissions });
  const employee = await phone.newPage();
  await employee.goto('/');
  await press(employee, 'Sign Up');
  await press(employee, 'I have a company invite code');
  const code = /[A-Z\d]{12}-[A-Z\d]{8}/.exec(await readMail(server, 'can@firma.example'))?.[0] ?? '';
  await fill(employee, { 'Invite Code': code, 'Full Name': 'Can Demir', Password: 'can secret' });
  await press(employee, 'Use code & create account');
  await dismiss(employee, 'Your account has been created.', 'Login');
  await signIn(employee, 'can@firma.example', 'can secret');
  await openRoute(employee, 'SuTakipAnimasyon');
  await press(employee, 'Add water');
  await openRoute(employee, 'KurumsalDashboard');
  await says(employee, 'Deneme A.Ş.');
  await says(employee, "Only its manager can see employees' figures");
  await expect(shown(employee).getByRole('heading', { level: 2 })).toHaveText(['Company Information']);

  await expect(async () => {
    await shown(page).getByRole('button', { name: 'Refresh' }).first().click();
    await expect(figure(page, 'Water')).toHaveText('💧1', { timeout: 2000 });
  }).toPass({ timeout: 45_000 });
  await phone.close();
  const { id: companyId } = await server.db.selectFrom('companies').select('id').executeTakeFirstOrThrow();
  const yesterday = new Date(Date.now() - 24 * 60 * 60 * 1000).toISOString();
  for (let count = 0; count < 11; count++) {
    const email = `ada${count}@firma.example`;
    await invite(server.db, { companyId, adSoyad: 'Ada', email, departman: null }, yesterday);
  }
  await shown(page).getByRole('button', { name: 'Refresh' }).first().click();
  await says(page, 'The newest 10 of 12 are shown.');
  await expect(list(page, 'Employees')).toContainText(/Can Demir.*can@firma.example.*Design/);
  await expect(figure(page, 'Active Employees')).toHaveText('1');
  await expect(shown(page)).not.toContainText(/Demo|Global|World Rank/);
  await expect(list(page, 'Corporate Invites')).toContainText('Used');
  expect(await findBarriers(page)).toEqual([]);

  await press(page, 'Log Out');
  await onScreen(page, 'IlkEkran');
  await page.reload();
  await onScreen(page, 'IlkEkran');
});
