/*
 * Helps journeys that handle documents: some functions work the page under test, others make the
 * files to upload, in memory. The printer has a browser context of its own with a single page, so
 * await each of its calls before the next, or the second would replace the content that the first
 * is about to capture. Its results can be chained: a photograph can be enlarged, and either can go
 * through `scan` into a PDF. Call `close` at the end.
 */
import type { Browser, Page } from 'playwright/test';
import { expect, shown } from './journey.ts';
import { press } from './screens.ts';

export interface TestFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

export const field = (page: Page, label: string) => shown(page).getByRole('textbox', { name: label, exact: true });

/**
 * The long timeout leaves slow work up to a minute to bring up its alert. Waiting until the alert
 * is gone keeps the next step from meeting it again.
 */
export async function answer(page: Page, text: string, button = 'OK') {
  const dialog = page.getByRole('alertdialog').filter({ hasText: text });
  await dialog.getByRole('button', { name: button, exact: true }).click({ timeout: 60_000 });
  await expect(dialog).toHaveCount(0);
}

export async function pick(page: Page, file: TestFile | string, button = 'Upload File') {
  // Starts to wait before the press, since the event could otherwise pass unnoticed.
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
  /** The page as a camera with 25 megapixels and a grainy sensor takes it. */
  const enlarge = async (name: string, { buffer }: TestFile): Promise<TestFile> => {
    const base64 = await page.evaluate(async (source) => {
      const picture = Object.assign(new Image(), { src: `data:image/jpeg;base64,${source}` });
      await picture.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width: 5000, height: 5000 });
      const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
      pen.drawImage(picture, 0, 0, 5000, 5000);
      const pixels = pen.getImageData(0, 0, 5000, 5000);
      for (let i = 1, seed = 1; i < pixels.data.length; i += 4) {
        // A fixed seed gives the same grain in each run. The first seed is 48271, so the first
        // pixel loses 48271 % 50 = 21 of its green; `i` starts at 1 and steps by 4 to touch green
        // only.
        seed = (seed * 48_271) % 2_147_483_647;
        pixels.data[i] = Number(pixels.data[i]) - (seed % 50);
      }
      pen.putImageData(pixels, 0, 0);
      return canvas.toDataURL('image/jpeg', 0.99).split(',')[1] ?? '';
    }, buffer.toString('base64'));
    return { name, mimeType: 'image/jpeg', buffer: Buffer.from(base64, 'base64') };
  };
  const scan = (name: string, { buffer }: TestFile, text = 'Scanned') =>
    print(name, `<img width="700" src="data:image/jpeg;base64,${buffer.toString('base64')}"><p>${text}</p>`);
  return { print, photograph, enlarge, scan, close: () => context.close() };
}
