import type { Page } from 'playwright/test';
import { expect, openRoute, shown } from './journey.ts';

export const press = (page: Page, name: string | RegExp) =>
  shown(page).getByRole('button', { name, exact: true }).click();

export const onScreen = (page: Page, route: string, timeout?: number) =>
  expect(shown(page)).toHaveAttribute('data-screen', route, { timeout });

/** A figure of the screen by its label. */
export const figure = (page: Page, label: string) =>
  shown(page)
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd')
    .first();

/** The card with this heading. */
export const card = (page: Page, title: string) =>
  shown(page)
    .locator('section')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) });

/** Waits for the dialog with this text and presses its one button. */
export async function dismiss(page: Page, text: string) {
  const dialog = page.getByRole('alertdialog').filter({ hasText: text });
  await dialog.getByRole('button').click();
  await expect(dialog).toBeHidden();
}

/** Starts the app of a signed-in phone and opens a screen. */
export async function openApp({ page }: { page: Page }, route: string): Promise<Page> {
  await page.goto('/');
  await onScreen(page, 'AnaSayfaCanliEntegre');
  await openRoute(page, route);
  await onScreen(page, route);
  return page;
}

const hoursPastNoon = new Date().getUTCHours() - 12;

/** A phone in a zone where it is about noon, so that no journey meets midnight. The sign of these names is inverted. */
export const atNoon = {
  timezoneId: `Etc/GMT${hoursPastNoon < 0 ? '' : '+'}${hoursPastNoon}`,
  reducedMotion: 'reduce',
} as const;
