import type { Page } from 'playwright/test';
import { expect, notices, shown, startDemo, test } from './journey.ts';

const press = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name }).click();
const texts = async (page: Page) => (await notices(page)).map(({ body }) => body);

/** The ids of what the phone is going to ring. */
const planned = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)));
    const db = await answer(indexedDB.open('velmora-alarms'));
    const alarms: { id: string }[] = await answer(db.transaction('alarms').objectStore('alarms').get('all'));
    db.close();
    return alarms.map(({ id }) => id);
  });

test('what the phone rings is for whoever uses the app: nothing after a sign-out, all again for the next one', async ({
  page,
}) => {
  await page.clock.install({ time: new Date('2026-05-12T15:00:00+03:00') });
  await startDemo(page);
  await page.evaluate(async () => void (await navigator.serviceWorker.ready)); // until then no notice can be shown
  await expect.poll(() => texts(page)).toContainEqual(expect.stringContaining('past 14:00'));
  await expect.poll(() => planned(page)).toContain('voice-summary-evening');
  await press(page, /^Settings/);
  await press(page, 'Log Out');
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'Login');
  await page.clock.fastForward('06:00:00');

  await press(page, 'Back');
  await press(page, 'Start Demo');
  await page.clock.fastForward(10_000); // the start's jobs
  await expect.poll(() => planned(page)).toContain('voice-summary-morning');
  await page.clock.fastForward('11:00:00');
  await expect.poll(() => texts(page)).toContainEqual(expect.stringContaining('Your daily summary is ready'));
  // No notice goes away by itself, so one from after the sign-out would still be there.
  expect((await texts(page)).join()).not.toMatch(/past 14:00|evening summary/);
});

test('nobody is asked about notices before they have entered the app', async ({ page }) => {
  await page.addInitScript(() => {
    Object.defineProperty(Notification, 'permission', { get: () => 'default' });
    const { showModal } = HTMLDialogElement.prototype;
    HTMLDialogElement.prototype.showModal = function () {
      this.dataset.over = document.querySelector<HTMLElement>('[data-screen]:not([inert])')?.dataset.screen;
      showModal.call(this);
    };
  });
  await page.clock.install();
  await page.goto('/');
  await press(page, 'Login');
  await page.clock.fastForward(10_000);
  await press(page, 'Forgot Password');
  await press(page, 'Back');
  await press(page, 'Home');
  await page.clock.fastForward(10_000);
  const question = page.getByRole('alertdialog', { name: 'Notification permission required' });
  await expect(question).toHaveAttribute('data-over', 'AnaSayfaCanliEntegre');
});
