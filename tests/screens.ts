import type { Page } from 'playwright/test';
import { expect, openRoute, shown } from './journey.ts';

export const press = (page: Page, name: string | RegExp) =>
  shown(page).getByRole('button', { name, exact: true }).click();

/** A figure of the screen by its label. */
export const figure = (page: Page, label: string) =>
  shown(page)
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd')
    .first();

/** Starts the app of a signed-in phone and opens a screen. */
export async function openApp({ page }: { page: Page }, route: string): Promise<Page> {
  await page.goto('/');
  await expect(shown(page)).toHaveAttribute('data-screen', 'AnaSayfaCanliEntegre');
  await openRoute(page, route);
  await expect(shown(page)).toHaveAttribute('data-screen', route);
  return page;
}

const hoursPastNoon = new Date().getUTCHours() - 12;

/** A phone in a zone where it is about noon, so that no journey meets midnight. The sign of these names is inverted. */
export const atNoon = {
  timezoneId: `Etc/GMT${hoursPastNoon < 0 ? '' : '+'}${hoursPastNoon}`,
  reducedMotion: 'reduce',
} as const;
