import type { Page } from 'playwright/test';
import { friendCodeOf } from '../server/friends/friendCodes.ts';
import { aNight } from '../src/core/records/sleep/testing.ts';
import findBarriers from './axe.ts';
import { expect, type JourneyServer, shown } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { atNoon, card, dismiss, openApp } from './screens.ts';
import { createMember } from './servicePage.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

const openDetails = (phone: Phone) => openApp(phone, 'ProfilDetaylari');

const storedOnServer = async ({ db }: JourneyServer) =>
  JSON.stringify(await db.selectFrom('records').selectAll().execute()).replaceAll('\\', '');

async function liveADay({ call }: Phone, userId: string) {
  const reading = (metric: string, value: number, source: string) =>
    call('saveHealthMetricSnapshot', { userId, metric, value, unit: metric, source });
  await reading('steps', 4000, 'device_steps');
  await reading('steps', 4000, 'walk_tracking');
  await reading('heart_rate', 72, 'phone_camera');
  await call('changeWaterGlasses', userId, 6);
  for (const [title, calories] of [['Pilav', 500] as const, ['Kola', 140] as const]) {
    await call('saveConsumptionEntry', { userId, kind: 'food', title, amountLabel: '1', calories, waterGlasses: 0 });
  }
  await call('shareTodayCalories', userId);
  await call('saveSleepSession', aNight(Date.now() - 10 * 3_600_000, 450, { userId, snoreCount: 4 }));
  const contacts = [{ name: 'Anne', phone: '+905551112233' }];
  await call('saveEmergencySettings', { userId, contacts, countdownSeconds: 30, speakerOnCall: true });
  const body = { heightCm: '180', startWeight: '84', targetWeight: '75' };
  const yesterday = new Date(Date.now() - 86_400_000).toISOString();
  const before = await call('saveBodyMetricsSnapshot', userId, { ...body, currentWeight: '84' }, yesterday);
  await call('saveBodyMetricsSnapshot', userId, { ...before, currentWeight: '82.5' });
}

test("the day's figures show while the server never answers, and a weight drop is congratulated once", async ({
  openPhone,
  server,
}) => {
  test.slow();
  const member = await createMember(server.db);
  const phone = await openPhone(member, atNoon);
  await phone.context.route(/\.php|\/goals\//, () => {});
  await liveADay(phone, member.id);
  const page = await openDetails(phone);

  await expect(page.getByRole('dialog', { name: 'Congratulations!' })).toContainText('Weight lost: 1.5 kg');
  await button(page, 'Close').click();
  await expect(card(page, 'Deniz')).toContainText('BMI: 25.5');
  const overview = card(page, 'Health Overview and Statistics');
  for (const text of ['Water Tracking6', 'Other liquids1', 'Total steps: 4,000', 'Sleep7.5 h', 'Calories640 kcal']) {
    await expect(overview).toContainText(text);
  }
  await expect(card(page, 'Snore Records')).toContainText('Count: 4');
  await expect(card(page, 'Heart Rate (7 days)')).toContainText('Latest heart rate: 72 bpm');
  await expect(card(page, 'Emergency Contacts')).toContainText('+905551112233');
  // The account's code comes from the server alone.
  await expect(card(page, 'My Friend QR Code').locator('figure')).toHaveCount(0);
  await expect(button(page, 'Admin Login')).toHaveCount(0);
  expect(await findBarriers(page)).toEqual([]);

  await openDetails(phone);
  await page.evaluate(() => {
    navigator.share = async (content) => void Object.assign(window, { sharedText: content?.text });
  });
  await button(page, 'Instagram').click();
  await expect
    .poll(() => page.evaluate(() => (window as { sharedText?: string }).sharedText))
    .toContain('Steps: 4,000\nWater: 6 glasses\nSleep: 7.5 hours');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('mood, friend, challenge, calorie target, story and exit rating reach the server', async ({
  openPhone,
  server,
}) => {
  test.slow();
  const [member, friend] = await Promise.all([createMember(server.db), createMember(server.db, 'Can')]);
  const page = await openDetails(await openPhone(member, atNoon));

  await shown(page).getByRole('checkbox').first().check();
  await button(page, 'Save').first().click();
  await dismiss(page, 'Great');
  await expect(card(page, "This Month's Mood")).toContainText('Great');

  await expect(shown(page).locator('figure figcaption').last()).toHaveText(await friendCodeOf(server.db, member.id));
  await page.getByPlaceholder('Enter friend code').fill(await friendCodeOf(server.db, friend.id));
  await button(page, 'Add friend with code').click();
  await dismiss(page, 'Can was added');
  await expect(card(page, 'My Friends List')).toContainText('Can');

  await page.getByLabel('Challenge title').fill('Evening walk');
  await button(page, 'Add Challenge for Friends').click();
  await dismiss(page, 'Challenge added');
  await expect(card(page, 'Challenge Leaderboard')).toContainText('Created: 1');

  const basket = card(page, 'Calorie Basket');
  await basket.getByRole('slider').press('Home');
  await dismiss(page, 'Please enter a valid calorie goal');
  await expect(basket.getByRole('slider')).toHaveValue('2000');
  await basket.getByRole('slider').press('End');
  await expect(basket).toContainText('Daily goal: 7,500 kcal');
  await button(page, /Go to the questionnaire/).click();
  await button(page, /^Weight/).click();
  await expect(button(page, '70 kg')).toBeInViewport();
  await button(page, '72 kg').click();
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Calculate').click();
  await dismiss(page, 'Your new target is');
  await expect(basket).toContainText('Our detailed recommendation');

  await page.getByLabel('Title', { exact: true }).fill('Ten kilos');
  await button(page, 'Publish success story').click();
  await dismiss(page, 'Title and story fields are required');
  await page.getByLabel('Your story').fill('One walk a day.');
  await button(page, 'Publish success story').click();
  await dismiss(page, 'can now be read');
  await expect(card(page, 'Reactions to My Posts').getByRole('article')).toHaveText([/Ten kilos/, /Evening walk/]);

  await button(page, 'Log out and rate').click();
  await page.getByRole('dialog').getByRole('button', { name: /3/ }).click();
  await button(page, 'Save rating and log out').click();
  await dismiss(page, 'You rated the app 3 stars');
  await expect(shown(page)).toHaveAttribute('data-screen', 'IlkEkran');
  for (const part of ['harika', '"weightKg":72', '"rating":3']) {
    await expect.poll(() => storedOnServer(server)).toContain(part);
  }
});

test("the administrator's answers are checked by the server", async ({ openPhone, server }) => {
  const member = await createMember(server.db);
  await server.db.updateTable('accounts').set({ role: 'admin' }).execute();
  Object.assign(server.settings, {
    adminAccessUserName: 'deniz',
    adminEmail: member.email,
    adminAccessAnswer: 'Pamuk',
  });
  const phone = await openPhone(member);
  await phone.call('setUserInfo', { ...member, role: 'admin' });
  const page = await openDetails(phone);

  await button(page, 'Admin Login').click();
  await page.getByLabel('Username').fill('Deniz');
  await page.getByLabel('Email').fill(member.email);
  await page.getByLabel('Third question').fill('Tekir');
  await button(page, 'Open Admin Dashboard').click();
  await dismiss(page, 'must be correct');
  await page.getByLabel('Third question').fill(' pamuk');
  await button(page, 'Open Admin Dashboard').click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'AdminPanel');
});
