import type { Page } from 'playwright/test';
import { createAccount } from '../server/accounts/accounts.ts';
import { hashPassword } from '../server/accounts/passwords.ts';
import { aMealAnswer, startModel, startPaymentProvider, startProductDatabases } from '../server/testing/standIns.ts';
import findBarriers from './axe.ts';
import { barcodePicture, mealPicture, showToCamera, withFakeCamera } from './fakeCamera.ts';
import { expect, type JourneyServer, test as journey, openRoute, shown, stackOf, startDemo } from './journey.ts';
import { atNoon, onScreen } from './screens.ts';

const BAR = '4006381333931';
const CRACKERS = '012345678905';
const OATS = '4006381333948';
const UNKNOWN = '5901234123457';
const PRODUCTS = {
  [BAR]: {
    brands: 'Acme',
    product_name: 'Muesli bar',
    serving_quantity: 40,
    nutriments: { 'energy-kcal_100g': 450, sugars_100g: 30 },
  },
  [OATS]: { product_name: 'Oats', nutriments: { 'energy-kcal_100g': 372, sugars_100g: 1 } },
  [`0${CRACKERS}`]: { product_name: 'Crackers', nutriments: { energy_100g: 1674 } },
};

type Outside = {
  model: Awaited<ReturnType<typeof startModel>>;
  provider: Awaited<ReturnType<typeof startPaymentProvider>>;
};

const test = journey.extend<{ outside: Outside }>({
  outside: [
    async ({ server }, use) => {
      const all = await Promise.all([startModel(), startPaymentProvider(), startProductDatabases(PRODUCTS)]);
      Object.assign(server.settings, ...all.map(({ settings }) => settings));
      await use({ model: all[0], provider: all[1] });
      for (const standIn of all) standIn.stop();
    },
    { auto: true },
  ],
});
test.use(withFakeCamera);
test.slow(); // several screens, each with a camera, on a machine that may be busy

const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name, exact: true });
const press = (page: Page, name: string | RegExp) => button(page, name).click();
const sees = (page: Page, text: string | RegExp) => expect(shown(page)).toContainText(text);
const field = (page: Page, label: string) => shown(page).getByLabel(label, { exact: true });
const hasNoBarriers = async (page: Page) => expect(await findBarriers(page)).toEqual([]);
const dismiss = (page: Page, title: string) =>
  page.getByRole('alertdialog', { name: title }).getByRole('button').first().click();

const person = { email: 'ada@example.com', name: 'Ada' };
const password = 'mercimek corbasi';
const createPerson = async ({ db }: JourneyServer, role: 'user' | 'admin' = 'user') =>
  createAccount(db, { ...person, role, passwordHash: await hashPassword(password) });

async function signIn(page: Page): Promise<Page> {
  await page.goto('/');
  await press(page, 'Login');
  await shown(page).getByRole('textbox').first().fill(person.email);
  await field(page, 'Password').fill(password);
  await press(page, 'Login');
  await page.getByRole('alertdialog').getByRole('button').click();
  await onScreen(page, 'AnaSayfaCanliEntegre');
  return page;
}

async function photograph(page: Page) {
  await press(page, 'Take photo');
  await press(page, 'Go to Calorie Prediction');
  await onScreen(page, 'KaloriTahmin');
}
async function eat(page: Page) {
  await press(page, "I'll eat it and walk it off");
  await dismiss(page, 'Meal saved');
}
async function lookUp(page: Page, code: string) {
  await field(page, 'Barcode number').fill(code);
  await page.keyboard.press('Enter');
}

async function pullDown(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 100, y: 80 }] });
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 100, y: 300 }] });
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

test.use({ timezoneId: atNoon.timezoneId });

test('a photo, a scanned and a typed barcode and a menu idea add up, at home and on a second phone', async ({
  page,
  browser,
  server,
  outside,
}) => {
  await createPerson(server);
  await signIn(page);

  showToCamera(mealPicture);
  await press(page, /^Photo Analysis/);
  await expect(button(page, 'Take photo')).toBeEnabled();
  await hasNoBarriers(page);
  await photograph(page);
  await sees(page, /380 kcal\s*Lentil soup with bread/);
  await sees(page, 'Total calories: 0 kcal'); // seen is not eaten
  expect(outside.model.asked[0]?.body).toContain('data:image/jpeg;base64,/9j/');
  await eat(page);
  await expect(button(page, 'Added')).toBeDisabled();
  await sees(page, 'Total calories: 380 kcal');
  await hasNoBarriers(page);

  await press(page, 'Back');
  await expect(button(page, 'Take photo').or(button(page, 'Retake'))).toBeVisible();
  await expect(button(page, 'Next')).toHaveCount(0); // it would offer the eaten meal again
  await press(page, 'Go to Calorie Prediction');
  await expect(button(page, 'Added')).toBeDisabled();

  showToCamera(barcodePicture(BAR));
  await press(page, 'Home');
  await press(page, /^Food Entry with Barcode/);
  await dismiss(page, 'Record found');
  await expect(field(page, 'Amount')).toHaveValue('40 g');
  await hasNoBarriers(page);
  await press(page, 'Go to decision');
  await sees(page, /180 kcal\s*Acme Muesli bar/);
  await eat(page);

  showToCamera(mealPicture);
  await press(page, 'Back');
  await lookUp(page, CRACKERS);
  await dismiss(page, 'Record found');
  await press(page, 'Go to decision');
  await eat(page);

  await press(page, 'Home');
  await press(page, /^I'm Hungry/);
  await press(page, "I'll eat this: Apple");
  await dismiss(page, 'Meal saved');
  await sees(page, /You can still have.*988 kcal/);
  await sees(page, 'Waiting to burn: 1,012 calories');
  await hasNoBarriers(page);
  await press(page, 'Home');
  await sees(page, /1,?012/);

  const second = await signIn(await (await browser.newContext()).newPage());
  await second.getByRole('alertdialog').getByRole('button', { name: 'Later' }).click();
  await press(second, /^I'm Hungry/);
  await sees(second, 'Waiting to burn: 1,012 calories');
  await press(page, /^I'm Hungry/);
  await press(page, "I'll eat this: Banana");
  await expect(async () => {
    await pullDown(second);
    await expect(shown(second)).toContainText('Waiting to burn: 1,101 calories', { timeout: 2000 });
  }).toPass();
  await press(second, 'Burn now: Lentil soup with bread');
  await onScreen(second, 'YurumeyeBasla');
  expect((await stackOf(second)).at(-1)?.params).toMatchObject({ hedefKalori: 380, walkMode: 'burn-food' });
  const shared = await server.db.selectFrom('foods').select('barcode').orderBy('barcode').execute();
  expect(shared).toEqual([{ barcode: `0${CRACKERS}` }, { barcode: BAR }]);
});

test('a product is kept and shared as its form shows it, and other amounts follow from it', async ({
  page,
  browser,
  context,
  server,
}) => {
  await createPerson(server);
  await signIn(page);
  await openRoute(page, 'BarkodGidaEkrani');
  await lookUp(page, CRACKERS);
  await dismiss(page, 'Record found');
  await field(page, 'Amount').fill('3 pieces');
  await expect(field(page, 'Calories')).toHaveValue('');
  await sees(page, 'Known for 100 g only. Use the same unit, or enter the calories.');
  await hasNoBarriers(page);
  await field(page, 'Amount').fill('50 g');
  await expect(field(page, 'Calories')).toHaveValue('200');
  await field(page, 'Calories').fill('240'); // of these 50 g, or of the amount to come?
  await field(page, 'Amount').fill('60 g');
  await expect(field(page, 'Calories')).toHaveValue('');
  await sees(page, 'Please fill this in.');

  await lookUp(page, BAR.replace(/\d{6}$/, ' $&'));
  await dismiss(page, 'Record found');
  await field(page, 'Amount').fill('2 bars');
  await field(page, 'Calories').fill('360');
  await context.setOffline(true);
  await press(page, 'Save food');
  await expect(page.getByText('The food was saved on this phone.')).toBeVisible();
  await dismiss(page, 'Saved');
  await context.setOffline(false);
  await press(page, 'Save food');
  await expect(page.getByText('other users can use this barcode too')).toBeVisible();
  await dismiss(page, 'Saved');
  await press(page, 'Home');
  await press(page, /^I'm Hungry/);
  await expect(page.getByRole('listitem').filter({ hasText: 'Muesli bar' })).toContainText(/2 bars\s*360 kcal/);

  const next = await (await browser.newContext()).newPage();
  await startDemo(next);
  await openRoute(next, 'BarkodGidaEkrani');
  await lookUp(next, BAR);
  await dismiss(next, 'Record found');
  await expect(field(next, 'Amount')).toHaveValue('2 bars');
  await field(next, 'Amount').fill('1');
  await expect(field(next, 'Calories')).toHaveValue('180');
  await expect(field(next, 'Sugar')).toHaveValue('12');
});

test('the survey sets the goal, and a meal beyond it warns before it says saved', async ({ page }) => {
  await startDemo(page);
  await openRoute(page, 'KaloriHedefEkrani');
  await field(page, 'Age').fill('');
  await press(page, 'Calculate');
  await dismiss(page, 'Goal required');
  await field(page, 'Age').fill('70');
  await field(page, 'Height').fill('150');
  await field(page, 'Weight').fill('45,5');
  await press(page, 'Female');
  await press(page, 'Calculate');
  await dismiss(page, 'Saved');
  await sees(page, 'Saved target: 1,200 kcal');
  await hasNoBarriers(page);

  await press(page, 'Open Daily Calorie Records');
  await press(page, /^I'll eat this: .skender/);
  await dismiss(page, 'Meal saved');
  await sees(page, /You can still have.*420 kcal/);
  await openRoute(page, 'KaloriTahmin');
  await sees(page, 'This is a sample result.');
  await press(page, "I'll eat it and walk it off");
  await expect(page.getByRole('alertdialog')).toContainText('you are 100 kcal over');
  await dismiss(page, 'You are over your daily calorie target');
  await dismiss(page, 'Meal saved');

  await openRoute(page, 'KaloriTahmin', { key: 'file:///pizza.jpg' });
  await sees(page, /Only a guess.*480 kcal/);
  await press(page, 'Sign up or log in'); // the demo's photos are not analysed
  await onScreen(page, 'IlkEkran');
});

test('an unknown barcode leads to a photo; a model that fails gives a plain guess and another try', async ({
  page,
  server,
  outside: { model },
}) => {
  await createPerson(server);
  await signIn(page);
  showToCamera(mealPicture);
  await openRoute(page, 'BarkodGidaEkrani', { mode: 'admin' }); // a member stays a member
  await lookUp(page, UNKNOWN);
  await onScreen(page, 'YemekFotoEkrani');
  await sees(page, 'The product was not found');
  await hasNoBarriers(page);
  await press(page, 'Open the camera');

  model.says = 'Bon appétit!';
  await photograph(page);
  await sees(page, /Only a guess.*gave no usable answer/);
  await hasNoBarriers(page);
  model.says = null;
  server.settings.aiTimeoutMs = 100;
  await press(page, /^Try again/i);
  await sees(page, /Only a guess.*did not answer in time/);
  model.says = aMealAnswer({ food: 'Wafer' });
  server.settings.aiTimeoutMs = undefined;
  await press(page, /^Try again/i);
  await sees(page, /380 kcal\s*Wafer/);
  await eat(page);
  await expect.poll(() => server.db.selectFrom('foods').select('barcode').execute()).toEqual([{ barcode: UNKNOWN }]);
});

test('offline, a barcode is still read and its food typed in; a refused camera says so', async ({ page, context }) => {
  await startDemo(page);
  await expect.poll(() => page.evaluate(async () => (await (await caches.open('barcodes')).keys()).length)).toBe(1);
  await context.setOffline(true);
  showToCamera(barcodePicture(BAR));
  await openRoute(page, 'BarkodGidaEkrani');
  await sees(page, /could not be completed right now.*needs an account.*4006381333931/);
  await press(page, 'Back');
  await field(page, 'Food name').fill('Muesli bar');
  await field(page, 'Calories').fill('180');
  await press(page, 'Go to decision');
  await eat(page);
  await sees(page, 'Total calories: 180 kcal');

  await context.clearPermissions();
  await context.grantPermissions(['notifications']); // whatever is not named is refused
  await openRoute(page, 'FotoYukle');
  await sees(page, 'Camera permission required');
  await hasNoBarriers(page);
  await press(page, 'Open Settings');
  await dismiss(page, 'Where to allow it');
  await page.evaluate(() => Object.assign(navigator.mediaDevices, { enumerateDevices: async () => [] }));
  await press(page, 'Allow camera');
  await sees(page, 'Camera not found');
});

test('an administrator’s scan is drafted by the model and saved as verified', async ({
  page,
  context,
  server,
  outside,
}) => {
  const nutrients = { fat: 6, sugar: 8, protein: 5, carbohydrate: 22, fiber: 3, sodium: 0.18, saturatedFat: 1.5 };
  outside.model.says = aMealAnswer({ ...nutrients, name: 'Oat bar', amount: '40 g', vitaminMineralSummary: 'Iron' });
  await createPerson(server, 'admin');
  await signIn(page);
  showToCamera(barcodePicture(BAR));
  await openRoute(page, 'BarkodGidaEkrani', { mode: 'admin' });
  await dismiss(page, 'Fill with AI');
  await expect(field(page, 'Sodium (mg)')).toHaveValue('180');
  await press(page, 'Save to admin pool');
  await dismiss(page, 'Saved');
  await onScreen(page, 'AnaSayfaCanliEntegre');
  await expect
    .poll(async () => (await fetch(`${server.url}/endpoints/food_catalog.php?action=lookup&barcode=${BAR}`)).json())
    .toMatchObject({ product: { name: 'Oat bar', sodium: 0.18, verification_status: 'verified' } });

  // A correction by hand changes nothing else, and whoever leaves while it is saved goes back once.
  showToCamera(mealPicture);
  const line = Promise.withResolvers<void>();
  await page.route('**/food_catalog.php?action=lookup*', (route) => line.promise.then(() => route.continue()));
  await openRoute(page, 'Profil');
  await openRoute(page, 'BarkodGidaEkrani', { mode: 'admin' });
  await field(page, 'Barcode number').fill(BAR);
  await field(page, 'Food name').fill('Oat bar');
  await field(page, 'Calories').fill('175');
  await hasNoBarriers(page);
  await press(page, 'Save to admin pool');
  await page.goBack(); // on a slow line
  line.resolve();
  await dismiss(page, 'Saved');
  await onScreen(page, 'Profil');
  await expect
    .poll(async () => (await fetch(`${server.url}/endpoints/food_catalog.php?action=lookup&barcode=${BAR}`)).json())
    .toMatchObject({ product: { calories: 175, amount: '40 g', sugar: 8, sodium: 0.18, ingredients_text: /./ } });

  // Nor does it when only a public database has the product, and never unasked when that cannot be read.
  await openRoute(page, 'BarkodGidaEkrani', { mode: 'admin' });
  await field(page, 'Barcode number').fill(OATS);
  await field(page, 'Food name').fill('Oats');
  await field(page, 'Calories').fill('370');
  await context.setOffline(true);
  await press(page, 'Save to admin pool');
  await dismiss(page, 'Save to admin pool');
  await context.setOffline(false);
  await press(page, 'Save to admin pool');
  await dismiss(page, 'Saved');
  await expect
    .poll(async () => (await fetch(`${server.url}/endpoints/food_catalog.php?action=lookup&barcode=${OATS}`)).json())
    .toMatchObject({ product: { calories: 370, amount: '100 g', sugar: 1, verification_status: 'verified' } });
});

test('of a cancelled, an abandoned, a forged and a paid donation only the last says paid', async ({
  page,
  context,
  server,
}) => {
  await createPerson(server);
  await signIn(page);
  await openRoute(page, 'KaloriTahmin');
  await press(page, /^Who should receive/);
  await page.getByRole('button', { name: 'UNICEF' }).click();
  await press(page, "I won't eat it, I'll donate");
  await sees(page, /185 TL\s*UNICEF/);
  await hasNoBarriers(page);
  async function openPaymentPage() {
    await onScreen(page, 'BagisOdeme');
    const opened = context.waitForEvent('page');
    await press(page, 'Donate by credit card');
    await sees(page, 'Waiting for the payment result');
    return opened;
  }

  await (await openPaymentPage()).getByRole('link', { name: 'Cancel' }).click();
  await sees(page, 'The payment was cancelled.');
  await press(page, 'Back');

  await (await openPaymentPage()).close();
  await hasNoBarriers(page);
  await press(page, 'Go Back');
  await sees(page, 'Not confirmed yet');
  await press(page, 'Back');

  const paymentPage = await openPaymentPage();
  const forger = await context.newPage();
  await forger.goto('/payment/callback?success=1&message=Thank+you', { waitUntil: 'commit' });
  await sees(page, 'Not confirmed yet');
  await expect(shown(page)).not.toContainText('Thank you');
  await forger.close();
  await paymentPage.getByRole('link', { name: 'Pay' }).click();
  await sees(page, /Payment Successful.*185 TL/);
  await hasNoBarriers(page);

  const donations = await server.db.selectFrom('donations').selectAll().orderBy('createdAt').execute();
  expect(donations.map(({ status, charityName }) => `${status} ${charityName}`)).toEqual([
    'cancelled UNICEF',
    'pending UNICEF',
    'paid UNICEF',
  ]);
});
