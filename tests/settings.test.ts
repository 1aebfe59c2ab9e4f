/*
 * Changes the language through the app's own buttons and checks that the choice holds: across
 * screens, after reloads, without a network, and when two choices follow each other quickly.
 * Requests are recorded along the way, to show which texts were fetched and that no translation
 * was asked for.
 */
import { expect, shown, startDemo, test } from './journey.ts';

test.use({ permissions: ['notifications'] });

test('the language changes everywhere, and stays after a restart and without a network', async ({ page, context }) => {
  const asked: string[] = [];
  page.on('request', (request) => request.url().includes('translate') && asked.push(request.url()));
  const press = (name: string | RegExp) => shown(page).getByRole('button', { name }).click();
  const title = shown(page).getByRole('heading', { level: 1 });

  await startDemo(page);
  await press(/^Settings/);
  await expect(title).toHaveText('Settings');
  await press(/^Language/);
  await press(/Türkçe/);
  await expect(page.locator('html')).toHaveAttribute('lang', 'tr');
  await press('Geri');
  await expect(title).toHaveText('Ayarlar');
  await press('Ana sayfa');
  await expect(title).toHaveText('Hoş geldin, Demo Kullanıcı');

  // The offline reload below can only be served by the service worker, so it must be ready first.
  // The empty then() drops the registration, which can't be handed out of the page.
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
  // Reloads once with the network and once without. The demo has to be started again each time,
  // and its button must already be in Turkish.
  for (const isOffline of [false, true]) {
    await context.setOffline(isOffline);
    await page.reload();
    await press('Demoyu Başlat');
    await press(/^Ayarlar/);
    await expect(shown(page).getByRole('heading', { name: 'Sesli Bildirimler ve Hatırlatıcılar' })).toBeVisible();
  }
  expect(asked).toEqual([]); // every text is on the phone

  await press('Çıkış Yap');
  const farewell = page.getByRole('alertdialog', { name: 'Velmora' });
  await expect(farewell).toContainText('Çıkış yaptın');
  await farewell.getByRole('button', { name: 'Tamam' }).click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'Login');
});

test('a language that is not on the phone says so without a network, and comes once it is back', async ({
  page,
  context,
}) => {
  const fetched = new Set<string>();
  // Sorts requests by the two letters after /languages/, so a path with /languages/tr counts as
  // "tr". Anything else counts as "en", which is why that is there from the start.
  context.on('request', (request) => fetched.add(/\/languages\/(\w\w)/.exec(request.url())?.[1] ?? 'en'));
  await startDemo(page);
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => {}));
  await page.reload(); // now the service worker serves the app
  await shown(page).getByRole('button', { name: 'Start Demo' }).click();
  const turkish = shown(page).getByRole('button', { name: /Türkçe/ });
  await expect(turkish).toBeVisible();
  expect([...fetched]).toEqual(['en']);

  await context.setOffline(true);
  await turkish.click();
  await page.getByRole('alertdialog', { name: 'Language not downloaded' }).getByRole('button', { name: 'OK' }).click();
  // The failed switch must leave the old language in place, not a half-changed app.
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');

  await context.setOffline(false);
  await turkish.click();
  await expect(page.locator('html')).toHaveAttribute('lang', 'tr');
  expect([...fetched]).toEqual(['en', 'tr']);
});

test('of two quick switches the later one wins', async ({ page }) => {
  await startDemo(page);
  await shown(page)
    .getByRole('button', { name: /^Settings/ })
    .click();
  await shown(page).getByRole('button', { name: 'Next' }).click();
  const language = (name: RegExp) => shown(page).getByRole('button', { name });
  await expect(language(/Deutsch/)).toBeVisible();
  // The third value is the language expected to win, the second one in both rounds.
  for (const [first, second, pressed] of [
    ['Türkçe', 'Deutsch', /Deutsch/],
    ['English', 'Türkçe', /Türkçe/],
  ] as const) {
    // Both clicks happen in one go inside the page. Two clicks from the test would leave time
    // between them, in which the first switch could finish.
    await page.evaluate(
      (names) => {
        const buttons = [...document.querySelectorAll<HTMLElement>('[data-screen="DilSecici"] button')];
        for (const name of names) buttons.find((button) => button.textContent?.includes(name))?.click();
      },
      [first, second],
    );
    await expect(language(pressed)).toHaveAttribute('aria-pressed', 'true');
    await expect(shown(page).locator('[aria-pressed="true"]')).toHaveCount(1);
  }
  // The start button in Turkish shows that the winner of the last round was also the one stored.
  await page.reload();
  await expect(page.getByRole('button', { name: 'Demoyu Başlat' })).toBeVisible();
});
