/*
 * Tests what surrounds the single screens: the stack behind Back and Next, the queue that is sent
 * at the start, and how taps and scrolling get on with the keyboard. The journeys look at the
 * stack itself through `stackOf` as well as at the screen, and poll it because navigation takes a
 * moment. Where a plain tap cannot express the case, such as a half-composed word, a dragging
 * finger or two taps at exact times, they send raw input through a DevTools session.
 */
import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { expect, openRoute, shown, stackOf, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { figure, onScreen } from './screens.ts';
import { createMember } from './servicePage.ts';

test('Back and Next follow the stack after a sign-in, and no screen piles up', async ({ page, server }) => {
  const email = 'ayla@example.com';
  const passwordHash = await hashPassword('gizli123');
  await createAccount(server.db, { name: 'Ayla', email, emailProvenAt: new Date().toISOString(), passwordHash });
  const press = (name: string) => shown(page).getByRole('navigation').getByRole('button', { name }).click();
  // Compares names only, from the bottom of the stack to the top, so a screen that was put on
  // twice shows up as an extra name.
  const expectStack = (...names: string[]) =>
    expect.poll(async () => (await stackOf(page)).map(({ name }) => name)).toEqual(names);

  await page.goto('/');
  await page.getByRole('button', { name: 'Login' }).click();
  await shown(page).getByRole('textbox').first().fill(email);
  await shown(page).getByLabel('Password', { exact: true }).fill('gizli123');
  await page.keyboard.press('Enter');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();

  await openRoute(page, 'SuTakipAnimasyon');
  await press('Back');
  await press('Next');
  await expectStack('AnaSayfaCanliEntegre', 'SuTakipAnimasyon');

  await press('Back');
  await openRoute(page, 'AyarlarEkrani'); // cuts the way forward to the water screen
  // Nothing is left to go forward to, so Next opens the screen that follows the settings. The
  // water screen must not come back.
  await press('Next');
  await expectStack('AnaSayfaCanliEntegre', 'AyarlarEkrani', 'DilSecici');

  await press('Home');
  // Home is on the stack before and after, so its name alone could not tell whether the redirect
  // has happened. The whole entry is kept for comparison, and only once it differs are the names
  // checked.
  const [before] = await stackOf(page);
  await press('Back'); // the first screen sends a signed-in user home again
  await expect.poll(async () => (await stackOf(page))[0]).not.toEqual(before);
  await expectStack('AnaSayfaCanliEntegre');
});

test('Next leads on with the same document or product, and leaves no form unfinished', async ({ page }) => {
  await startDemo(page);
  // A locator is resolved at each use, so this one finds the button of whichever screen is shown
  // by then.
  const next = shown(page).getByRole('button', { name: 'Next', exact: true });
  // Further params are allowed; only the given ones must have been handed on.
  const expectOnTop = (name: string, params: object) =>
    expect.poll(async () => (await stackOf(page)).at(-1)).toMatchObject({ name, params });

  await openRoute(page, 'BelgeDetay', { belgeId: 'scanned' });
  await next.click();
  await expectOnTop('TespitEdilenIlaclar', { belgeId: 'scanned' });

  const product = { barcodeContext: { barcode: '8690504012345' } };
  await openRoute(page, 'YemekFotoEkrani', product);
  await next.click();
  await expectOnTop('FotoYukle', product);
  // The upload is not done yet, so this screen offers no way past it.
  await expect(next).toHaveCount(0);

  await shown(page).getByRole('button', { name: 'Back', exact: true }).click();
  await next.click(); // opened anew
  await expectOnTop('FotoYukle', product);
});

test('what the server has no service for is not offered', async ({ page }) => {
  await page.goto('/');
  await shown(page).getByRole('button', { name: 'Login' }).click();
  await expect(shown(page).getByRole('button', { name: 'Login' })).toBeVisible();
  await expect(shown(page)).not.toContainText('Google');

  await startDemo(page);
  await openRoute(page, 'KaloriTahmin', { key: 'file:///meal.jpg' });
  await expect(shown(page)).toContainText('Only a guess');
  // A count of 0 also holds on a screen that has not drawn yet, which is why the text above is
  // awaited first.
  await expect(shown(page).getByRole('button', { name: /donate|Sign up|Try again/i })).toHaveCount(0);
});

test('what waits in the queue is sent after the start, on a screen that reads nothing', async ({
  server,
  openPhone,
}) => {
  const member = await createMember(server.db);
  const { call, page } = await openPhone(member);
  const payload = { id: 'rating-1', userId: member.id, rating: 4, createdAt: new Date().toISOString() };
  const endpoint = '/endpoints/exit_rating.php?action=create';
  // Puts the entry straight into the phone's storage, as if an earlier run had left it unsent.
  await call('writeJSON', 'VE_SYNC_QUEUE', [{ id: 's', entity: 'exit_rating', retryCount: 0, endpoint, payload }]);
  // The handler neither answers nor aborts, so the module stays pending and only the start itself
  // can send the queue.
  await page.route('**/assets/homeRefresh-*', () => {}); // home's own refresh would flush too
  // Listens before the page is opened, since the request may go out while it loads.
  const sent = page.waitForRequest(`**${endpoint}`);
  await page.goto(server.url);
  expect((await sent).postDataJSON()).toEqual(payload);
});

test('while the keyboard leaves little room, the first tap on a button at the lower edge counts', async ({ page }) => {
  await page.goto('/');
  await shown(page).getByRole('button', { name: 'Login' }).tap();
  await shown(page).getByRole('textbox').first().tap();
  // The lower viewport stands for the open keyboard. The hidden navigation then tells that the
  // layout has reacted.
  await page.setViewportSize({ width: 393, height: 490 });
  await expect(shown(page).getByRole('navigation')).toBeHidden();
  const login = shown(page).getByRole('button', { name: 'Login', exact: true });
  // Puts the button at the lower edge, where a layout that shifts when the field loses focus could
  // move it away between touch and click.
  await login.evaluate((button) => button.scrollIntoView({ block: 'end' }));
  await login.tap();
  await expect(page.getByRole('alertdialog')).toBeVisible(); // nothing was typed
});

test('the first tap on a button further down counts while the keyboard still composes a word', async ({ page }) => {
  await page.setViewportSize({ width: 393, height: 490 });
  await startDemo(page);
  await openRoute(page, 'ProfilAcilKontak');
  const name = shown(page).getByLabel('Name', { exact: true }).first();
  await name.tap();
  const devtools = await page.context().newCDPSession(page);
  // The word stays in composition and is not committed, with the cursor behind its third letter,
  // as while someone is typing on a phone.
  await devtools.send('Input.imeSetComposition', { text: 'Ada', selectionStart: 3, selectionEnd: 3 });
  await expect(name).toHaveValue('Ada');
  await shown(page).getByRole('button', { name: 'Save emergency contacts' }).tap();
  await expect(page.getByRole('alertdialog')).toContainText('phone number');
  // Makes sure that the page did scroll down to the button; with both in view, the case would not
  // have been tested.
  await expect(name).not.toBeInViewport();
});

test('a finger that scrolls over a slider changes nothing, on every screen with one', async ({ page }) => {
  await startDemo(page);
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: string, points: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type: type as 'touchStart', touchPoints: points });
  for (const route of ['DusmeAlgilama', 'YurumeyeBasla', 'ProfilDetaylari']) {
    await openRoute(page, route);
    const slider = shown(page).getByRole('slider');
    // The centre leaves room above the slider for the finger's way of 160 pixels.
    await slider.evaluate((input) => input.scrollIntoView({ block: 'center' }));
    await slider.hover(); // waits until it stands still, with nothing over it
    const before = await slider.inputValue();
    const { x, y, width } = (await slider.boundingBox()) ?? { x: 0, y: 0, width: 0 };
    // Nine tenths along the track, a slider that took the touch would jump to a high value.
    const finger = { x: x + width * 0.9, y: y + 20 };
    await touch('touchStart', [finger]);
    // Only `y` changes, so the movement is a plain vertical scroll, in steps of growing distance
    // as from a real finger.
    for (const up of [20, 80, 160]) await touch('touchMove', [{ ...finger, y: finger.y - up }]);
    await touch('touchEnd', []);
    await expect(slider, route).toHaveValue(before);
    // After a reload the slider shows what was stored, so a change that was saved and then hidden
    // would come to light here.
    await page.reload();
    await openRoute(page, route);
    await expect(shown(page).getByRole('slider'), route).toHaveValue(before);
  }
});

test('the second tap of a double one counts on the same button, but presses nothing that has come in its place', async ({
  page,
}) => {
  await startDemo(page);
  // Two screens are stacked above home, so that a second Back would have somewhere to go if it
  // wrongly counted.
  await openRoute(page, 'SuTakipAnimasyon');
  await openRoute(page, 'NefesEkrani');
  await onScreen(page, 'NefesEkrani');
  const devtools = await page.context().newCDPSession(page);
  // In seconds, the unit in which DevTools takes the time of an input event.
  const start = Date.now() / 1000;
  /** Each touch carries its own time, so that a busy machine cannot stretch a double tap. */
  const tap = async (name: string, seconds: number) => {
    const button = shown(page).getByRole('button', { name, exact: true });
    await button.hover(); // waits until it stands still, with nothing over it
    const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    const finger = { x: x + width / 2, y: y + height / 2 };
    const timestamp = start + seconds;
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger], timestamp });
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  };
  await tap('Back', 0);
  await onScreen(page, 'SuTakipAnimasyon');
  // This Back belongs to the water screen, which came up under the finger 0.12 s after the first
  // tap, so it must do nothing.
  await tap('Back', 0.12);
  await tap('Add water', 2);
  // The same gap as before, but on the same button, so both taps count and the figure becomes 2.
  await tap('Add water', 2.12);
  await expect(figure(page, 'So far')).toHaveText('2');
  // Leads home only if the ignored tap left the water screen in place, and shows that Back works
  // again after the pause.
  await tap('Back', 4);
  await onScreen(page, 'AnaSayfaCanliEntegre');
});
