/*
 * Checks the barcode scanner from end to end against pictures with known codes. A server on a
 * temporary data folder serves the app to Chromium, whose camera is replaced by each picture in
 * turn. The code that the app fills in is compared with the printed one, after that has been
 * brought into the form the scanner reports. A table shows every picture, and one wrong reading
 * fails the whole run.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { createApp } from '../../server/app.ts';
import { readSettings } from '../../server/settings.ts';
import { type Picture, showToCamera, withFakeCamera } from '../../tests/fakeCamera.ts';
import { openRoute, shown } from '../../tests/journey.ts';

interface Truth {
  printed: string | null;
  type: string;
  readable: boolean;
  misreadAs?: string;
}

/** The scanner reports UPC codes with 13 digits, a UPC-E code expanded. */
function asScanned({ printed, type }: Truth): string | null {
  // A picture without a code stays null, and other types are reported as printed.
  if (!printed || !type.startsWith('upc')) return printed;
  if (type === 'upc-a') return `0${printed}`;
  // In the eight digits of a UPC-E code, the seventh tells where the left-out zeros belong; the
  // eighth is the check digit. For 04252614 it is 1, so the head is 042 and 1, the tail 526 is
  // padded to 0000526, and the result is 0042100005264. For 01234565 it is 6, which itself becomes
  // the tail: 0012345000065.
  const last = Number(printed[6]);
  const kept = last <= 2 ? 3 : Math.min(last, 5) + 1; // digits before the zeros
  const head = printed.slice(0, kept) + (last <= 2 ? last : '');
  const tail = printed.slice(kept, last >= 5 ? 7 : 6);
  return `0${head}${tail.padStart(11 - head.length, '0')}${printed[7]}`;
}

/** Chromium decodes the PNG. */
async function readPicture(page: Page, file: string): Promise<Picture> {
  const { width, height, pixels } = await page.evaluate(
    async (base64) => {
      const image = await createImageBitmap(new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))]));
      // Clearing the lowest bit makes both sides even: 641 becomes 640, and the last column is cut
      // off.
      const [width, height] = [image.width & ~1, image.height & ~1];
      const context = new OffscreenCanvas(width, height).getContext('2d') as OffscreenCanvasRenderingContext2D;
      context.drawImage(image, 0, 0);
      return { width, height, pixels: context.getImageData(0, 0, width, height).data };
    },
    readFileSync(file, 'base64'),
  );
  // Four bytes a pixel, row by row: at a width of 640, pixel (2, 1) starts at byte 2568. The
  // fourth byte, alpha, is not used.
  const channel = (x: number, y: number, offset: number) => pixels[(y * width + x) * 4 + offset] ?? 0;
  return { width, height, colorAt: (x, y) => [channel(x, y, 0), channel(x, y, 1), channel(x, y, 2)] };
}

/** Holds each picture before the camera of the built app's barcode screen, and reads the code field. */
export default async function play(folder: string): Promise<boolean> {
  const truth: Record<string, Truth> = JSON.parse(readFileSync(join(folder, 'truth.json'), 'utf8'));
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-barcodes-'));
  // The folder comes after the settings in order to override theirs, and port 0 takes any free
  // port.
  const { app } = await createApp({ ...readSettings({}), dataFolder });
  const url = await app.listen({ host: 'localhost', port: 0 });
  const browser = await chromium.launch(withFakeCamera.launchOptions);
  try {
    const page = await browser.newPage({ permissions: withFakeCamera.permissions, serviceWorkers: 'block' });
    // Every lookup finds a product, so the outcome depends on the scan and not on a catalogue.
    await page.route('**/food_catalog.php*', (route) => route.fulfill({ json: { product: { name: 'Product' } } }));
    const rows = [];
    for (const [file, known] of Object.entries(truth)) {
      await page.goto(url);
      showToCamera(await readPicture(page, join(folder, file)));
      await page.getByRole('button', { name: 'Start Demo' }).click();
      await page.locator('[data-screen="AnaSayfaCanliEntegre"]').waitFor();
      await openRoute(page, 'BarkodGidaEkrani');
      await page.getByText('Place the barcode inside the frame').waitFor();
      const found = page.getByRole('alertdialog', { name: 'Record found' });
      // A timeout is no failure yet: the code field decides. Unreadable pictures get a shorter
      // wait, as for them no dialog is the usual outcome.
      await found.waitFor({ timeout: known.readable ? 20_000 : 5000 }).catch(() => {});
      const read = await shown(page).locator('[name="code"]').inputValue();
      const expected = asScanned(known);
      // An empty field is right only for an unreadable picture, but a wrong code is wrong even
      // there, unless it is the known misreading.
      const isRight = read === expected || read === known.misreadAs || (read === '' && !known.readable);
      rows.push({ file, read, expected, readable: known.readable, isRight });
    }
    console.table(rows);
    return rows.every(({ isRight }) => isRight);
  } finally {
    await browser.close();
    await app.close();
    // Removed last, when the server that keeps its data there has closed.
    rmSync(dataFolder, { recursive: true });
  }
}
