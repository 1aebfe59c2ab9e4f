import type { Page } from 'playwright/test';
import { startOutsideService } from '../server/testing/outsideService.ts';
import { north } from '../src/activity/testing.ts';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo, storedText } from './journey.ts';
import { holdPhone, MOTION_PERMISSIONS } from './motion.ts';
import { test } from './phones.ts';
import { createMember } from './servicePage.ts';

const place = (metres: number, accuracy = 5) => ({ latitude: north(metres).latitude, longitude: 29, accuracy });
const OUTSIDE = { permissions: MOTION_PERMISSIONS, geolocation: place(0) };
/** From 41, 29 due north, in five legs of 200 m. */
const STREET = `_yfyF_a_pD${'gJ?'.repeat(5)}`;

const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name, exact: true });
const figure = (page: Page, label: string) => shown(page).locator(`dt:text-is("${label}") + dd`).first();
const text = (page: Page, words: string | RegExp) => shown(page).getByText(words).first();
const morning = () => new Date(`${new Date().toISOString().slice(0, 10)}T00:05:00+03:00`);

/** Reports the position, as a receiver does again and again, until the app has taken it up. */
async function standAt(page: Page, metres: number, until: () => Promise<void>) {
  let fixes = 0;
  await expect(async () => {
    await page.context().setGeolocation(place(metres, 5 + (++fixes % 2)));
    await page.clock.fastForward(4000);
    await until();
  }).toPass({ intervals: [100] });
}

const SOON = { timeout: 500 };

async function walkTo(page: Page, metres: number, km: string) {
  await page.clock.fastForward(300_000);
  await standAt(page, metres, () => expect(figure(page, 'KM')).toHaveText(km, SOON));
}

test.beforeEach(() => test.slow());

test('a walk on a planned route outlasts a fall, a pause and a reload, and reaches a second phone', async ({
  server,
  openPhone,
}) => {
  const legs = [{ distance: { value: 1000 }, duration: { value: 780 } }];
  const routes = [{ overview_polyline: { points: STREET }, legs }];
  const router = await startOutsideService(() => ({ status: 'OK', routes }));
  server.settings.directionsUrl = router.url;

  const member = await createMember(server.db);
  const { page } = await openPhone(member, OUTSIDE, morning());
  const phone = await holdPhone(page);
  await page.goto(server.url);
  await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
  await openRoute(page, 'ProfilAcilKontak');
  await shown(page).getByLabel('Delay timer (seconds)').fill('600');
  await shown(page).getByRole('group', { name: 'Person 1' }).getByLabel('Phone').fill('+90 555 010 20 30');
  await button(page, 'Save emergency contacts').click();
  await expect(shown(page)).not.toHaveAttribute('data-screen', 'ProfilAcilKontak');

  await openRoute(page, 'YurumeyeBasla');
  await expect(text(page, /Keep the screen on/)).toBeVisible();
  await shown(page).getByLabel('Target Distance').fill('1');
  await button(page, 'Start Walking').click();
  await expect(page.getByText(/Fall detection is on.*tap to call/)).toBeVisible();
  await standAt(page, 0, () => expect(text(page, 'Google route is ready. 1.0 km • 13 min')).toBeVisible(SOON));
  for (const [km, minutes] of [
    ['6', 81], // the route is for another distance
    ['1', 13],
  ] as const) {
    await shown(page).getByLabel('Target Distance').fill(km);
    await expect(text(page, `Estimated time ${minutes} minutes`)).toBeVisible();
  }
  await walkTo(page, 200, '0.20');
  await expect(figure(page, 'SCORE')).toHaveText('8');
  expect(await findBarriers(page)).toEqual([]);

  await phone.fall();
  await page.getByRole('button', { name: 'Stop the countdown' }).click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'YurumeyeBasla');
  await openRoute(page, 'YakimHesaplayici', { kalori: 750 });
  await expect(text(page, '2 hr 24 min')).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
  await page.clock.fastForward(300_000);
  const kmBelow = page.locator('[data-screen="YurumeyeBasla"] dd').first();
  await standAt(page, 400, () => expect(page.getByText(/Badge.* \+10 score/).first()).toBeAttached(SOON));
  await page.goBack();
  await expect(kmBelow).toHaveText('0.40');

  await button(page, 'Pause').click();
  await button(page, 'Resume').click();
  // A page that is closed before the resumed walk is stored finds it paused.
  await expect.poll(() => storedText(page, '@yuruyus_aktif_oturum')).toContain('"tracking":true');
  await page.reload({ waitUntil: 'commit' }); // the toast may be gone by the load event
  await expect(page.getByText(/Your walk was interrupted/)).toBeVisible();
  await page.keyboard.press('Escape'); // the notice that fall detection goes on, where sound is blocked
  await openRoute(page, 'YurumeyeBasla');
  await expect(figure(page, 'SCORE')).toHaveText('28');
  await page.context().setGeolocation(place(400));
  await button(page, 'Resume').click();
  await expect(button(page, 'Pause')).toBeVisible();
  await standAt(page, 403, () => expect(text(page, /^197 m/)).toBeVisible(SOON));
  await walkTo(page, 600, '0.60');
  await button(page, 'Complete').click();
  await expect(page.getByText('Fall detection is on and keeps the screen lit.')).toBeVisible();
  await expect(text(page, /^Distance 0\.60 km, steps 7\d\d, earned score 55\.$/)).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
  await openRoute(page, 'DusmeAlgilama');
  await expect(shown(page).getByRole('switch', { name: 'Fall Monitoring' })).toBeChecked();
  await openRoute(page, 'AnaSayfaCanliEntegre');
  await expect(button(page, /^Walk Records/)).toContainText('0.6');
  await openRoute(page, 'YurumeyeBasla');
  await expect(button(page, 'Start Walking')).toBeVisible();
  await expect(text(page, 'Walk completed')).toBeHidden();
  router.stop();

  const second = await openPhone(member);
  await expect
    .poll(async () => await server.db.selectFrom('records').select('family').execute())
    .toContainEqual({ family: 'walk_history' });
  await second.page.goto(server.url);
  await button(second.page, /^Walk Records/).click();
  await expect(text(second.page, 'Longest: 0.60 km')).toBeVisible();
  expect(await findBarriers(second.page)).toEqual([]);
  await button(second.page, 'Clear').click();
  await expect(text(second.page, /only hidden, not deleted/)).toBeVisible();
  await button(second.page, 'Refresh').click();
  await expect(figure(second.page, 'Total distance')).toHaveText('0.6 km');
});

test('without a router, a meal is walked off on the local loop and leaves the queue', async ({ server, openPhone }) => {
  const member = await createMember(server.db);
  const { page, call } = await openPhone(member, OUTSIDE, morning());
  const meal = { kind: 'food', title: 'Pide', amountLabel: '1', calories: 40, waterGlasses: 0 } as const;
  await call('saveConsumptionEntry', { ...meal, userId: member.id });
  await holdPhone(page);
  await page.goto(server.url);
  await button(page, /^Start Walking/).click();
  await page.getByRole('dialog').getByRole('button', { name: /Burn/ }).click();
  await button(page, 'Start Walking').click();
  await expect(page.getByText(/no emergency contact is saved/)).toBeVisible();
  await standAt(page, 0, () => expect(text(page, /Local route is being used/)).toBeVisible(SOON));
  await walkTo(page, 400, '0.40');
  await expect(text(page, '19 kcal left')).toBeVisible();
  await button(page, 'Complete').click();
  await expect(text(page, /^Pide burned 21 \/ 40 kcal/)).toBeVisible();
  await button(page, 'Close').click();
  await expect(text(page, 'Pide for 19 kcal')).toBeVisible();
  await button(page, 'Start Walking').click();
  await standAt(page, 400, () => expect(text(page, /Local route is being used/)).toBeVisible(SOON));
  await walkTo(page, 600, '0.20');
  // The card leads back to a walk under way, without its questions.
  await button(page, 'Home').click();
  await button(page, /^Start Walking/).click();
  await expect(figure(page, 'KM')).toHaveText('0.20');
  await walkTo(page, 780, '0.38');
  await button(page, 'Complete').click();
  await expect(text(page, 'Pide burned 19 / 19 kcal. Fully burned.')).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
  await button(page, 'Home').first().click();
  await button(page, /^Start Walking/).click();
  await expect(page.getByRole('dialog')).toContainText('Waiting to be burned');
  await expect(page.getByRole('dialog')).not.toContainText('Pide');
  await page.getByRole('dialog').getByRole('button', { name: 'Normal Walk' }).click();
  await expect(figure(page, 'KM')).toHaveText('0.00');
});

test('with the position refused, the screen says so and no walk starts', async ({ page, context }) => {
  await context.grantPermissions([]);
  await startDemo(page);
  await openRoute(page, 'YurumeyeBasla', { heartTrackingPreferenceResolved: true });
  await expect(text(page, /Location permission is missing/)).toBeVisible();
  await button(page, 'Start Walking').click();
  await expect(page.getByRole('alertdialog')).toContainText('Location permission required');
  await expect(button(page, 'Pause')).toHaveCount(0);
});
