import type { Page } from 'playwright/test';
import { expect, openRoute, shown, storedText } from './journey.ts';

// What the journeys of the games and the quiz share.

export const button = (page: Page, name: string | RegExp) => shown(page).getByRole('button', { name });
export const text = (page: Page, words: string | RegExp) => shown(page).getByText(words);
export const counter = (page: Page, label: string) =>
  shown(page)
    .locator('dl > div')
    .filter({ has: page.getByText(label, { exact: true }) })
    .locator('dd');

export async function confirm(page: Page, title: string, answer = 'OK') {
  await page.getByRole('alertdialog', { name: title }).getByRole('button', { name: answer }).click();
}

export async function openGame(page: Page, title: string) {
  await openRoute(page, 'OyunMerkezi');
  await button(page, title).click();
  await expect(shown(page).getByRole('heading', { name: title, level: 1 })).toBeVisible();
}

/** All points in the user's ledger. */
export const ledger = async (page: Page, userId = '0') =>
  JSON.parse((await storedText(page, `score_${userId}`)) ?? '{}').lifetime ?? 0;

/** Makes the next write of points fail. */
export const failNextAward = (page: Page) =>
  page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = function (value, key) {
      if (!String(key).startsWith('score_') || !JSON.parse(value).lifetime) return put.call(this, value, key);
      IDBObjectStore.prototype.put = put;
      throw new DOMException('The disk failed.', 'DataError');
    };
  });

/** Two clicks before the page can render again. */
export const doubleTap = (page: Page, name: string) =>
  button(page, name).evaluate((element: HTMLElement) => {
    element.click();
    element.click();
  });

export async function saveAgain(page: Page) {
  await expect(text(page, 'Your result could not be saved')).toBeVisible();
  expect(await ledger(page)).toBe(0);
  await doubleTap(page, 'Save again');
}

export const setVisibility = (page: Page, value: DocumentVisibilityState) =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, value);
