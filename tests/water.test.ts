import type { Browser, BrowserContextOptions, Page } from 'playwright/test';
import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import findBarriers from './axe.ts';
import { expect, type JourneyServer, shown, startDemo, test } from './journey.ts';
import { holdPhone } from './motion.ts';
import { atNoon, figure, onScreen } from './screens.ts';

// Whatever is not named here would be refused.
test.use({ permissions: ['notifications', 'accelerometer', 'gyroscope'], timezoneId: atNoon.timezoneId });

const press = (page: Page, name: string | RegExp, exact = true) =>
  shown(page).getByRole('button', { name, exact }).click();

async function openWater(page: Page) {
  await press(page, /^Water Tracking/);
  await onScreen(page, 'SuTakipAnimasyon');
  await expect(figure(page, 'So far')).toBeVisible();
}
async function goHome(page: Page) {
  await press(page, 'Home');
  await onScreen(page, 'AnaSayfaCanliEntegre');
}
async function drink(page: Page, glasses: number) {
  for (let i = 0; i < glasses; i += 1) await press(page, 'Add water');
}
async function addOwnDrink(page: Page, title: string, calories: string) {
  await press(page, 'Not on the list? Add a drink');
  await page.getByLabel('Drink name').fill(title);
  await page.getByLabel('Calories').fill(calories);
  await page.keyboard.press('Enter');
}

test('eight glasses by tap and tilt, a target and an own drink; home shows it all', async ({ page }) => {
  const { hold } = await holdPhone(page);
  await hold([0, 9.8, 0]);
  await startDemo(page);
  await openWater(page);

  await press(page, /^Target amount of water/);
  await page.getByRole('button', { name: 'Number of glasses' }).click();
  await page.getByRole('option', { name: '8 glasses', exact: true }).click();
  await page.getByRole('button', { name: 'Select' }).click();
  await expect(figure(page, 'Target')).toHaveText('8');

  await drink(page, 6);
  await hold([9.8, 0, 0]);
  await expect(figure(page, 'So far')).toHaveText('7');
  await expect(page.getByText('1 glass was added by tilting')).toBeVisible();
  await drink(page, 1);
  await expect(page.getByText('Water goal completed, congratulations!')).toBeVisible();
  await page.getByRole('alertdialog', { name: 'Congratulations' }).getByRole('button', { name: 'OK' }).click();
  await expect(shown(page).getByText('1,600 ml', { exact: true })).toBeVisible();

  await addOwnDrink(page, 'Ihlamur', '1.2.3');
  await expect(page.getByRole('alertdialog')).toContainText('enter the calories as a number');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(page.getByLabel('Calories')).toBeFocused();
  await page.getByLabel('Calories').fill('12,5');
  await page.getByRole('button', { name: 'Add to list' }).click();
  await press(page, 'Add: Ihlamur');
  await press(page, 'Add: Ihlamur');
  await press(page, 'Add: Ayran');
  await press(page, 'Remove: Ihlamur');
  await goHome(page); // before the calories would have been counted by themselves
  await hold([0, 9.8, 0]);
  await hold([9.8, 0, 0]); // a tilt pours nothing once the screen is left
  await expect(figure(page, 'Glasses')).toContainText('8');
  await expect(figure(page, 'kcal')).toContainText('81');

  await startDemo(page); // the app begins anew
  await openWater(page);
  await expect(figure(page, 'So far')).toHaveText('8');
  await expect(figure(page, 'Target')).toHaveText('8');
});

const person = { email: 'su@example.com', name: 'Su' };
const password = 'bir bardak su';
const createPerson = async ({ db }: JourneyServer) =>
  createAccount(db, { ...person, passwordHash: await hashPassword(password) });

/** Another phone of the same person: signed in, on the home screen. */
async function openPhone(browser: Browser, options?: BrowserContextOptions): Promise<Page> {
  const page = await (await browser.newContext(options)).newPage();
  await page.goto('/');
  await press(page, 'Login');
  await shown(page).getByLabel('Email or username').fill(person.email);
  await shown(page).getByLabel('Password', { exact: true }).fill(password);
  await press(page, 'Login');
  await page.getByRole('alertdialog').getByRole('button').click();
  await onScreen(page, 'AnaSayfaCanliEntegre');
  return page;
}

test('a second phone goes on where the first one stopped; the target stays on its phone', async ({
  browser,
  server,
}) => {
  test.slow(); // two phones take turns
  await createPerson(server);
  const first = await openPhone(browser);
  await openWater(first);
  await press(first, /^Target amount of water/);
  await first.getByRole('option', { name: '2 L', exact: true }).click();
  await first.getByRole('button', { name: 'Select' }).click();
  await drink(first, 3);
  await addOwnDrink(first, 'Ihlamur', '40');
  await press(first, 'Add: Ihlamur');
  await goHome(first);

  const second = await openPhone(browser);
  await second.getByRole('alertdialog').getByRole('button', { name: 'Later' }).click();
  await expect(figure(second, 'Glasses')).toContainText('3');
  await openWater(second);
  await expect(figure(second, 'So far')).toHaveText('3');
  await expect(figure(second, 'Target')).toHaveText('15');
  await press(second, 'Add: Ihlamur');
  await expect(shown(second).getByRole('status').filter({ hasText: /^2$/ })).toBeVisible();
  await drink(second, 1);
  await goHome(second);
  await expect(figure(second, 'kcal')).toContainText('80');

  await openWater(first);
  await expect(figure(first, 'So far')).toHaveText('4');
});

test('ten quick taps are ten glasses, whatever the server does, and midnight between two taps starts a new day', async ({
  browser,
  server,
}) => {
  await createPerson(server);
  const page = await openPhone(browser, { timezoneId: 'Europe/Istanbul' });
  await page.clock.install({ time: '2026-03-28T23:50:00+03:00' });
  await page.reload();
  await openWater(page);
  await page.route('**/endpoints/**', () => {}); // never answers
  await shown(page)
    .getByRole('button', { name: 'Add water' })
    .evaluate((button: HTMLElement) => {
      for (let i = 0; i < 10; i += 1) button.click();
    });
  await expect(figure(page, 'So far')).toHaveText('10');
  await goHome(page);
  await openWater(page);
  await expect(figure(page, 'So far')).toHaveText('10');

  await shown(page)
    .getByRole('button', { name: 'Add water' })
    .evaluate(async (button) => {
      const { left, top, width, height } = button.getBoundingClientRect();
      for (let i = 0; i < 12; i += 1) {
        // Whatever lies under the finger: the target is reached on the way.
        (document.elementFromPoint(left + width / 2, top + height / 2) as HTMLElement).click();
        await new Promise((resolve) => setTimeout(resolve, 100));
      }
    });
  await page.getByRole('alertdialog', { name: 'Congratulations' }).getByRole('button', { name: 'OK' }).click();
  await expect(figure(page, 'So far')).toHaveText('22');

  await page.clock.setSystemTime('2026-03-29T00:00:01+03:00');
  await drink(page, 1);
  await expect(figure(page, 'So far')).toHaveText('1');
});

test('an automatic check finds nothing in the way of a screen reader', async ({ page }) => {
  await startDemo(page);
  await openWater(page);
  await press(page, 'Add: Ayran');
  await press(page, /^Ayran/);
  expect(await findBarriers(page)).toEqual([]);
  await press(page, /^All 36 drinks/);
  await expect(shown(page).getByRole('listitem').nth(6).getByRole('button').first()).toBeFocused();
  await press(page, 'Not on the list? Add a drink');
  expect(await findBarriers(page)).toEqual([]);
});
