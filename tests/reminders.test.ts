import type { Page } from 'playwright/test';
import { expect, notices, shown, startDemo, test } from './journey.ts';

const press = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name }).click();
const texts = async (page: Page) => (await notices(page)).map(({ body }) => body);

test('what the phone rings is for whoever uses the app: nothing after a sign-out, all again for the next one', async ({
  page,
}) => {
  await page.clock.install({ time: new Date('2026-05-12T15:00:00+03:00') });
  await startDemo(page);
  await page.evaluate(async () => void (await navigator.serviceWorker.ready)); // until then no notice can be shown
  await expect.poll(() => texts(page)).toContainEqual(expect.stringContaining('past 14:00'));
  await press(page, /^Settings/);
  await press(page, 'Log Out');
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'Login');
  await page.clock.fastForward('06:00:00');
  await page.waitForTimeout(1000);
  expect(await texts(page)).toEqual([]);

  await press(page, 'Back');
  await press(page, 'Start Demo');
  const anHourLater = async () => {
    await page.clock.fastForward('01:00:00');
    return texts(page);
  };
  const wait = { timeout: 20_000, intervals: [500] };
  await expect.poll(anHourLater, wait).toContainEqual(expect.stringContaining('Your daily summary is ready'));
});

test('nobody is asked about notices before they have entered the app', async ({ page }) => {
  await page.addInitScript(() => Object.defineProperty(Notification, 'permission', { get: () => 'default' }));
  await page.clock.install();
  await page.goto('/');
  await press(page, 'Login');
  await page.clock.fastForward(10_000);
  await page.waitForTimeout(1000);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await press(page, 'Home');
  await page.clock.fastForward(10_000);
  await expect(page.getByRole('alertdialog', { name: 'Notification permission required' })).toBeVisible();
});
