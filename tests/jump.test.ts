import type { Page } from 'playwright/test';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, stackOf, startDemo, test } from './journey.ts';
import { holdPhone, MOTION_PERMISSIONS } from './motion.ts';
import { button, confirm, counter, failNextAward, ledger, saveAgain, setVisibility, text } from './playing.ts';

test.use({ permissions: MOTION_PERMISSIONS, geolocation: { latitude: 41.01, longitude: 28.97 } });
test.slow();

async function startJumping(page: Page) {
  await openRoute(page, 'OyunMerkezi');
  await button(page, /jump/i).click();
  await button(page, 'Start jumping').click();
  await expect(text(page, 'Status: Sensor is listening')).toBeVisible();
  await expect(page.getByText('You have to tap to call')).toBeVisible();
}

test('jumps are counted offline and pay once; detection without contacts ends with the game', async ({
  page,
  context,
}) => {
  await page.clock.install();
  const phone = await holdPhone(page);
  await startDemo(page);
  await startJumping(page);
  await context.setOffline(true);
  await phone.jump(3);
  await expect(counter(page, 'Jumps')).toHaveText('3');
  await setVisibility(page, 'hidden');
  await phone.jump(1);
  await setVisibility(page, 'visible');
  await phone.jump(2);
  await expect(counter(page, 'Jumps')).toHaveText('5');
  await expect(counter(page, 'Estimated kcal')).toHaveText('2');
  expect(await findBarriers(page)).toEqual([]);

  await failNextAward(page);
  await button(page, 'Add score to Velmora Score').click();
  await saveAgain(page);
  await expect(page.getByText('5 jumps added 5 points.')).toBeVisible();
  await expect(shown(page)).toHaveAttribute('data-screen', 'OyunMerkezi');
  await expect(page.getByText('Fall detection is off.')).toBeVisible();
  await context.setOffline(false);
  await openRoute(page, 'DusmeAlgilama');
  await expect(shown(page).getByRole('switch', { name: 'Fall Monitoring' })).not.toBeChecked();
  await page.reload();
  expect(await ledger(page)).toBe(5);
});

test('a fall while jumping opens one fall screen and keeps the count', async ({ page }) => {
  await page.clock.install();
  const phone = await holdPhone(page);
  await startDemo(page);
  await openRoute(page, 'ProfilAcilKontak');
  await shown(page).getByLabel('Delay timer (seconds)').fill('600');
  await shown(page).getByRole('group', { name: 'Person 1' }).getByLabel('Phone').fill('+90 555 010 20 30');
  await button(page, 'Save emergency contacts').click();
  await expect(shown(page)).not.toHaveAttribute('data-screen', 'ProfilAcilKontak');
  await startJumping(page);
  await page.clock.fastForward(15_000);
  await phone.jump(2);
  await phone.fall();
  await expect(page.getByRole('dialog', { name: 'Emergency countdown' })).toBeVisible();
  await page.clock.runFor(3000);
  expect((await stackOf(page)).map(({ name }) => name).slice(-2)).toEqual(['ZiptaPuanTopla', 'DusmeAlgilama']);
  await page.getByRole('button', { name: 'Stop the countdown' }).click();
  await confirm(page, 'Countdown stopped');
  await expect(shown(page).getByRole('switch', { name: 'Fall Monitoring' })).toBeChecked();
  await openRoute(page, 'ZiptaPuanTopla');
  await expect(button(page, 'Start jumping')).toBeVisible();
  await expect(counter(page, 'Jumps')).toHaveText('2');
});

test('without a motion sensor the game says so', async ({ page }) => {
  await startDemo(page);
  await openRoute(page, 'ZiptaPuanTopla');
  await button(page, 'Start jumping').click();
  await confirm(page, 'Sensor');
  await expect(text(page, 'Status: Ready')).toBeVisible();
});
