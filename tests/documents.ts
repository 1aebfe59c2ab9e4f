import type { Browser, Page } from 'playwright/test';
import { expect, shown } from './journey.ts';

export interface TestFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

export const press = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true }).click();
export const field = (page: Page, label: string) => shown(page).getByRole('textbox', { name: label, exact: true });
export const onScreen = (page: Page, name: string, timeout?: number) =>
  expect(shown(page)).toHaveAttribute('data-screen', name, { timeout });

export async function answer(page: Page, text: string, button = 'OK') {
  const dialog = page.getByRole('alertdialog').filter({ hasText: text });
  await dialog.getByRole('button', { name: button, exact: true }).click({ timeout: 60_000 });
  await expect(dialog).toHaveCount(0);
}

export async function pick(page: Page, file: TestFile, button = 'Upload File') {
  const chooser = page.waitForEvent('filechooser');
  await press(page, button);
  await (await chooser).setFiles(file);
}

export const aPdf = (name: string, content: Buffer | string): TestFile => ({
  name,
  mimeType: 'application/pdf',
  buffer: Buffer.from(content),
});

/** Has the browser print and photograph documents. */
export async function openPrinter(browser: Browser) {
  const context = await browser.newContext({ viewport: { width: 1000, height: 1000 }, isMobile: false });
  const page = await context.newPage();
  const print = async (name: string, html: string) => {
    await page.setContent(html);
    return aPdf(name, await page.pdf());
  };
  const photograph = async (name: string, html: string): Promise<TestFile> => {
    await page.setContent(html);
    return { name, mimeType: 'image/jpeg', buffer: await page.screenshot({ type: 'jpeg' }) };
  };
  const scan = (name: string, { buffer }: TestFile) =>
    print(name, `<img width="700" src="data:image/jpeg;base64,${buffer.toString('base64')}"><p>Scanned</p>`);
  return { print, photograph, scan, close: () => context.close() };
}
